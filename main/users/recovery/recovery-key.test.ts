/*
 * Tests recovery keys through the routes of a whole test core, from making a key to using,
 * replacing and revoking it. The user 'ada' signs in, asks for keys and resets her password, and
 * the tests then look at what sessions, sign-ins and the administrator's list say.
 */
import { expect, test, vi } from 'vitest';
import { LOGIN_MAX_FAILURES } from '#shared/access/sign-in.ts';
import { listAlerts } from '../../db/stores/bildirim/alerts.ts';
import { type TestCore, testCore } from '../../testing/test-core.ts';
import { addUser, TEST_PASSWORD } from '../../testing/test-users.ts';

// Vitest moves this call above the imports, so the replacement module is imported inside the
// factory.
vi.mock('node:crypto', async () => (await import('../../testing/cheap-scrypt.ts')).cheapCrypto);

const NEW_PASSWORD = 'yeni parola 1';

const login = (core: TestCore, password = TEST_PASSWORD, rememberDays: number | null = null) =>
  core.call('auth.login', { username: 'ada', password, rememberDays });

const reset = (core: TestCore, recoveryKey: string, username = 'ada') =>
  core.call('auth.kurtarmaAnahtariIleSifirla', {
    username,
    recoveryKey,
    newPassword: NEW_PASSWORD,
    newPasswordConfirm: NEW_PASSWORD,
  });

test('a recovery key opens the account once and ends what the old password had opened', async () => {
  const core = await testCore();
  addUser(core, 'ada');
  // Signing in with 7 days leaves a remembered computer behind, which the reset has to end as
  // well.
  await login(core, TEST_PASSWORD, 7);
  // Making a second key revokes this first one, so it must fail below.
  const { recoveryKey: replaced } = await core.request('users.generateRecoveryKey', {});
  const { recoveryKey } = await core.request('users.generateRecoveryKey', {});
  expect(await reset(core, replaced)).toMatchObject({ status: 'hata' });

  // Lower case and outer spaces must not matter, because the typed key is compacted before it is
  // compared.
  expect(await reset(core, ` ${recoveryKey.toLowerCase()} `)).toMatchObject({
    status: 'ok',
    secondFactor: false,
  });
  // Neither the session nor the remembered computer may sign the user in again.
  expect(await core.call('auth.status', {})).toMatchObject({ authenticated: false });
  expect(await login(core)).toMatchObject({ status: 'hata' });
  // The key was right a moment ago and fails now only because it has been used.
  expect(await reset(core, recoveryKey)).toMatchObject({ status: 'hata' });
  expect(await login(core, NEW_PASSWORD)).toMatchObject({ status: 'ok' });
  expect(await core.request('users.recoveryStatus', {})).toMatchObject({
    key: { status: 'kullanildi', usedAt: expect.any(String) },
    promptNewKey: true,
  });
});

test('wrong keys lock a user like wrong passwords, and say the same for a name that nobody has', async () => {
  const core = await testCore();
  addUser(core, 'ada');
  const unknown = await reset(core, 'YANLIS', 'yok');
  // Stops one short of the limit: with a limit of 5 it makes four tries, and the call after the
  // loop is the fifth, which locks.
  for (let n = 1; n < LOGIN_MAX_FAILURES; n++) expect(await reset(core, 'YANLIS')).toEqual(unknown);
  expect(await reset(core, 'YANLIS')).toMatchObject({ status: 'hata', waitSeconds: 300 });
  // Even the right password is refused now, since keys and passwords share one count and one lock.
  expect(await login(core)).toMatchObject({ status: 'hata', waitSeconds: 300 });
});

test('a session opened by a remembered computer gives no recovery key without the password', async () => {
  const core = await testCore();
  addUser(core, 'ada');
  await login(core, TEST_PASSWORD, 7);
  core.sessions.end('cikis');
  // With the session ended, this call lets the remembered computer open a new one.
  await core.request('auth.status', {});
  const generate = (input: { password?: string }) => core.request('users.generateRecoveryKey', input);
  await expect(generate({})).rejects.toMatchObject({ details: { issues: [{ path: 'password' }] } });
  await expect(generate({ password: 'yanlış' })).rejects.toMatchObject({ message: 'Parola hatalı.' });
  expect(await generate({ password: TEST_PASSWORD })).toMatchObject({ recoveryKey: expect.any(String) });
});

test('an administrator sees and revokes the key of a user, who is told', async () => {
  const core = await testCore();
  const { id } = addUser(core, 'ada', { role: 'finans' });
  await login(core);
  await core.request('users.generateRecoveryKey', {});
  const admin = await core.signedIn('yonetici', { allCompanies: true });
  expect(await admin.call('users.recoveryList', {})).toMatchObject([
    { userId: id, key: { status: 'etkin' } },
    { userId: 'yonetici' },
  ]);
  await admin.call('users.revokeRecoveryKey', { userId: id, reason: 'Anahtar kayboldu' });
  // The empty object fits any row, but the list must still have exactly two.
  expect(await admin.call('users.recoveryList', {})).toMatchObject([{ key: { status: 'iptal' } }, {}]);
  // One alert only: the revocation by the administrator raised it, while making her own key raised
  // none.
  expect(listAlerts(core.database.db)).toMatchObject([{ kind: 'hesap_kurtarma_anahtari', entityId: id }]);
});
