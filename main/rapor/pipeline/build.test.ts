/*
 * Checks the road from a report's parameters to its finished document against a test database:
 * whose figures it shows, of which day, what is refused, and what is added or left out. Each test
 * but the last calls a common setup that creates companies and a user with limited access, and
 * gets back a build function. That function takes raw parameters and overrides of the report
 * definition, so a test states only what it is about. The last one tries the choice of a single
 * date directly, without a database.
 */
import { expect, test } from 'vitest';
import type { TableSection } from '#shared/rapor/document.ts';
import type { RawReportParams } from '#shared/rapor/normalize-params.ts';
import {
  COMPANY_PARAM,
  PERIOD_PARAM,
  type ReportParamSpec,
  RUN_PARAM,
  YORUM_PARAM,
} from '#shared/rapor/params.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { newId } from '../../db/ids.ts';
import { companies, declarations } from '../../db/schema/index.ts';
import { finishDerivationRun, startDerivationRun } from '../../db/stores/beyanname/derivation-runs.ts';
import { FileStore } from '../../files/file-store.ts';
import { testBooks } from '../../testing/test-books.ts';
import { TEST_TIME, testCore } from '../../testing/test-core.ts';
import { testDocument, testReport } from '../../testing/test-reports.ts';
import type { ReportDefinition } from '../definitions/registry.ts';
import { buildReportDocument } from './build.ts';
import { tekTarih } from './kunye.ts';

const date = (key: string, label: string): ReportParamSpec => ({ key, label, type: 'tarih' });
/**
 * Two company parameters are needed to show that a report may concern more than its main company.
 */
const PARAMS: ReportParamSpec[] = [
  COMPANY_PARAM,
  { key: 'diger', label: 'Diğer', type: 'sirket' },
  PERIOD_PARAM,
  RUN_PARAM,
  YORUM_PARAM,
  date('gun', 'Gün'),
];

/** A user who may see ADA and BORA, but not CEM. */
async function setting() {
  const core = await testCore();
  const books = testBooks(core.database);
  const { db, repo } = books;
  // Ada alone is saved with a tax number here; the expectations for BORA rely on it having none.
  const ada = saveWithHistory(companies, { code: 'ADA', name: 'Ada', taxNo: '1234567890' }, repo).id;
  const [bora, cem] = [books.company('BORA').id, books.company('CEM').id];
  const { user } = await core.signedIn('finans', { allCompanies: false, companyIds: [ada, bora] });
  // No aside is given, so the reports are built on this thread.
  const env = { db, files: new FileStore(core.paths.filesDir), appVersion: '1.0.0' };
  // allCompanies overrides the user's own setting for one build, which lets a test tell a missing
  // record from a closed one.
  const build = (params: RawReportParams, report: Partial<ReportDefinition> = {}, allCompanies = false) =>
    buildReportDocument({
      env,
      user: { ...user, allCompanies },
      now: new Date(TEST_TIME),
      definition: testReport({ params: PARAMS, ...report }),
      params,
    });
  return { books, ada, bora, cem, build };
}

test('a report says whose figures it shows and of which day', async () => {
  const { books, ada, bora, build } = await setting();
  const donem = books.period(ada, 2025).id;
  // Both a period and a day are given, and the period's end is expected to win as the data date.
  const built = await build({ sirket: ada, donem, gun: '2026-01-10' });
  expect(built).toMatchObject({
    companyId: ada,
    companyIds: [ada],
    periodId: donem,
    rc: { generatedBy: 'FINANS' },
  });
  expect(built.document.kunye).toEqual({
    taxId: '1234567890',
    dataDate: '31.12.2025',
    dataDateLabel: 'Dönem sonu',
  });
  // Without a period or a day there is no data date, and then no label for it either.
  expect((await build({ sirket: bora })).document.kunye).toEqual({ taxId: null, dataDate: null });

  // No period this time, so the day given becomes the data date under another label. With two
  // companies each tax number is led by its company's code, and a missing one is spelled out
  // instead of being null.
  const both = await build({ sirket: bora, diger: ada, gun: '2026-01-10' });
  // The main company is the one under "sirket", although the list names ADA first.
  expect(both).toMatchObject({ companyId: bora, companyIds: [ada, bora] });
  expect(both.document.kunye).toEqual({
    taxId: 'ADA: 1234567890; BORA: Belirtilmedi',
    dataDate: '10.01.2026',
    dataDateLabel: 'Rapor tarihi',
  });
});

test('companies that the build reads by itself count too, and many are not all listed', async () => {
  const { books, ada, build } = await setting();
  const others = ['D', 'E', 'F', 'G', 'H'].map((code) => books.company(code).id);
  // The parameters name only ADA. The others enter the report because the context notes each
  // company whose access is checked. The method is handed over without its object, so it must work
  // without "this".
  const readOthers: ReportDefinition['build'] = (_, ctx) => {
    others.forEach(ctx.assertCompanyAccess);
    return testDocument();
  };
  // The last argument opens all companies, since the user's own list does not hold these five.
  const { companyIds, document } = await build({ sirket: ada }, { build: readOthers }, true);
  expect(companyIds).toEqual([ada, ...others]);
  // Six companies with one left over means five are listed: ADA, D, E, F and G, with H counted in
  // "+1".
  expect(document.kunye?.taxId).toMatch(/G: Belirtilmedi; \+1 şirket daha$/);
});

test('nothing is read for a company or period that is closed to the user, gone or of another company', async () => {
  const { books, ada, bora, cem, build } = await setting();
  // The build must not be reached. If it were, its error would be caught here as well, but would
  // give a text that matches none of the expected refusals.
  const refusal = (params: RawReportParams, report: Partial<ReportDefinition> = {}, all = false) =>
    build({ sirket: ada, ...params }, { build: () => expect.unreachable(), ...report }, all).catch(
      ({ code, message }) => `${code}: ${message}`,
    );
  const noAccess = 'YETKI_YOK: Bu şirketin kayıtlarına erişim yetkiniz yok.';
  expect(await refusal({ diger: cem })).toBe(noAccess);
  // A period gives its company away, so naming one of CEM's is refused just like naming CEM.
  expect(await refusal({ donem: books.period(cem, 2025).id })).toBe(noAccess);
  // With all companies open, the refusal can only come from the id being unknown.
  expect(await refusal({ sirket: newId() }, {}, true)).toMatch(/^BULUNAMADI: Seçilen şirket bulunamadı/);
  expect(await refusal({ donem: newId() })).toMatch(/^BULUNAMADI: Seçilen mali dönem bulunamadı/);
  // The user may see BORA, so access is not the matter here: the period simply does not belong to
  // the chosen company.
  expect(await refusal({ donem: books.period(bora, 2025).id })).toMatch(
    /^DOGRULAMA: .+ bu şirkete ait değil/,
  );
  // A relative date is accepted only when the request carries relativeTo, which these builds never
  // do.
  expect(await refusal({ gun: '@bugun' })).toMatch(/^DOGRULAMA/);
  // Here the parameters are fine and the report itself is locked, for want of a right.
  expect(await refusal({}, { requires: ['manageUsers'] })).toMatch(/^YETKI_YOK: Bu rapor için/);
});

test('a report on a run bears the date of that run’s period', async () => {
  const { books, ada, build } = await setting();
  const run = books.run(books.mizan(books.period(ada, 2024)));
  const params = { sirket: ada, calistirma: run.id };
  expect((await build(params)).document.kunye?.dataDate).toBe('31.12.2024');
  // The run is of 2024 and the period beside it of 2025. The run wins, in the recorded period as
  // well as in the printed date.
  expect(await build({ ...params, donem: books.period(ada, 2025).id })).toMatchObject({
    periodId: run.periodId,
    document: { kunye: { dataDate: '31.12.2024' } },
  });
  // The books say they were read up to 30 September, before their period ends. That earlier date
  // has to be printed, or the report would claim three months it does not hold.
  const read = { sourceInfoJson: '{"held":{"endDate":"2026-09-30"}}' };
  const early = books.run(books.mizan(books.period(ada, 2026), 0, read));
  const { document } = await build({ sirket: ada, calistirma: early.id });
  expect(document.kunye?.dataDate).toBe('30.09.2026');
});

test('a report without the program’s comments is its numbers and tables', async () => {
  const { ada, build } = await setting();
  // The warning carries the tag 'yorum' and the table has none, which is what decides who stays
  // when comments are left out.
  const document = testDocument(
    { type: 'table', columns: [{ key: 'a', label: 'A' }], rows: [{ a: 1 }] },
    { type: 'warning', level: 'uyari', messages: ['Programın görüşü'], tag: 'yorum' },
  );
  const shown = async (yorumlar: string) =>
    (await build({ sirket: ada, yorumlar }, { code: 'yorumlu', build: () => document })).document;
  // The wording around the warning is not in the test document, so it shows that the evaluation
  // was added. The search runs over the whole JSON because its place does not matter.
  expect(JSON.stringify(await shown('evet'))).toContain('Uyarıyı gözden geçirin. Uyarı: Programın görüşü');
  const silent = await shown('hayir');
  expect(silent.sections).toEqual(document.sections.slice(0, 1));
  // The company comes first because the document did not name it, and the choice of comments last,
  // so a reader knows that something was left out.
  expect(silent.scope).toEqual([
    { label: 'Şirket', value: 'ADA · Ada' },
    { label: 'Yorumlar', value: 'Program yorumları dahil edilmedi.' },
  ]);
});

test('a table without a single value gives way to a line that names it', async () => {
  const { ada, build } = await setting();
  // A null becomes a cell with a status and a note, as a missing figure would have; other values
  // stand bare.
  const table = (heading: string, ...values: (number | null)[]): TableSection => ({
    type: 'table',
    heading,
    columns: [
      { key: 'ad', label: 'Kalem' },
      { key: 'tutar', label: 'Tutar', type: 'para' },
    ],
    rows: values.map((value) => ({
      ad: 'Kalem',
      tutar: value === null ? { value, status: 'eksik', note: 'Hareketler gerekir.' } : value,
    })),
  });
  // One figure among the gaps is enough to keep a table, and a table without rows stays too: only
  // rows that all lack their amount make it give way. The label in the first column does not count
  // as a value.
  const [some, empty] = [table('Gelir', 1, null), table('Boş')];
  const built = testDocument(some, table('Fon akım', null, null), empty, table('Kâr dağıtım', null));
  const { document } = await build({ sirket: ada, yorumlar: 'hayir' }, { build: () => built });
  // The two tables that vanish share one line naming their headings. Their common note survives as
  // a footnote, once and not per cell.
  expect(document).toMatchObject({
    sections: [some, empty, { text: expect.stringMatching(/: Fon akım, Kâr dağıtım\.$/) }],
    footnotes: ['Hareketler gerekir.'],
  });
});

test('what the program derived by itself is told in the last footnote', async () => {
  const { books, ada, build } = await setting();
  const period = books.period(ada, 2025);
  const periodId = period.id;
  // The report brings a footnote of its own, so each expectation also shows that it is kept and
  // stands first.
  const footnotes = async (moduleId: ReportDefinition['moduleId']) => {
    const report = { moduleId, build: () => ({ ...testDocument(), footnotes: ['Not'] }) };
    return (await build({ sirket: ada, donem: periodId }, report)).document.footnotes;
  };
  const place = { companyId: ada, periodId };
  // Each call adds a newer analysis to the same period; null stands for one that no user started.
  const analysisBy = (startedBy: string | null) =>
    books.run(books.mizan(period, 1, { status: 'analiz_edildi' }), 1, { startedBy });
  const { id: runId } = analysisBy('sahip');
  expect(await footnotes('analiz')).toEqual(['Not']);
  const start = { ...place, node: 'analiz', fingerprint: 'a', trigger: 'veri' } as const;
  const derivation = startDerivationRun(books.repo, start);
  // The derivation names the very run expected to be silent above. Its record alone makes the run
  // count as derived, though the run still bears a user's name.
  finishDerivationRun(books.repo, derivation, { status: 'basarili', reason: null, detail: { runId } });
  expect(await footnotes('analiz')).toHaveLength(2);
  // A user's own analysis takes its place.
  analysisBy('sahip');
  expect(await footnotes('analiz')).toEqual(['Not']);
  // No derivation record mentions this run; having no starter is enough to bring the footnote
  // back.
  analysisBy(null);
  saveWithHistory(
    declarations,
    { ...place, kind: 'kurumlar', periodLabel: '2025', source: 'turetilmis', status: 'turetilmis' },
    books.repo,
  );

  // The same data now gives a footnote that depends on the report's module: this one names the
  // analysis.
  expect(await footnotes('analiz')).toEqual([
    'Not',
    expect.stringMatching(/dayanır: analiz çalıştırması .+ türetildi\)\.$/),
  ]);
  // Here the sentence goes on after the analysis to the estimated declarations saved above.
  expect(await footnotes('uyum')).toEqual([
    'Not',
    expect.stringContaining('türetildi); beyanname tahminleri'),
  ]);
  // A report of this module gets no such footnote, although the period holds derived data.
  expect(await footnotes('nakit')).toEqual(['Not']);
});

// A lone end date is chosen, also when its label is in capitals with the Turkish "İ". Two ends, a
// lone start, or two dates that are neither leave the choice open, which gives null.
test.each([
  [[date('a', 'Başlangıç'), date('b', 'BİTİŞ')], '2025-12-31'],
  [[date('a', 'Bitiş'), date('b', 'Vade bitişi')], null],
  [[date('a', 'Başlangıç tarihi')], null],
  [[date('a', 'Gün'), date('b', 'Vade')], null],
])('the one date among %j', (specs, expected) => {
  // Both values are given in each case, so only the specs and their labels decide; a value without
  // a spec must not be picked up.
  expect(tekTarih({ a: '2025-01-01', b: '2025-12-31' }, specs)).toBe(expected);
});
