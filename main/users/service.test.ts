/*
 * Checks who may create, change, close and reset users, and what happens to their rights, modules
 * and sessions. Each test builds its own core, adds users straight to the database or signs them
 * in, then sends requests as an owner or as someone with less. Most refusals are recognised by a
 * piece of their message, since several rules share one error code. Versions matter throughout:
 * users start at 1, a successful change raises the number, and reusing the same version after a
 * refusal shows that nothing was saved.
 */
import { expect, test, vi } from 'vitest';
import { MODULE_IDS } from '#shared/access/modules.ts';
import { PERMISSIONS } from '#shared/access/permissions.ts';
import { ROLE_DEFAULT_PERMISSIONS } from '#shared/access/roles.ts';
import type { OperationInput } from '#shared/contracts/registry.ts';
import { listAlerts } from '../db/stores/bildirim/alerts.ts';
import { moduleOverridesOf, replaceUserModuleOverrides } from '../db/stores/users/user-access.ts';
import { type TestCore, type TestUser, testCore } from '../testing/test-core.ts';
import { addUser, TEST_PASSWORD } from '../testing/test-users.ts';

// Vitest moves this call above the imports, which is why the replacement is imported inside the
// factory. It makes password hashing cheap enough for tests with many logins.
vi.mock('node:crypto', async () => (await import('../testing/cheap-scrypt.ts')).cheapCrypto);

type NewUser = OperationInput<'users.create'>;

/**
 * Also the base for users.update below, where id, version and the changed fields are spread over
 * it. The capital in the username is deliberate: it is stored as "can".
 */
const can: NewUser = {
  username: 'Can',
  displayName: 'Can Demir',
  password: 'gecici parola',
  passwordConfirm: 'gecici parola',
  email: null,
  phone: null,
  role: 'finans',
  allCompanies: false,
  companyIds: [],
};

async function threeCompanies(owner: TestUser): Promise<[string, string, string]> {
  const create = async (code: string) => (await owner.call('companies.create', { code, name: code })).id;
  // Created one after the other; the tuple type lets tests take all three ids without checking for
  // undefined.
  return [await create('A'), await create('B'), await create('C')];
}

const login = (core: TestCore, username: string, password = TEST_PASSWORD) =>
  core.call('auth.login', { username, password, rememberDays: null });

test('a new user starts with his role’s rights and a password that he must change', async () => {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  const created = await owner.call('users.create', can);
  expect(created).toMatchObject({
    username: 'can',
    status: 'aktif',
    permissions: ROLE_DEFAULT_PERMISSIONS.finans,
    online: false,
  });
  // Differs from the stored name just in its letters' case and still counts as taken.
  await expect(owner.call('users.create', { ...can, username: 'CAN' })).rejects.toMatchObject({
    message: 'Bu kullanıcı adı kullanılıyor.',
    details: { issues: [{ path: 'username' }] },
  });
  // The password an administrator chose does sign in, but is marked as one to be changed.
  expect(await login(core, 'can', 'gecici parola')).toMatchObject({ user: { mustChangePassword: true } });
});

test('nobody hands on a company or permission that he lacks, nor the owner’s role', async () => {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  const [a, b, c] = await threeCompanies(owner);
  // Has companies A and B, not C, and not the access to all companies.
  const manager = await core.signedIn('yonetici', { companyIds: [a, b] });
  const ece = addUser(core, 'ece', { role: 'finans' });
  const target = { id: ece.id, version: ece.version };
  // Later spreads win, so each attempt differs from a permitted update in the one field it names.
  // The same version is sent each time.
  const update = (change: Partial<NewUser>, by = manager) =>
    by.call('users.update', { ...can, ...target, ...change });
  const refusal = (text: string) => ({ message: expect.stringContaining(text) });
  // Company A would be allowed; the one foreign company C is enough to refuse the whole list.
  await expect(update({ companyIds: [a, c] })).rejects.toMatchObject(refusal('Kapsamınız dışındaki'));
  await expect(update({ allCompanies: true })).rejects.toMatchObject(refusal('Tüm şirketlere erişiminiz'));
  await expect(update({ role: 'sahip' })).rejects.toMatchObject(refusal('yalnız bir sahip'));
  const unknown = { companyIds: ['01JHQ0000000000000000000ZZ'] };
  // Sent by the owner, whose scope has no limits, so what is refused is the unknown id itself.
  await expect(update(unknown, owner)).rejects.toMatchObject(refusal('tanımsız bir şirket'));
  const rights = { ...target, permissions: [...PERMISSIONS], moduleOverrides: [] };
  // The manager asks for the full list of permissions, and the message names the one that he lacks
  // himself.
  await expect(manager.call('users.setPermissions', rights)).rejects.toMatchObject(
    refusal("veremezsiniz: 'Ödeme onaylama'."),
  );
  // Version 2 directly after the start at 1: the five refused attempts before it left no trace.
  expect(await update({ companyIds: [a] })).toMatchObject({ companyIds: [a], version: 2 });
});

test('a limited manager reaches only users within his companies', async () => {
  const core = await testCore();
  const [a, b, c] = await threeCompanies(await core.signedIn('sahip'));
  const manager = await core.signedIn('yonetici', { companyIds: [a, b] });
  // Gives nothing away, as just reading is asked for. A refusal can therefore come from who the
  // target is, not from what is granted.
  const reset = (target: { id: string; version: number }) =>
    manager.call('users.setPermissions', {
      id: target.id,
      version: target.version,
      permissions: ['read'],
      moduleOverrides: [],
    });
  const owner = addUser(core, 'sahip2');
  const everywhere = addUser(core, 'genel', { role: 'finans', allCompanies: true });
  // Shares company A with the manager but also has C. Overlap is not enough: all of the target's
  // companies must lie within the manager's.
  const outside = addUser(core, 'disarida', { role: 'finans', companyIds: [a, c] });
  await expect(reset(owner)).rejects.toMatchObject({ message: expect.stringContaining('yalnız bir sahip') });
  await expect(reset(everywhere)).rejects.toMatchObject({ details: { scope: 'tum_sirketler' } });
  await expect(reset(outside)).rejects.toMatchObject({ details: { scope: 'kapsam_disi' } });
  expect(await reset(addUser(core, 'iceride', { role: 'finans', companyIds: [a] }))).toMatchObject({
    permissions: ['read'],
  });
});

test('a manager gets what he was denied neither by a switch nor through another account', async () => {
  const core = await testCore();
  const ece = addUser(core, 'ece', { role: 'yonetici', allCompanies: true });
  const approver = addUser(core, 'onayci', { role: 'finans' });
  const owner = await core.signedIn('sahip');
  const permissions = [...ROLE_DEFAULT_PERMISSIONS.yonetici];
  const closed = [{ moduleId: 'banka', enabled: false }] as const;
  // Version 2 is what Ece's row has after the owner's save below, which itself still sends version
  // 1.
  const own = { id: ece.id, version: 2, permissions };
  await owner.call('users.setPermissions', { ...own, version: 1, moduleOverrides: [...closed] });
  // Gives the approver more than Ece has, which makes that account a way around her limits.
  const strong = { id: approver.id, version: 1, permissions: [...PERMISSIONS], moduleOverrides: [] };
  await owner.call('users.setPermissions', strong);
  await login(core, 'ece');

  // An empty list would remove the switch that closes the bank module and so open it for herself
  // again.
  await expect(core.request('users.setPermissions', { ...own, moduleOverrides: [] })).rejects.toThrow(
    'yalnız bir sahip açabilir: Banka.',
  );
  const { password, passwordConfirm } = can;
  // Whoever sets a password can sign in with it, so resetting that of a stronger account would
  // lend her its permissions.
  await expect(
    core.request('users.resetPassword', { id: approver.id, version: 2, password, passwordConfirm }),
  ).rejects.toThrow("sizde olmayan yetkileri var: 'Ödeme onaylama'.");
  // Permissions the approver already has may stay, though Ece lacks one of them: what counts is
  // what is newly granted. Version 2 still fits, because the refused reset saved nothing.
  const kept = { id: approver.id, version: 2, permissions: [...PERMISSIONS] };
  expect(
    await core.request('users.setPermissions', {
      ...kept,
      moduleOverrides: [{ moduleId: 'nakit', enabled: false }],
    }),
  ).toMatchObject({ permissions: expect.arrayContaining([...PERMISSIONS]) });
  const clerk = addUser(core, 'memur', { role: 'finans' });
  // The same rule for modules: the clerk has modules open that are closed to Ece, and the message
  // lists them by name.
  await expect(
    core.request('users.resetPassword', { id: clerk.id, version: 1, password, passwordConfirm }),
  ).rejects.toThrow('sizde açık olmayan modülleri var: Banka, Teşvik ve Destek.');
  // The new user takes over the closed module of the one who creates him, so a fresh account is no
  // way around it either.
  expect(await core.request('users.create', can)).toMatchObject({ moduleOverrides: closed });
});

test('customers are opened, by switch or role, only by who may read them', async () => {
  const core = await testCore();
  addUser(core, 'sef', {
    role: 'finans',
    permissions: [...PERMISSIONS],
    allCompanies: true,
    modules: MODULE_IDS.filter((id) => id !== 'musteri'),
  });
  const clerk = addUser(core, 'memur', { role: 'finans' });
  // Clears the module switches set when the user was added, leaving what the role gives.
  replaceUserModuleOverrides(core.database.db, clerk.id, []);
  const target = { id: clerk.id, version: clerk.version };
  await login(core, 'sef');
  const refusal = 'yalnız bir sahip açabilir: Müşteri';
  const moduleOverrides = [{ moduleId: 'musteri', enabled: true } as const];
  // First way: a switch in the user's module list opens customers.
  await expect(
    core.request('users.setPermissions', { ...target, permissions: ['read'], moduleOverrides }),
  ).rejects.toThrow(refusal);
  // Second way: the switch list is not touched, but the new role would bring the module with it.
  await expect(core.request('users.update', { ...can, ...target, role: 'yonetici' })).rejects.toThrow(
    refusal,
  );
});

test('the last active owner stays owner', async () => {
  const core = await testCore();
  // Closed meanwhile, so that Ada is the only active owner.
  const owner = await core.signedIn('sahip', { status: 'kapali' });
  const ada = addUser(core, 'ada');
  // Wrapped in a function so that the very same request can be sent again once the situation has
  // changed.
  const demote = () =>
    owner.call('users.update', { ...can, id: ada.id, version: ada.version, role: 'yonetici' });
  const close = { id: ada.id, version: ada.version, status: 'kapali', reason: 'Ayrıldı gitti' } as const;
  await expect(demote()).rejects.toMatchObject({ message: expect.stringContaining('En az bir etkin sahip') });
  // Closing the account would leave no active owner just as a change of role would.
  await expect(owner.call('users.setStatus', close)).rejects.toMatchObject({ code: 'DOGRULAMA' });
  // A second active owner. The same request with the same version now goes through, so the
  // refusals above had changed nothing.
  addUser(core, 'ece');
  expect(await demote()).toMatchObject({ permissions: ROLE_DEFAULT_PERMISSIONS.yonetici });
  // One permission fewer than the full set is enough to be refused: an owner's rights cannot be
  // narrowed.
  const permissions = PERMISSIONS.filter((key) => key !== 'delete');
  const ece = (await owner.call('users.list', {})).find(({ username }) => username === 'ece');
  await expect(
    owner.call('users.setPermissions', { id: ece?.id ?? '', version: 1, permissions, moduleOverrides: [] }),
  ).rejects.toMatchObject({ message: expect.stringContaining('daraltılamaz') });
});

test('a session goes on under changed rights; of two switches for a module the last one counts', async () => {
  const core = await testCore();
  const ece = addUser(core, 'ece', { role: 'yonetici', allCompanies: true });
  await login(core, 'ece');
  // Ece hands herself the smaller rights of another role while signed in.
  const own = { id: ece.id, version: ece.version, permissions: [...ROLE_DEFAULT_PERMISSIONS.finans] };
  const moduleOverrides = [
    { moduleId: 'tesvik', enabled: false },
    { moduleId: 'tesvik', enabled: true },
  ] as const;
  await core.request('users.setPermissions', { ...own, moduleOverrides: [...moduleOverrides] });
  // Read from the session without a new login: it already carries the new permissions, and the
  // module is open because the second of the two switches said so.
  expect(core.sessions.current()).toMatchObject({
    permissions: ROLE_DEFAULT_PERMISSIONS.finans,
    modules: expect.arrayContaining(['tesvik']),
  });
  // With the reduced rights the very next request of this kind is turned away.
  await expect(core.request('users.list', {})).rejects.toMatchObject({ code: 'YETKI_YOK' });
});

test('a temporary password replaces a forgotten one, and the user is told', async () => {
  const core = await testCore();
  // Starts with failed logins and a wait on record, so the reset has to deal with these as well as
  // with the password.
  const ada = addUser(core, 'ada', { failedLogins: 7, lockedUntil: '2026-01-15T10:00:00.000Z' });
  const owner = await core.signedIn('sahip');
  const temporary = 'gecici parola';
  await owner.call('users.resetPassword', {
    id: ada.id,
    version: ada.version,
    password: temporary,
    passwordConfirm: temporary,
  });
  // The former password no longer works, while the temporary one does and asks to be changed.
  expect(await login(core, 'ada')).toMatchObject({ status: 'hata' });
  expect(await login(core, 'ada', temporary)).toMatchObject({ user: { mustChangePassword: true } });
  expect(listAlerts(core.database.db)).toMatchObject([{ kind: 'hesap_parola', entityId: ada.id }]);
});

test('everybody ends his own sessions, a manager those of others', async () => {
  const core = await testCore();
  const ada = addUser(core, 'ada', { role: 'izleyici' });
  const ece = addUser(core, 'ece', { role: 'izleyici' });
  // Remembered for seven days, which leaves one remembered sign-in to be revoked along with the
  // session.
  await core.call('auth.login', { username: 'ada', password: TEST_PASSWORD, rememberDays: 7 });
  const reason = 'Bilgisayar değişti';
  // A viewer may not end the sessions of another user; for her own id the same request is allowed.
  await expect(core.request('users.revokeSessions', { id: ece.id, reason })).rejects.toMatchObject({
    code: 'YETKI_YOK',
  });
  expect(await core.request('users.revokeSessions', { id: ada.id, reason })).toEqual({
    revoked: true,
    rememberedRevoked: 1,
  });
  // The session that sent the request has ended with the others, and the remembered sign-in does
  // not bring it back.
  expect(await core.request('auth.status', {})).toMatchObject({ authenticated: false });
});

test('a new role takes back what was opened for the user, and opens nothing that was closed', async () => {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  const clerk = addUser(core, 'memur', { role: 'finans' });
  // One switch that opens a module and one that closes a module, to show that a change of role
  // treats them differently.
  replaceUserModuleOverrides(core.database.db, clerk.id, [
    { moduleId: 'musteri', enabled: true },
    { moduleId: 'analiz', enabled: false },
  ]);
  await owner.call('users.update', {
    ...can,
    id: clerk.id,
    version: clerk.version,
    role: 'izleyici',
  });
  // The opening switch for customers is gone, so the new role decides about it; the closing switch
  // stays.
  expect(moduleOverridesOf(core.database.db, clerk.id)).toEqual([{ moduleId: 'analiz', enabled: false }]);
});
