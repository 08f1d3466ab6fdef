/*
 * Checks the support reports against a test core with two companies, ADA and BORA, each with one
 * research project. Some tests build a report directly from a definition and look at its sections
 * and its trace; others go through signed-in calls to cover saving, freezing and listing. The
 * clock is fixed by TEST_TIME, which is why years can stand in the expected texts.
 */
import { expect, test } from 'vitest';
import type { TableSection } from '#shared/rapor/document.ts';
import { type DestekRaporTanimi, destekRaporTanimi } from '#shared/tesvik/destek/raporlar.ts';
import { createBuildContext } from '../../../rapor/definitions/build-context.ts';
import { TEST_TIME, testCore } from '../../../testing/test-core.ts';
import { researchProject } from '../../../testing/test-research.ts';
import { buildDestekRapor } from './build.ts';
import { callsTable } from './extras.ts';

/**
 * Each test gets its own core and companies, so the records of one don't reach another.
 */
async function office() {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  const company = async (code: string) => {
    const { id } = await owner.call('companies.create', { code, name: code });
    return { id, project: researchProject(core.database.db, id, `${code}-1`, 'Sensör') };
  };
  // Created one after the other, so ADA exists before BORA.
  const [ada, bora] = [await company('ADA'), await company('BORA')];
  // Goes past the router and its guards, so what a user may see is decided by the build context
  // alone. A null company asks for all that the user may see.
  const build = (
    definition: DestekRaporTanimi | undefined,
    sirket: string | null = null,
    user = owner.user,
  ) => {
    // A misspelt kind fails here with a clear message instead of deep inside the build.
    if (!definition) throw new Error('Rapor yok.');
    const ctx = createBuildContext(core.database.db, user, new Date(TEST_TIME), '1.0.0');
    return buildDestekRapor(definition, { sirket }, ctx);
  };
  return { core, owner, ada, bora, build };
}

/**
 * A definition with no sources or extra sections, so a test states only the part it is about.
 */
const kind = (changed: Partial<DestekRaporTanimi>): DestekRaporTanimi => ({
  kind: 'x',
  title: 'X',
  description: '',
  sinir: '',
  kaynaklar: [],
  ekler: [],
  parametreler: [],
  ...changed,
});

test('a source that takes one company speaks of each in one table, and an unknown source is awaited', async () => {
  const { ada, build } = await office();
  const kaynaklar = [
    { code: 'tesvik.arge-indirimi', ad: 'Ar-Ge', basliklar: ['Projeler', 'Yıllık dönem…'] },
    { code: 'tesvik.olmayan', ad: 'Yeni modül', basliklar: [] },
  ];
  const { document, trace } = await build(kind({ kaynaklar }));
  const projects = document.sections.find(
    (section): section is TableSection => section.type === 'table' && section.heading === 'Projeler',
  );
  // The two companies' rows stand in one table, and raporSirketi tells them apart.
  expect(projects?.rows.map(({ raporSirketi, c0 }) => [raporSirketi, c0])).toEqual([
    ['ADA', 'ADA-1 · Sensör'],
    ['BORA', 'BORA-1 · Sensör'],
  ]);
  expect(document.sections).toContainEqual({
    type: 'paragraph',
    heading: 'Yeni modül',
    text: 'Bilgi bekleniyor',
  });
  // In the document the "…" of the asked heading gives way to the year, while the trace below
  // keeps the heading as it was asked for.
  expect(document.sections).toContainEqual({
    type: 'paragraph',
    heading: 'Kaydı olmayan bölümler',
    text: 'Yıllık dönem (2026).',
  });
  // One entry for each asked heading, and one for the unknown source although it names no
  // headings. Only found rows are counted.
  expect(trace.map(({ section, state, rows }) => [section, state, rows])).toEqual([
    ['Projeler', 'alindi', 2],
    ['Yıllık dönem…', 'kayit_yok', 0],
    ['Yeni modül', 'bilgi_bekleniyor', 0],
  ]);
  // Narrowed to ADA, the same section has 1 row instead of 2.
  expect((await build(kind({ kaynaklar }), ada.id)).trace[0]).toMatchObject({ rows: 1 });
});

test('the summary holds the supports of investment certificates in a table of their own', async () => {
  const { owner, ada, build } = await office();
  // Amounts are in minor units: 100_000_00 is 100,000.00.
  const { id: certificateId } = await owner.call('tesvik.certificateAdd', {
    companyId: ada.id,
    certificateNo: '512',
    investmentMinor: 100_000_00,
    contributionRate: '0.3',
    discountRate: '0.6',
    startDate: '2026-01-01',
  });
  await owner.call('tesvikYasam.supportSave', {
    companyId: ada.id,
    certificateId,
    supportType: 'makine_destegi',
    collectedMinor: 12_000_00,
  });
  const { document } = await build(destekRaporTanimi('yonetici-ozet'));
  const table = document.sections.find(
    (section) => section.type === 'table' && section.heading === 'Teşvik belgelerinin destekleri',
  );
  // The collected 12_000_00 comes back as the bigint 1_200_000n, the same number of minor units.
  expect(table).toMatchObject({ rows: [{ company: 'ADA', no: '512', collected: { value: 1_200_000n } }] });
});

test('a source without records is named as such', async () => {
  const { build } = await office();
  const { document } = await build(destekRaporTanimi('tubitak-kosgeb'));
  // Compares the whole list, so an empty table left beside the paragraph would fail the test.
  expect(document.sections).toEqual([
    { type: 'paragraph', heading: 'Kaydı olmayan bölümler', text: 'TÜBİTAK ve KOSGEB dosyaları.' },
  ]);
});

test('a report holds only what its reader may see', async () => {
  const { core, ada, build } = await office();
  // The reader is tied to ADA only. The report is asked for without a company, so the scope must
  // shrink by the reader's rights.
  const reader = await core.signedIn('izleyici', { companyIds: [ada.id] });
  const { document, trace } = await build(destekRaporTanimi('uygunluk'), null, reader.user);
  expect(document.scope[0]).toEqual({ label: 'Şirket', value: 'ADA' });
  // A source closed to the reader stays in the trace with its reason instead of disappearing.
  expect(trace[0]).toMatchObject({ state: 'yetki_yok' });
});

test('every kind can be frozen, and a later snapshot stands beside the earlier one', async () => {
  const { owner, ada } = await office();
  const { reports } = await owner.call('ymm.raporlar', { companyId: ada.id });
  // A new kind of report changes this number, and the loop below then freezes it as well.
  expect(reports).toHaveLength(11);
  for (const report of reports) {
    const first = await owner.call('ymm.raporDondur', { companyId: ada.id, kind: report.kind });
    expect(first).toMatchObject({ revision: 1, createdByName: expect.any(String) });
  }
  // The loop has already frozen projeler once, so this is revision 2.
  const second = await owner.call('ymm.raporDondur', { companyId: ada.id, kind: 'projeler' });
  const { snapshots } = await owner.call('ymm.anlikGoruntuler', {
    companyId: ada.id,
    reportKind: 'projeler',
  });
  expect(snapshots.map(({ revision }) => revision)).toEqual([2, 1]);
  expect(snapshots[0]).toEqual(second);
  // Nothing was recorded between the two, so equal content must give an equal hash even though the
  // revision differs.
  expect(snapshots[1]?.resultHash).toBe(second.resultHash);
  const listed = (await owner.call('ymm.raporlar', { companyId: ada.id })).reports;
  expect(listed.find((report) => report.kind === 'projeler')?.lastSnapshot).toEqual(second);
  // Without a company there is no snapshot to look up, though some exist for ADA.
  expect((await owner.call('ymm.raporlar', {})).reports[0]?.lastSnapshot).toBeNull();
});

test('the calls say what is missing, and are open by status and dates together', async () => {
  const { core, owner } = await office();
  const program = await owner.call('destek.programKaydet', {
    code: '1501',
    name: 'Ar-Ge',
    institution: 'TÜBİTAK',
  });
  const call = { programId: program.id, title: 'Çağrı', callStatus: 'acik' } as const;
  // Closes one day before the day on which the table is judged, so it is shut in spite of its
  // status acik.
  await owner.call('destek.cagriKaydet', { ...call, callNo: '1', closesOn: '2026-01-14' });
  // Neither number nor closing date: the gaps are shown, and the call still counts as open.
  await owner.call('destek.cagriKaydet', call);
  // An expected array fixes the length and order of the rows, too.
  expect(callsTable(core.database.db, '2026-01-15').rows).toMatchObject([
    { call: '-', closes: 'Bilgi bekleniyor', open: 'Evet: başvuruya açık' },
    { call: '1', closes: '14.01.2026', open: 'Hayır' },
  ]);
});
