/*
 * Drives the source handlers through a test core and a scripted SQL server, and checks where a
 * password may go. The driver records connection targets, queries and admin statements, so the
 * tests can tell what reached the server and not just what a handler answered. Saving needs the
 * row's current version, which is why `source()` is read again before most edits. The tests cover
 * the reader login, a password left blank on an edit, users who see one company, and restored
 * copies.
 */
import { expect, test } from 'vitest';
import type { SourceMappingInput } from '#shared/kaynak/mapping/schema.ts';
import { FIXTURE_MAPPING, fixtureDatabase, WRITER_PERMISSIONS } from '../../testing/sql/fixture-server.ts';
import { FIXTURE_CONNECTION, jobId, liveSourceCore } from '../../testing/sql/live-source.ts';
import type { TestUser } from '../../testing/test-core.ts';

/**
 * The admin login is passed along with the one call that creates the reader. The end of the first
 * test checks that its password isn't kept in the logs.
 */
const admin = { username: 'sa', password: 'yönetici-sırrı' };

test('a writer is refused; the reader login takes its place and reaches every source of the server', async () => {
  const { core, owner, driver, companyId, sourceId, fields, source } = await liveSourceCore();
  const other = await owner.call('companies.create', { code: 'BORA', name: 'Bora' });
  const reader = (host: string) =>
    owner.call('kaynak.olustur', {
      companyId: other.id,
      ...fields,
      connection: { ...FIXTURE_CONNECTION, host, username: 'zevra_okuyucu' },
    });
  // Two sources of the other company with the same reader login. The first host is another
  // spelling of the fixture's server, the second a named instance, which counts as a different
  // server below.
  const [neighbour, stranger] = [await reader('tcp:sunucu,1433'), await reader('SUNUCU\\GMS')];

  driver.server.permissions = WRITER_PERMISSIONS;
  // A login that can write isn't an exception for the test call: it resolves with a message.
  // Discovery, next, does reject.
  expect((await owner.call('kaynak.test', { companyId, sourceId, jobId })).message).toContain(
    'salt okunur değil',
  );
  await expect(owner.call('kaynak.kesif', { sourceId, jobId })).rejects.toMatchObject({
    details: { rejected: true },
  });
  // Read after the refusal, since the test has changed the row and with it the version.
  const { status, version } = await source();
  expect(status).toBe('reddedildi');

  await expect(
    owner.call('kaynak.okuyucuOlustur', { sourceId, version: 1, admin, jobId }),
  ).rejects.toMatchObject({ code: 'SURUM_CAKISMASI' });
  // The outdated version was noticed before anything ran with the admin login, so the server is
  // unchanged.
  expect(driver.adminStatements).toEqual([]);
  const made = await owner.call('kaynak.okuyucuOlustur', { sourceId, version, admin, jobId });
  // A new login has proved nothing yet, so the source returns to 'taslak' without a test result.
  expect(made.source).toMatchObject({ username: 'zevra_okuyucu', status: 'taslak', lastTest: null });
  expect(driver.adminStatements).toContain('ALTER ROLE [db_denydatawriter] ADD MEMBER [zevra_okuyucu]');
  // The generated password isn't part of the answer checked here; it is read from the last
  // statement that the server received.
  const password = /^ALTER LOGIN .* N'(.*)'$/.exec(driver.adminStatements.at(-1) ?? '')?.[1] ?? '';

  driver.server.permissions = undefined;
  // The order matters: the last three targets are compared in this order.
  for (const { id, companyId } of [made.source, neighbour, stranger])
    await owner.call('kaynak.test', { companyId, sourceId: id, jobId });
  // The source and its neighbour on the same server use the new password; the named instance keeps
  // the one typed for it.
  expect(driver.targets.slice(-3)).toMatchObject([
    { password },
    { password },
    { password: FIXTURE_CONNECTION.password },
  ]);
  expect((await source()).status).toBe('hazir');

  const { version: edited } = await source();
  const renewed = { ...FIXTURE_CONNECTION, username: 'zevra_okuyucu', password: 'betikle-yenilenen' };
  await owner.call('kaynak.guncelle', { id: sourceId, version: edited, ...fields, connection: renewed });
  await owner.call('kaynak.test', { companyId, sourceId, jobId });
  // A password typed for one source also serves the other company's source with the same reader
  // login on that server.
  await owner.call('kaynak.test', { companyId: other.id, sourceId: neighbour.id, jobId });
  expect(driver.targets.at(-1)).toMatchObject({ password: renewed.password });
  // Both tables are dumped whole, so a password would be found in whichever column it had landed.
  const kept = JSON.stringify(
    ['audit_log', 'record_history'].map((table) =>
      core.database.db.statements.prepare(`SELECT * FROM ${table}`).all(),
    ),
  );
  for (const secret of [password, admin.password, FIXTURE_CONNECTION.password])
    expect(kept).not.toContain(secret);
});

test('the stored password serves an edit, but never another server', async () => {
  const { owner, driver, companyId, sourceId, fields, source } = await liveSourceCore();
  await owner.call('kaynak.test', { companyId, sourceId, jobId });
  // A blank password stands for a form in which the user didn't type it again.
  const typed = (changes: object) => ({ ...FIXTURE_CONNECTION, password: '', ...changes });
  const list = (changes: object) =>
    owner.call('kaynak.veriTabanlari', { companyId, sourceId, connection: typed(changes), jobId });
  const update = async (changes: object) =>
    owner.call('kaynak.guncelle', {
      id: sourceId,
      version: (await source()).version,
      ...fields,
      connection: typed(changes),
    });

  expect((await list({})).databases).toEqual([FIXTURE_CONNECTION.database]);
  // Listing databases uses the stored password but names no database, as the user has yet to
  // choose one.
  expect(driver.targets.at(-1)).toMatchObject({ password: FIXTURE_CONNECTION.password, database: null });
  // Listing has to refuse as well as saving: merely connecting would hand the stored password to
  // the other computer.
  for (const call of [list, update])
    await expect(call({ host: 'BASKA' })).rejects.toThrow('parolayı yeniden yazın');
  // A typed password gets past the rule about stored ones, but a host outside the local network is
  // still refused.
  await expect(update({ host: 'sql.example.com', password: 'p' })).rejects.toThrow('yerel ağın dışında');
  expect(await update({ trustCert: true })).toMatchObject({ status: 'hazir', hasSecret: true });
  // Another port needs a new test but keeps the password, while `trustCert` above leaves even the
  // test standing. Another kind of login, next, drops the password.
  expect(await update({ port: 1500 })).toMatchObject({ status: 'taslak', lastTest: null, hasSecret: true });
  expect(await update({ auth: 'windows' })).toMatchObject({ hasSecret: false });
});

test('a password that others typed opens no other company’s books', async () => {
  const { core, owner, driver, companyId, sourceId, fields, source, map } = await liveSourceCore({
    databases: [fixtureDatabase(), fixtureDatabase('BORA_2026')],
  });
  await owner.call('kaynak.test', { companyId, sourceId, jobId });
  await map();
  // The clerk may work on this company but doesn't see all of them, which is the case that
  // `turnsPassword` restricts.
  const clerk = await core.signedIn('personel', { allCompanies: false, companyIds: [companyId] });
  // The default for `profileId` is evaluated at each call, so `sourceProfile` may be declared
  // further down, as long as that line has run before the first call.
  const update = async (user: TestUser, connection: object, profileId = sourceProfile) =>
    user.call('kaynak.guncelle', {
      id: sourceId,
      version: (await source()).version,
      ...fields,
      profileId,
      connection: { ...FIXTURE_CONNECTION, password: '', ...connection },
    });
  const { profileId: sourceProfile } = await source();

  // Taking the profile away counts like changing the database: without a mapping, nothing ties the
  // source to the firm it read.
  for (const moved of [() => update(clerk, { database: 'BORA_2026' }), () => update(clerk, {}, null)])
    await expect(moved()).rejects.toThrow('parolayı yeniden yazın');
  expect(await update(clerk, { trustCert: true })).toMatchObject({ hasSecret: true, status: 'hazir' });
  const remap = async (user: TestUser, mapping: SourceMappingInput) =>
    user.call('kaynak.eslemeKaydet', {
      sourceId,
      name: 'Eşleme',
      mapping,
      version: (await source()).version,
    });
  expect((await remap(clerk, FIXTURE_MAPPING)).source).toMatchObject({ hasSecret: true });
  const otherFirm = { ...FIXTURE_MAPPING, filter: { ...FIXTURE_MAPPING.filter, value: '02' } };
  expect((await remap(owner, otherFirm)).source).toMatchObject({ hasSecret: true });
  // The comparison is with what is saved now. The owner has moved the filter to '02', so even
  // going back to the mapping the clerk saved before is a change of firm, and the password is
  // dropped.
  expect((await remap(clerk, FIXTURE_MAPPING)).source).toMatchObject({ hasSecret: false, status: 'taslak' });
  await expect(clerk.call('kaynak.kesif', { sourceId, jobId })).rejects.toThrow('parolayı yazın');

  const reader = { ...FIXTURE_CONNECTION, username: 'zevra_okuyucu' };
  // The clerk's source names the reader login and the other company's database, but has no
  // password.
  const added = await clerk.call('kaynak.olustur', {
    companyId,
    ...fields,
    connection: { ...reader, password: null, database: 'BORA_2026' },
  });
  await update(owner, reader);
  await owner.call('kaynak.test', { companyId, sourceId, jobId });
  // The owner has since stored a password for the same login on the same server, yet it isn't lent
  // to the clerk's source.
  await expect(clerk.call('kaynak.test', { companyId, sourceId: added.id, jobId })).rejects.toThrow(
    'parolayı yazın',
  );
  // Covers the whole test: none of the attempts above got as far as a query on that database.
  expect(driver.queries.filter(({ database }) => database === 'BORA_2026')).toEqual([]);
});

test('a copy that somebody else restored keeps the firm that is read of it', async () => {
  const { core, owner, companyId, sourceId, source, map } = await liveSourceCore();
  await owner.call('kaynak.test', { companyId, sourceId, jobId });
  await map();
  // Set directly in the table, so the source counts as a restored copy without a restore being
  // run.
  core.database.sqlite.prepare("UPDATE data_sources SET access_mode = 'yedek_yerel'").run();
  const clerk = await core.signedIn('personel', { allCompanies: false, companyIds: [companyId] });
  const remap = async (user: TestUser, firm: string) => {
    const mapping = { ...FIXTURE_MAPPING, filter: { ...FIXTURE_MAPPING.filter, value: firm } };
    const { version } = await source();
    return user.call('kaynak.eslemeKaydet', { sourceId, name: 'Eşleme', mapping, version });
  };
  await expect(remap(clerk, '02')).rejects.toThrow('başka bir kullanıcı geri yükledi');
  // Saving the firm that is already read passes, since neither the filter nor the tables change.
  expect(await remap(clerk, FIXTURE_MAPPING.filter.value)).toMatchObject({ source: { id: sourceId } });
  expect(await remap(owner, '02')).toMatchObject({ source: { id: sourceId } });
  // Seeing all companies lifts the rule about the firm, but not the need for the permission to
  // edit.
  const adder = await core.signedIn('finans', { permissions: ['read', 'create'], allCompanies: true });
  await expect(remap(adder, '02')).rejects.toThrow("'Düzenleme'");
});
