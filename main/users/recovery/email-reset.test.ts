import { expect, test, vi } from 'vitest';
import { PASSWORD_RECOVERY } from '#shared/access/sign-in.ts';
import { loginAttempts } from '../../db/schema/index.ts';
import { getUser } from '../../db/stores/users/users.ts';
import { MAKER_KEYS } from '../../security/maker-keys.ts';
import { startResetService } from '../../testing/reset-service.ts';
import { type TestCore, testCore } from '../../testing/test-core.ts';
import { addUser, TEST_PASSWORD } from '../../testing/test-users.ts';

// Vitest moves this above the imports, so the modules under test already load the replaced crypto;
// the cheaper scrypt keeps password hashing from slowing the tests.
vi.mock('node:crypto', async () => (await import('../../testing/cheap-scrypt.ts')).cheapCrypto);

const EMAIL = 'ada@ornek.com';
const NEW_PASSWORD = 'yeni parola 1';
const CODE = '123456';

/** A program connected to the reset service; Ada has a recovery address. */
async function withServer() {
  const core = await testCore();
  const { platform } = core.yonetim;
  const { connect, approve, ...service } = await startResetService();
  connect(platform);
  return {
    core,
    ada: addUser(core, 'ada', { recoveryEmail: EMAIL }),
    ...service,
    // The defaults are valid but untidy: name and address differ in case and spaces, and `ek` is a
    // field the schema doesn't know, which the signature must still cover. `fields` are signed
    // with the rest, `changedLater` alters the approval after signing.
    approve: (fields: object = {}, changedLater: object = {}) =>
      approve(
        {
          requestId: 'istek-1',
          installationId: platform.installationId,
          username: ' ADA',
          email: 'Ada@Ornek.com ',
          issuedAt: '2026-01-15T09:02:00.000Z',
          expiresAt: '2026-01-15T09:10:00.000Z',
          ek: 'bilinmeyen alan',
          ...fields,
        },
        changedLater,
      ),
  };
}

const request = (core: TestCore, email = EMAIL, username = 'ada') =>
  core.call('auth.epostaSifirlamaIste', { username, email });

const verify = (core: TestCore) =>
  core.call('auth.epostaSifirlamaDogrula', {
    username: 'ada',
    requestId: 'istek-1',
    code: CODE,
    newPassword: NEW_PASSWORD,
    newPasswordConfirm: NEW_PASSWORD,
  });

/**
 * The failed login count as stored now; the `ada` row from `withServer` is a copy from before the
 * request.
 */
const failures = (core: TestCore, id: string) => getUser(core.database.db, id)?.failedLogins;

test('a code by e-mail and its signed approval change the password once', async () => {
  const { core, requests, answer, approve } = await withServer();
  answer(200, { requestId: 'istek-1', expiresInSec: 600, maskedEmail: 'a***@ornek.com' });
  expect(await request(core, ' ADA@ornek.com ')).toMatchObject({
    status: 'gonderildi',
    message: expect.stringContaining('10 dakika'),
  });
  // The address was typed with a space and capitals, but the service receives it in its stored
  // form.
  expect(requests).toEqual([
    {
      appId: PASSWORD_RECOVERY.appId,
      version: '1.0.0',
      installationId: core.yonetim.platform.installationId,
      username: 'ada',
      email: EMAIL,
    },
  ]);
  approve();
  expect(await verify(core)).toMatchObject({ status: 'ok', secondFactor: false });
  expect(requests.at(-1)).toEqual({ requestId: 'istek-1', code: CODE });
  const login = { username: 'ada', password: NEW_PASSWORD, rememberDays: null };
  expect(await core.call('auth.login', login)).toMatchObject({ status: 'ok' });
  // The same approval comes a second time. Its signature and times still hold, so it has to be
  // refused for having been used.
  expect(await verify(core)).toMatchObject({
    restart: true,
    message: expect.stringContaining('daha önce kullanılmış'),
  });
});

test('without a key of the maker no approval is believed', async () => {
  const { core, approve } = await withServer();
  // The approval is signed as before but checked with the key from `MAKER_KEYS`, which doesn't
  // match the test service's signature.
  core.yonetim.platform.resetServiceKey = MAKER_KEYS.sifirlama;
  approve();
  expect(await verify(core)).toMatchObject({ message: expect.stringContaining('imzası doğrulanamadı') });
});

// Each row breaks one thing. For "imza" the expiry is moved after signing, so the signature fails
// although the new time would be fine. "sure" appears twice: once already expired, once issued too
// far ahead of the clock.
test.each([
  ['bicim', { v: 2 }, {}],
  ['imza', {}, { expiresAt: '2027-01-15T09:10:00.000Z' }],
  ['uygulama', { appId: 'baska' }, {}],
  ['istek', { requestId: 'istek-2' }, {}],
  ['makine', { installationId: '11111111-1111-4111-8111-111111111111' }, {}],
  ['kullanici', { username: 'can' }, {}],
  ['eposta', { email: 'can@ornek.com' }, {}],
  ['sure', { expiresAt: '2026-01-15T09:00:00.000Z' }, {}],
  ['sure', { issuedAt: '2026-01-15T09:06:00.000Z' }, {}],
])(
  'an approval with the fault "%s" changes nothing and counts as a failure',
  async (fault, fields, later) => {
    const { core, ada, approve } = await withServer();
    approve(fields, later);
    expect(await verify(core)).toMatchObject({ status: 'hata', restart: true });
    expect(getUser(core.database.db, ada.id)).toMatchObject({
      passwordHash: ada.passwordHash,
      failedLogins: 1,
    });
    // Exactly one attempt is recorded, and its reason carries the fault's key.
    const attempts = core.database.db.select().from(loginAttempts).all();
    expect(attempts).toMatchObject([{ ok: false, reason: `kurtarma_onay_${fault}` }]);
  },
);

// A wait of 61 seconds is told as 2 minutes but returned unrounded. The last row succeeds by its
// status but lacks fields, so it counts as an unexpected reply. None of these is the user's
// mistake, hence no failed login.
test.each([
  [429, {}, 'Bir süre sonra', null],
  [429, { tekrarSn: 61 }, 'Yaklaşık 2 dakika', 61],
  [503, { kod: 'POSTA_AYARSIZ' }, 'henüz ayarlanmamış', null],
  [503, 'bakım', 'HTTP 503', null],
  [200, { requestId: 'istek-1' }, 'HTTP 200', null],
])('the request answered %s %j is told and not counted', async (status, body, message, waitSeconds) => {
  const { core, ada, answer } = await withServer();
  answer(status, body);
  expect(await request(core)).toMatchObject({ message: expect.stringContaining(message), waitSeconds });
  expect(failures(core, ada.id)).toBe(0);
});

// The last two columns are `restart` and the failed logins. With no tries left the user must ask
// for a new code, whereas a service that can't sign leaves the code step open.
test.each([
  [400, { kod: 'KOD_YANLIS', kalanDeneme: 2 }, 'deneme hakkı: 2.', false, 1],
  [400, { kod: 'KOD_YANLIS', kalanDeneme: 0 }, 'hakkı bitti', true, 1],
  [410, {}, 'süresi doldu', true, 0],
  [503, { kod: 'OZEL_ANAHTAR_YOK' }, 'onayı veremiyor', false, 0],
])('the code answered %s %j: only a wrong code counts', async (status, body, message, restart, counted) => {
  const { core, ada, answer } = await withServer();
  answer(status, body);
  expect(await verify(core)).toMatchObject({ message: expect.stringContaining(message), restart });
  expect(failures(core, ada.id)).toBe(counted);
});

test('a wrong address reads like an unknown name; nothing is asked of the service for either', async () => {
  const { core, ada, requests } = await withServer();
  const wrong = await request(core, 'can@ornek.com');
  // The whole answers are compared, so no field may reveal whether the name exists.
  expect(await request(core, EMAIL, 'yok')).toEqual(wrong);
  // Nothing went to the service, and the one failure belongs to the wrong address tried for ada.
  expect([requests.length, failures(core, ada.id)]).toEqual([0, 1]);
  const admin = await core.signedIn('sahip');
  await admin.call('settings.updatePasswordRecovery', { emailResetEnabled: false });
  expect(await request(core)).toMatchObject({ message: expect.stringContaining('kapatılmış') });
  // With the reset switched off even the right address sends nothing, and the refusal adds no
  // failure.
  expect([requests.length, failures(core, ada.id)]).toEqual([0, 1]);
});

test('the options of a made-up name stay the same and look like real ones', async () => {
  const { core } = await withServer();
  const options = (username: string) => core.call('auth.kurtarmaSecenekleri', { username });
  expect(await options('ADA')).toEqual({
    keyAvailable: false,
    maskedEmail: 'a***@ornek.com',
    emailResetEnabled: true,
  });
  const names = Array.from({ length: 12 }, (_, index) => `uydurma${index}`);
  const shown = await Promise.all(names.map(options));
  // Asking again must give the same options, since answers that change would give away a made-up
  // name.
  expect(await Promise.all(names.map(options))).toEqual(shown);
  // The first letter varies from name to name, so it is cut off before comparing. Among twelve
  // names both a masked address and none must occur, and likewise both values of `keyAvailable`.
  const emails = new Set(shown.map(({ maskedEmail }) => maskedEmail?.slice(1) ?? null));
  expect(emails).toEqual(new Set([null, '***@ornek.com']));
  expect(new Set(shown.map(({ keyAvailable }) => keyAvailable)).size).toBe(2);
});

test('the own recovery address needs a fresh sign-in or the password; another’s the right to manage users', async () => {
  const { core, ada } = await withServer();
  const login = (rememberDays: number | null) =>
    core.call('auth.login', { username: 'ada', password: TEST_PASSWORD, rememberDays });
  const set = (email: string, password?: string) =>
    core.request('users.setRecoveryEmail', { email, password });
  const needsPassword = { details: { issues: [{ path: 'password' }] } };
  await login(7);
  // Turkish lowercasing is expected: plain `toLowerCase` would turn "İ" into an i with a combining
  // dot.
  expect(await set('YENİ@ornek.com')).toEqual({ recoveryEmail: 'yeni@ornek.com' });
  core.sessions.end('cikis');
  // The remembered computer opens a new session here without a password, so the change that
  // follows asks for one.
  await core.request('auth.status', {});
  await expect(set('hirsiz@ornek.com')).rejects.toMatchObject(needsPassword);
  await login(null);
  core.setNow('2026-01-15T09:14:59.000Z');
  expect(await set('')).toEqual({ recoveryEmail: null });
  // A heartbeat doesn't count as a sign-in: a minute later the login is too old, and only the
  // typed password helps.
  await core.request('auth.heartbeat', {});
  core.setNow('2026-01-15T09:16:00.000Z');
  await expect(set(EMAIL)).rejects.toMatchObject(needsPassword);
  expect(await set(EMAIL, TEST_PASSWORD)).toEqual({ recoveryEmail: EMAIL });

  // Seeing all companies doesn't include the right to manage users, which another user's address
  // takes.
  const clerk = await core.signedIn('finans', { allCompanies: true });
  await expect(
    clerk.call('users.setRecoveryEmail', { userId: ada.id, email: 'x@ornek.com' }),
  ).rejects.toMatchObject({ code: 'YETKI_YOK', details: { permission: 'manageUsers' } });
});
