/*
 * Takes the firm scan, the bulk creation of sources and the shared reader login through the
 * router, against a fixture SQL server. The tests follow the order the calls need: scan, create
 * sources, make or extend the login, then test a source so that the driver records which
 * credentials it was given. State builds up within a test, so later expectations rest on earlier
 * calls.
 */
import { expect, test } from 'vitest';
import { fixtureDatabase, fixtureServer } from '../../testing/sql/fixture-server.ts';
import { FIXTURE_CONNECTION, jobId, liveSourceCore } from '../../testing/sql/live-source.ts';

/**
 * The tax office carries a stray blank and line break, and '12' is no valid tax number; the second
 * test relies on both.
 */
const general = (name: string, title: string) => ({
  name,
  tables: [
    {
      table: 'SirketBilgileri',
      columns: ['UNVAN', 'NaceKodu', 'Vergidairesi', 'Vergino'],
      rows: [[title, '620101', ' Kadıköy\n', '12']],
    },
  ],
});
const admin = { auth: 'windows' } as const;

const office = () =>
  liveSourceCore(
    fixtureServer({
      databases: [
        ...['ZIRVE_DENEME_2026', 'BORA_2025', 'bora_2026', 'muhasebe', 'zirvegenel'].map((name) =>
          fixtureDatabase(name),
        ),
        general('BORA_GENEL', 'Bora Gıda A.Ş.'),
        general('ZIRVE_DENEME_GENEL', 'Ada'),
      ],
    }),
  );

test('a server’s firms become sources once, and a later year joins the reader login without a new password', async () => {
  const { owner, driver, companyId } = await office();
  const scan = () =>
    owner.call('kaynak.firmalariBul', { companyId, program: 'zirve', connection: FIXTURE_CONNECTION, jobId });
  const first = await scan();
  // BORA_2025 and bora_2026 form one firm although their case differs, newest year first. Title
  // and activity code come from BORA_GENEL, where '620101' is shown as 62.01.01. The name muhasebe
  // holds no year, so it stands alone.
  expect(first.firms).toMatchObject([
    {
      code: 'BORA',
      years: [{ year: 2026 }, { year: 2025 }],
      title: 'Bora Gıda A.Ş.',
      nace: { code: '62.01.01' },
      registration: { status: 'yeni' },
    },
    { code: 'ZIRVE_DENEME', registration: { status: 'eklendi', companyId, matchedBy: 'kaynak' } },
    { code: 'muhasebe', kind: 'tek', title: null },
  ]);
  expect(first.unavailable.map(({ name }) => name)).toEqual([
    'BORA_GENEL',
    'ZIRVE_DENEME_GENEL',
    'zirvegenel',
  ]);

  // An equal code is not enough for a match: this company has the code BORA but another title, so
  // the firm stays new.
  const former = await owner.call('companies.create', { code: 'BORA', name: 'Bora İnşaat' });
  expect((await scan()).firms[0]?.registration).toMatchObject({ status: 'yeni', companyId: null });
  await owner.call('companies.archive', { id: former.id, version: 1, reason: 'Faaliyeti bitti' });
  expect((await scan()).firms[0]?.registration).toMatchObject({ status: 'yeni', companyStatus: null });
  await owner.call('companies.create', { code: 'B2', name: 'Bora' });
  const bora = await owner.call('companies.create', { code: 'B1', name: 'BORA GIDA A.Ş.' });
  expect((await scan()).firms[0]?.registration).toMatchObject({ status: 'sirket_var', matchedBy: 'unvan' });
  async function connect(database: string, mode: 'yeni' | 'ekle') {
    const order = { companyId, program: 'zirve', groupLabel: 'Ofis', server: { host: 'SUNUCU' } } as const;
    const item = { companyId: bora.id, name: database, database };
    // The same item twice: the second finds the row the first has just made, so the login call
    // below gets one source listed twice.
    const made = await owner.call('kaynak.kaynaklariOlustur', { ...order, items: [item, item] });
    expect(made.map(({ created }) => created)).toEqual([true, false]);
    const sources = made.map(({ source }) => ({ sourceId: source.id, version: source.version }));
    const reader = await owner.call('kaynak.okuyucuOlusturToplu', { sources, admin, mode, jobId });
    await owner.call('kaynak.test', { companyId: bora.id, sourceId: sources[0]?.sourceId, jobId });
    return { alsoUpdated: reader.alsoUpdated, target: driver.targets.at(-1) };
  }
  const earlier = await connect('BORA_2025', 'yeni');
  // Only the database may differ from the earlier target, so this equality also proves that the
  // password is still the one made for BORA_2025.
  expect(await connect('bora_2026', 'ekle')).toEqual({
    alsoUpdated: 1,
    target: { ...earlier.target, database: 'bora_2026' },
  });
  expect(driver.adminStatements.filter((sql) => sql.startsWith('ALTER LOGIN'))).toHaveLength(1);
  expect((await scan()).firms[0]?.registration.status).toBe('eklendi');

  await owner.call('companies.archive', { id: bora.id, version: bora.version, reason: 'Müşteri ayrıldı' });
  expect((await scan()).firms[0]?.registration).toMatchObject({
    companyStatus: 'arsiv',
    companyId: bora.id,
  });
});

test('the fullest firm card of the firm’s own database is read, and only its valid values can be applied', async () => {
  const { owner, companyId, sourceId, driver } = await office();
  // The last database is ZIRVE_DENEME_GENEL. Its second table knows the firm too but has no tax
  // office, so the four filled cells of SirketBilgileri win.
  driver.server.databases.at(-1)?.tables.push({
    table: 'FirmalarListesi',
    columns: ['FirmaKodu', 'Adi', 'Vergidairesi'],
    rows: [['zirve_deneme', 'Ada', null]],
  });
  const { previewId, fields, nace, origin } = await owner.call('kaynak.firmaBilgisi', {
    companyId,
    sourceId,
    jobId,
  });
  expect(origin).toBe('ZIRVE_DENEME_GENEL.dbo.SirketBilgileri');
  // In order: a value equal to the company's, one that fails validation, one that differs, and one
  // that the card lacks.
  expect(fields.slice(0, 4).map(({ status }) => status)).toEqual([
    'ayni',
    'gecersiz',
    'farkli',
    'bulunamadi',
  ]);
  expect(nace.suggestion).toMatchObject({ code: '62.01.01', source: 'muhasebe_programi' });
  const company = await owner.call('companies.kaynaktanGuncelle', {
    id: companyId,
    version: 1,
    previewId,
    fields: ['taxOffice'],
  });
  expect(company.taxOffice).toBe('Kadıköy');
});

test('a later year joins with the password that was proven last, and no source goes back to an older one', async () => {
  const databases = ['ADA_2025', 'ADA_2026', 'ADA_2027'].map((name) => fixtureDatabase(name));
  const { core, owner, companyId, driver } = await liveSourceCore(fixtureServer({ databases }));
  const colleague = await core.signedIn('yonetici', { allCompanies: false, companyIds: [companyId] });
  async function connect(user: typeof owner, database: string, password: string) {
    const connection = { host: 'SUNUCU', database, username: 'zevra_okuyucu', password };
    const fields = { companyId, name: database, program: 'zirve', connection } as const;
    const { id: sourceId } = await user.call('kaynak.olustur', fields);
    const test = () => user.call('kaynak.test', { companyId, sourceId, jobId });
    await test();
    return test;
  }
  await connect(colleague, 'ADA_2025', 'eski');
  // The second test has to be later than the first, since the password proven last is the one the
  // new year takes.
  core.setNow('2026-12-29T09:00:00.000Z');
  const testAgain = await connect(owner, 'ADA_2026', 'yeni');
  const fields = { companyId, name: 'ADA_2027', program: 'zirve' } as const;
  const connection = { host: 'SUNUCU', database: 'ADA_2027', username: 'zevra_okuyucu' };
  // No password is given here: the login call below must find one among the stored sources.
  const { id: sourceId, version } = await owner.call('kaynak.olustur', { ...fields, connection });
  await owner.call('kaynak.okuyucuOlusturToplu', {
    sources: [{ sourceId, version }],
    admin,
    mode: 'ekle',
    jobId,
  });
  // Testing ADA_2026 once more shows what is stored for it after the sharing; 'eski' would mean
  // that the older password had been spread over the newer.
  await testAgain();
  expect(driver.targets.at(-1)).toMatchObject({ database: 'ADA_2026', password: 'yeni' });
});
