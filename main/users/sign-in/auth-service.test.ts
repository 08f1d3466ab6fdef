/*
 * Exercises sign-in from the first setup to remembered computers by sending requests through a
 * test core with its own database, clock, sessions and key store switch. Each test builds a fresh
 * core, adds its users and then sends requests in the order a person would cause them. Time moves
 * through setNow, and restart imitates a new program start by dropping the live session and asking
 * for the status. Unless a test sets the clock itself, its times count from 2026-01-15 09:00 UTC.
 */
import { expect, test, vi } from 'vitest';
import { LOGIN_MAX_FAILURES } from '#shared/access/sign-in.ts';
import { loginAttempts } from '../../db/schema/index.ts';
import { getUser } from '../../db/stores/users/users.ts';
import { verifyPassword } from '../../security/passwords.ts';
import { type TestCore, testCore } from '../../testing/test-core.ts';
import { addUser, TEST_PASSWORD } from '../../testing/test-users.ts';

// Vitest lifts this call above the imports, so the password code already loads the cheap
// replacement. That is also why the factory imports its module itself and uses no binding from the
// top of the file.
vi.mock('node:crypto', async () => (await import('../../testing/cheap-scrypt.ts')).cheapCrypto);

/**
 * With no arguments the right password of 'ada' is sent; rememberDays null means the computer is
 * not to remember her.
 */
const login = (
  core: TestCore,
  password = TEST_PASSWORD,
  username = 'ada',
  rememberDays: number | null = null,
) => core.request('auth.login', { username, password, rememberDays });

/**
 * Gives each attempt as 'name:reason'. A successful sign-in has no reason and reads 'ada:null'.
 */
const attempts = (core: TestCore) =>
  core.database.db
    .select()
    .from(loginAttempts)
    .all()
    .map(({ username, reason }) => `${username}:${reason}`);

/** The program starts again on the same computer. */
function restart(core: TestCore) {
  // Ends the session directly and not through auth.logout, which would revoke the device token as
  // well. The status request afterwards is where a remembered computer signs its user in.
  core.sessions.end('cikis');
  return core.request('auth.status', {});
}

test('the first start creates the owner, signs him in and never creates a second one', async () => {
  const core = await testCore();
  expect(await core.request('auth.status', {})).toMatchObject({ setupRequired: true, authenticated: false });
  const owner = {
    username: 'Ipek',
    displayName: 'İpek Yılmaz',
    password: 'uzun parola',
    passwordConfirm: 'uzun parola',
  };
  // The refused setup must leave no user behind, or the valid one after it would be turned away.
  await expect(core.request('auth.setupOwner', { ...owner, passwordConfirm: 'başka' })).rejects.toMatchObject(
    { details: { issues: [{ path: 'passwordConfirm' }] } },
  );
  await core.request('auth.setupOwner', owner);
  expect(await core.request('auth.status', {})).toMatchObject({
    setupRequired: false,
    authenticated: true,
    hasCompanies: false,
    user: { username: 'ipek', role: 'sahip', allCompanies: true, previousLoginAt: null },
  });
  // One user exists now, so the handler refuses before it writes anything.
  await expect(core.call('auth.setupOwner', owner)).rejects.toMatchObject({ code: 'YETKI_YOK' });
  // Spaces, capitals and the dotted İ all normalize to the stored 'ipek'.
  for (const typed of [' IPEK ', 'İpek'])
    expect(await login(core, 'uzun parola', typed)).toMatchObject({ status: 'ok' });
});

test('wrong passwords count down to a wait that even the right one has to sit out', async () => {
  const core = await testCore();
  const { id } = addUser(core, 'ada');
  // The wrong tries before the last one each name what is left. With a limit of 5 the messages
  // would count 4, 3, 2, 1, and the fifth try starts the wait.
  for (let left = LOGIN_MAX_FAILURES - 1; left > 0; left--)
    expect(await login(core, 'yanlış')).toMatchObject({
      status: 'hata',
      message: expect.stringContaining(`hakkı: ${left}.`),
    });
  expect(await login(core, 'yanlış')).toMatchObject({ status: 'hata', waitSeconds: 300 });
  core.setNow('2026-01-15T09:04:00.000Z');
  // The wait of 300 seconds began at 09:00 and ends at 09:05, so 60 seconds are left at 09:04, and
  // the right password does not shorten them.
  expect(await login(core)).toMatchObject({ status: 'hata', waitSeconds: 60 });
  core.setNow('2026-01-15T09:05:00.000Z');
  // The wait is over at 09:05 to the second, but the failures are not forgotten: a single wrong
  // try now brings 600 seconds, until 09:15.
  expect(await login(core, 'yanlış')).toMatchObject({ status: 'hata', waitSeconds: 600 });
  core.setNow('2026-01-15T09:15:00.000Z');
  expect(await login(core)).toMatchObject({ status: 'ok' });
  expect(getUser(core.database.db, id)).toMatchObject({ failedLogins: 0, lockedUntil: null });
  // The last four tries in order: the wrong one that began the wait, the right one refused during
  // it, the wrong one at 09:05 and the success at 09:15.
  expect(attempts(core).slice(-4)).toEqual(['ada:parola', 'ada:bekleme', 'ada:parola', 'ada:null']);
});

test('a wait that began under a clock far ahead is void once the clock is right', async () => {
  const core = await testCore({ now: '2027-01-15T09:00:00.000Z' });
  addUser(core, 'ada');
  for (let n = 0; n < LOGIN_MAX_FAILURES; n++) await login(core, 'yanlış');
  // The clock goes back a year. Taken at its word, the stored end of the wait in January 2027
  // would shut the user out until then.
  core.setNow('2026-01-15T09:00:00.000Z');
  expect(await login(core)).toMatchObject({ status: 'ok' });
});

test('guesses sent at once are counted one by one', async () => {
  const core = await testCore();
  addUser(core, 'ada');
  // One guess more than allowed, all started before any is answered. If each were weighed against
  // the same old counter, none would meet the wait.
  const guesses = Array.from({ length: LOGIN_MAX_FAILURES + 1 }, () => login(core, 'yanlış'));
  const refusedWithWait = (await Promise.all(guesses)).filter(
    (result) => result.status === 'hata' && result.waitSeconds,
  );
  // Two answers carry a wait: the guess that used up the last try and the one after it. Earlier
  // refusals have waitSeconds null and are filtered out.
  expect(refusedWithWait).toHaveLength(2);
});

test('an unknown name and a closed user are refused and logged', async () => {
  const core = await testCore();
  addUser(core, 'can', { status: 'kapali' });
  // The name is logged in its normalized form, so ' Yok ' appears as 'yok' below.
  expect(await login(core, TEST_PASSWORD, ' Yok ')).toMatchObject({
    message: 'Kullanıcı adı veya parola hatalı.',
  });
  expect(await login(core, TEST_PASSWORD, 'can')).toMatchObject({
    message: expect.stringContaining('kapatılmış'),
  });
  expect(attempts(core)).toEqual(['yok:kullanici_yok', 'can:kapali']);
});

test('a locked session answers only its own password', async () => {
  const core = await testCore();
  addUser(core, 'ada');
  await login(core);
  await core.request('auth.lock', {});
  await expect(core.request('companies.list', {})).rejects.toMatchObject({ details: { locked: true } });
  // The heartbeat still answers behind the lock, which is how a window learns that it is locked.
  expect(await core.request('auth.heartbeat', {})).toEqual({ locked: true });
  // One wrong password costs a try but starts no wait, and the session stays open and locked.
  expect(await core.request('auth.unlock', { password: 'yanlış' })).toMatchObject({ waitSeconds: null });
  expect(await core.request('auth.status', {})).toMatchObject({ authenticated: true, locked: true });
  await core.request('auth.unlock', { password: TEST_PASSWORD });
  expect(await core.request('companies.list', {})).toEqual([]);
});

test('work begun before the lock goes on behind it, until its session ends', async () => {
  const core = await testCore();
  addUser(core, 'ada');
  await login(core);
  // Fetched while unlocked; the request for another key after the lock is refused.
  const { key } = await core.request('auth.workKey', {});
  const list = () => core.router.dispatch('companies.list', {}, { work: key });
  await core.request('auth.lock', {});
  await expect(core.request('auth.workKey', {})).rejects.toMatchObject({ details: { locked: true } });
  expect(await list()).toMatchObject({ ok: true });
  // A new sign-in replaces the session the key belonged to. The second lock then shows that the
  // old key no longer opens anything.
  await login(core);
  await core.request('auth.lock', {});
  expect(await list()).toMatchObject({ ok: false });
});

test('the last wrong password at the lock screen ends the session for good, also on a remembered computer', async () => {
  const core = await testCore();
  addUser(core, 'ada');
  await login(core, TEST_PASSWORD, 'ada', 7);
  await core.request('auth.lock', {});
  // Starts at 1 and so stops one try short of the limit; the session must still be there
  // afterwards.
  for (let n = 1; n < LOGIN_MAX_FAILURES; n++) await core.request('auth.unlock', { password: 'yanlış' });
  expect(core.sessions.current()).not.toBeNull();
  expect(await core.request('auth.unlock', { password: 'yanlış' })).toMatchObject({ waitSeconds: 300 });
  // The status request would sign in a remembered user, so this also proves that the device token
  // is gone.
  expect(await core.request('auth.status', {})).toMatchObject({ authenticated: false, user: null });
});

test('a changed password needs the old one and makes every computer forget the user', async () => {
  const core = await testCore();
  const { id } = addUser(core, 'ada', { mustChangePassword: true });
  await login(core, TEST_PASSWORD, 'ada', 7);
  const change = (currentPassword: string, newPassword = 'yeni parola') =>
    core.request('auth.changePassword', { currentPassword, newPassword, newPasswordConfirm: newPassword });
  await expect(change('yanlış')).rejects.toMatchObject({
    details: { issues: [{ path: 'currentPassword' }] },
  });
  // Repeating the old password is refused as the new one, even though the old one was typed
  // correctly.
  await expect(change(TEST_PASSWORD, TEST_PASSWORD)).rejects.toMatchObject({
    details: { issues: [{ path: 'newPassword' }] },
  });
  expect((await change(TEST_PASSWORD)).user.mustChangePassword).toBe(false);
  // The running session has the new state without another sign-in.
  expect(core.sessions.current()?.mustChangePassword).toBe(false);
  expect(await verifyPassword('yeni parola', getUser(core.database.db, id)?.passwordHash ?? '')).toBe(true);
  // The seven days asked for at sign-in no longer count after the password change.
  expect(await restart(core)).toMatchObject({ authenticated: false });
});

test('a program that ended locked asks for the password at its next start, also on a remembered computer', async () => {
  const core = await testCore();
  addUser(core, 'ada');
  await login(core, TEST_PASSWORD, 'ada', 7);
  await core.request('auth.lock', {});
  expect(await restart(core)).toMatchObject({ authenticated: true, locked: true });
  await expect(core.request('companies.list', {})).rejects.toMatchObject({ code: 'OTURUM_YOK' });
  await core.request('auth.unlock', { password: TEST_PASSWORD });
  // The unlock also cleared the lock that outlived the restart, so the next start opens without a
  // password.
  expect(await restart(core)).toMatchObject({ authenticated: true, locked: false });
});

test('a remembered computer signs its user in until he signs out', async () => {
  const core = await testCore();
  addUser(core, 'ada');
  const signedIn = await login(core, TEST_PASSWORD, 'ada', 7);
  // Seven days from 15 January 09:00. The restart below still shows 22 January, so being signed in
  // this way does not extend the period.
  expect(signedIn).toMatchObject({ rememberedUntil: '2026-01-22T09:00:00.000Z' });
  expect(await restart(core)).toMatchObject({
    user: { username: 'ada', previousLoginAt: '2026-01-15T09:00:00.000Z' },
    remembered: { expiresAt: '2026-01-22T09:00:00.000Z' },
  });
  expect(await core.request('auth.rememberTokens', {})).toMatchObject([{ active: true, thisDevice: true }]);
  await core.request('auth.logout', {});
  // Signing out forgets the permission to enter but keeps the name for the sign-in form.
  expect(await restart(core)).toMatchObject({ authenticated: false, lastUsername: 'ada' });
});

test.each([
  ['the period is over', (core: TestCore) => core.setNow('2026-01-22T09:00:00.000Z')],
  [
    'remember-me is switched off',
    async (core: TestCore) => {
      const settings = await core.request('auth.loginSettings', {});
      const saved = { ...settings, rememberEnabled: false };
      // The tokens are revoked at once and do not wait for the next start.
      expect(await core.request('auth.updateLoginSettings', saved)).toMatchObject({
        activeRememberTokens: 0,
      });
    },
  ],
  [
    'another user signs in here',
    async (core: TestCore) => {
      addUser(core, 'can');
      // He does not ask to be remembered himself, and still the computer forgets the user before
      // him.
      await login(core, TEST_PASSWORD, 'can');
    },
  ],
  ['the user asks for it', (core: TestCore) => core.request('auth.forgetDevice', {})],
  ['the user is closed', (core: TestCore) => core.database.sqlite.exec("UPDATE users SET status = 'kapali'")],
])('a computer no longer remembers its user once %s', async (_reason, happen) => {
  const core = await testCore();
  addUser(core, 'ada');
  await login(core, TEST_PASSWORD, 'ada', 7);
  await happen(core);
  expect(await restart(core)).toMatchObject({ authenticated: false });
});

test('a shorter maximum revokes what lasts longer and refuses longer wishes', async () => {
  const core = await testCore();
  addUser(core, 'ada');
  await login(core, TEST_PASSWORD, 'ada', 30);
  const settings = await core.request('auth.loginSettings', {});
  expect(settings.activeRememberTokens).toBe(1);
  // The token of 30 days exceeds the new maximum of 15 and is revoked, not shortened.
  await core.request('auth.updateLoginSettings', { ...settings, rememberMaxDays: 15 });
  expect(await restart(core)).toMatchObject({
    authenticated: false,
    rememberPolicy: { enabled: true, maxDays: 15, options: [7, 15] },
  });
  await expect(login(core, TEST_PASSWORD, 'ada', 30)).rejects.toMatchObject({
    message: expect.stringContaining('7 veya 15 gün'),
    details: { issues: [{ path: 'rememberDays' }] },
  });
});

test('what the key store sealed waits for it while it is closed', async () => {
  const core = await testCore();
  addUser(core, 'ada');
  await login(core, TEST_PASSWORD, 'ada', 7);
  core.shell.secretsAvailable = false;
  expect(await restart(core)).toMatchObject({
    authenticated: false,
    rememberPolicy: { enabled: true, lasting: false },
  });
  core.shell.secretsAvailable = true;
  // The start with the closed key store found no usable token but did not revoke it either.
  expect(await restart(core)).toMatchObject({ authenticated: true });
});

test('without a key store a computer remembers its user for as long as the program runs', async () => {
  const core = await testCore();
  // Switched off before the sign-in, so nothing is sealed and the token has to live in the running
  // program.
  core.shell.secretsAvailable = false;
  addUser(core, 'ada');
  await login(core, TEST_PASSWORD, 'ada', 7);
  expect(await restart(core)).toMatchObject({ user: { username: 'ada' } });
});
