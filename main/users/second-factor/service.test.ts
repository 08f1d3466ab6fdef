/*
 * Drives sign-in, enrolment, switching off and reset of the second factor through the same calls
 * that the program's screens make, against a test core with a settable clock. Helpers build on
 * each other: a password login yields a challenge, the challenge yields a function that takes a
 * code, and an enrolled user is the starting point of each test. Codes are computed from the
 * core's clock, so moving that clock decides which code is right. Since a time step can be spent
 * once, the tests step forward by time or by 30 seconds whenever they need a fresh code.
 */
import { Secret, TOTP } from 'otpauth';
import { expect, test } from 'vitest';
import { LOGIN_MAX_FAILURES } from '#shared/access/sign-in.ts';
import { listAlerts } from '../../db/stores/bildirim/alerts.ts';
import { getUser } from '../../db/stores/users/users.ts';
import { type TestCore, testCore } from '../../testing/test-core.ts';
import { addUser, TEST_PASSWORD } from '../../testing/test-users.ts';

/** What the telephone shows at the program's time, or some seconds off. */
function phone(core: TestCore, manualKey: string) {
  // The manual key comes in groups parted by spaces, which are taken out before it is read as
  // base32.
  const totp = new TOTP({ secret: Secret.fromBase32(manualKey.replaceAll(' ', '')) });
  // Follows the core's clock, read at each call, so a later setNow also moves the telephone. The
  // library's default step is 30 seconds: code(30) is the next step's code and code(-30) the one
  // before.
  return (seconds = 0) => totp.generate({ timestamp: core.yonetim.clock().getTime() + seconds * 1000 });
}

const login = (core: TestCore, rememberDays: number | null = null) =>
  core.call('auth.login', { username: 'ada', password: TEST_PASSWORD, rememberDays });

/**
 * Each call signs in with the right password again and so answers a challenge of its own.
 */
async function secondStep(core: TestCore, rememberDays: number | null = null) {
  const result = await login(core, rememberDays);
  // Narrows the result to the case that has a challengeId, and stops a test whose login went
  // another way.
  if (result.status !== 'ikinci_adim') throw new Error(`İkinci adım beklendi: ${result.status}`);
  const { challengeId } = result;
  return (code: string) => core.request('ikifaktor.verifyLogin', { challengeId, code });
}

/** Ada with her telephone enrolled, a while ago, and signed out. */
async function enrolled({ keyStore = true } = {}) {
  const core = await testCore({ now: '2026-01-15T08:00:00.000Z' });
  core.shell.secretsAvailable = keyStore;
  const { id } = addUser(core, 'ada');
  await login(core);
  // Started twice on purpose: a setup not yet confirmed may be begun anew, and the telephone takes
  // the key of the second one.
  await core.request('ikifaktor.setup', { password: TEST_PASSWORD });
  const { manualKey, lasting } = await core.request('ikifaktor.setup', { password: TEST_PASSWORD });
  expect(lasting).toBe(keyStore);
  const code = phone(core, manualKey);
  const { recoveryCodes } = await core.request('ikifaktor.confirm', { code: code() });
  // Confirming spent the time step of 08:00. An hour later code() belongs to a later step and is
  // accepted again.
  core.setNow('2026-01-15T09:00:00.000Z');
  return { core, id, code, recoveryCodes };
}

test.each([true, false])(
  'sign-in asks for a code and takes each only once (key store: %s)',
  async (keyStore) => {
    const { core, code } = await enrolled({ keyStore });
    const verify = await secondStep(core);
    // The right password alone has opened no session yet.
    expect(core.sessions.current()).toBeNull();
    expect(await verify(code(-90))).toMatchObject({ status: 'hata', waitSeconds: null });
    // As the telephone shows it.
    expect(await verify(` ${code().replace(/^.../, '$& ')} `)).toEqual({ status: 'ok' });
    // Still the sign-in of 08:00: had the password step at 09:00 counted as a login, that time
    // would stand here.
    expect(core.sessions.current()).toMatchObject({ previousLoginAt: '2026-01-15T08:00:00.000Z' });

    // The step of 09:00:00 is spent now. Its code fails under a new challenge, the code of the
    // step before fails too, and the next step's code passes.
    const again = await secondStep(core);
    expect(await again(code())).toMatchObject({ status: 'hata' });
    expect(await again(code(-30))).toMatchObject({ status: 'hata' });
    expect(await again(code(30))).toEqual({ status: 'ok' });
  },
);

test('recovery codes work once each, as shown, also where the sealed secret does not open', async () => {
  const { core, id, code, recoveryCodes } = await enrolled();
  // Stands for a database carried to another machine: the sealed text is there, but unsealing
  // throws.
  core.database.sqlite.exec("UPDATE users SET totp_secret_enc = 'baska bilgisayar'");
  core.shell.secrets.unseal = () => {
    throw new Error('başka bilgisayar');
  };
  const [first = ''] = recoveryCodes;
  const verify = await secondStep(core);
  // The answer says that the secret could not be opened, not that the code was wrong.
  expect(await verify(code())).toMatchObject({ message: expect.stringContaining('açılamadı') });
  // Typed in small letters, and still with its separator, the code must be brought to the digested
  // form first.
  expect(await verify(first.toLowerCase())).toEqual({ status: 'ok' });
  expect(await (await secondStep(core))(first)).toMatchObject({ status: 'hata' });
  const admin = await core.signedIn('sahip');
  expect(await admin.call('ikifaktor.users', {})).toMatchObject([
    { id, enabled: true, recoveryCodesRemaining: recoveryCodes.length - 1 },
    { id: 'sahip' },
  ]);
});

test('wrong codes and wrong passwords share one counter, which a right password does not clear', async () => {
  const { core, code } = await enrolled();
  // Failure number one is a password. The loop adds failures 2 up to one below the limit, so with
  // a limit of 5 it runs for n = 2, 3 and 4, and the next wrong code is the fifth. Each round
  // passes the password step correctly, which would spoil the count if it cleared the counter.
  await core.call('auth.login', { username: 'ada', password: 'yanlış' });
  for (let n = 2; n < LOGIN_MAX_FAILURES; n++) await (await secondStep(core))('000000');
  const verify = await secondStep(core);
  expect(await verify('000000')).toMatchObject({ status: 'hata', waitSeconds: 300 });
  // During the wait even the right code is refused, and so is the right password below.
  expect(await verify(code())).toMatchObject({ status: 'hata', waitSeconds: 300 });
  expect(await login(core)).toMatchObject({ status: 'hata', waitSeconds: 300 });
});

test('a remembered computer still asks for the code, and only as long as it is remembered', async () => {
  const { core, code } = await enrolled();
  await (await secondStep(core, 7))(code());
  core.setNow('2026-01-15T10:00:00.000Z');
  const status = await core.call('auth.status', {});
  expect(status).toMatchObject({ authenticated: false, secondFactor: { username: 'ada' } });
  // Asking for the status again hands out the same challenge, not a second one.
  expect((await core.call('auth.status', {})).secondFactor).toEqual(status.secondFactor);
  const challengeId = status.secondFactor?.challengeId ?? '';

  // Remembering is switched off between the challenge and its answer, so a correct code comes too
  // late.
  const settings = { rememberEnabled: false, rememberMaxDays: 30, rememberRequiresSecondFactor: true };
  const admin = await core.signedIn('sahip');
  await admin.call('auth.updateLoginSettings', { ...settings, showRecentUsers: true });
  const refused = await core.call('ikifaktor.verifyLogin', { challengeId, code: code() });
  expect(refused).toMatchObject({ message: expect.stringContaining('yeniden giriş') });
  // The next step's code is unspent, so this refusal comes from the challenge, which the first
  // accepted code used up.
  expect(await core.call('ikifaktor.verifyLogin', { challengeId, code: code(30) })).toMatchObject({
    status: 'hata',
  });
  expect(core.sessions.current()).toBeNull();
});

test('after a program that ended locked the code alone opens no remembered computer', async () => {
  const { core, code } = await enrolled();
  await (await secondStep(core, 7))(code());
  // Locked before the clock moves on; the remembered sign-in that follows must bring the lock
  // back.
  await core.request('auth.lock', {});
  core.setNow('2026-01-15T10:00:00.000Z');
  const { secondFactor } = await core.call('auth.status', {});
  const answer = { challengeId: secondFactor?.challengeId ?? '', code: code() };
  expect(await core.request('ikifaktor.verifyLogin', answer)).toMatchObject({ status: 'ok' });
  expect(core.sessions.isLocked()).toBe(true);
});

test('switching off needs the password and a code; a new secret may begin at once', async () => {
  const { core, code } = await enrolled();
  await (await secondStep(core))(code());
  const disable = (password: string, typed: string) =>
    core.request('ikifaktor.disable', { password, code: typed });
  // The password is examined before the code, so code(30) stays unspent here and can switch the
  // factor off below.
  await expect(disable('yanlış', code(30))).rejects.toMatchObject({
    details: { issues: [{ path: 'password' }] },
  });
  await expect(disable(TEST_PASSWORD, '000000')).rejects.toMatchObject({
    details: { issues: [{ path: 'code' }] },
  });
  await disable(TEST_PASSWORD, code(30));
  const { manualKey } = await core.request('ikifaktor.setup', { password: TEST_PASSWORD });
  // This code is of 09:00:00, one step before the code(30) just spent. It passes because a new
  // setup forgets the last used step.
  await core.request('ikifaktor.confirm', { code: phone(core, manualKey)() });
  expect(await login(core)).toMatchObject({ status: 'ikinci_adim' });
});

test('an administrator resets the factor of another user, who is told', async () => {
  const { core, id } = await enrolled();
  // Enrolment has raised the version, so it is read afresh; the stale version 1 further down ends
  // in a conflict.
  const version = getUser(core.database.db, id)?.version ?? 0;
  const reset = { userId: id, version, reason: 'Telefonunu kaybetti' };
  const manager = await core.signedIn('yonetici', { allCompanies: true });
  await expect(manager.call('ikifaktor.reset', reset)).rejects.toMatchObject({
    message: expect.stringContaining('yalnız bir sahip sıfırlayabilir'),
  });
  // Signs in under Ada's own id: nobody resets himself, not even an owner.
  const ada = await core.signedIn('sahip', { id });
  await expect(ada.call('ikifaktor.reset', reset)).rejects.toMatchObject({ code: 'DOGRULAMA' });
  const owner = await core.signedIn('sahip');
  await expect(owner.call('ikifaktor.reset', { ...reset, version: 1 })).rejects.toMatchObject({
    code: 'SURUM_CAKISMASI',
  });
  await owner.call('ikifaktor.reset', reset);
  // The same, now outdated version is sent again, yet the answer is "already off", because that is
  // checked before the save compares versions.
  await expect(owner.call('ikifaktor.reset', reset)).rejects.toMatchObject({
    message: expect.stringContaining('zaten kapalı'),
  });
  expect(listAlerts(core.database.db)).toMatchObject([{ kind: 'hesap_ikifaktor', entityId: id }]);
  expect(await login(core)).toMatchObject({ status: 'ok' });
});
