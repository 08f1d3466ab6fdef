/*
 * Checks what the stores for trial balances and analysis runs hand to the screens: which rows are
 * listed, which run or trial balance counts as the latest, and which periods need a new analysis.
 * Each test takes its own database and row builders from testBooks, builds companies, then
 * periods, trial balances and runs in that order, since each row hangs on the one before, and then
 * queries the stores directly. Several tests change or archive a row halfway, so the expectations
 * after that point rest on the changed data.
 */
import { eq } from 'drizzle-orm';
import { expect, test } from 'vitest';
import { calistirmaYokNedeni } from '#shared/analiz/no-run-reason.ts';
import { testBooks } from '../../../testing/test-books.ts';
import { saveWithHistory } from '../../history/save.ts';
import { companies, dataSources, fiscalPeriods, trialBalanceLines } from '../../schema/index.ts';
import { startDerivationRun } from '../beyanname/derivation-runs.ts';
import { insertSourceSync } from '../kaynak/source-syncs.ts';
import {
  latestRunsForCompanies,
  listAnalysisRuns,
  listBookRuns,
  newerDraftTrialBalance,
} from './analysis-runs.ts';
import { veriOzetiOf } from './data-summary.ts';
import { runForContext } from './run-context.ts';
import { listRunSummaries } from './run-summaries.ts';
import { listTrialBalanceLines, mizanIcerikIzi, sonMizanSatirlari } from './trial-balance-lines.ts';
import { guncelMizan, listTrialBalances, turetilmemisTaslakMizanDonemleri } from './trial-balances.ts';

const ids = (rows: readonly { id: string }[]) => rows.map(({ id }) => id);
/**
 * Laid over a trial balance, these fields make it the anchor of single-entry books, and a run made
 * from it counts as a book run.
 */
const ANCHOR = { sourceType: 'defter', detectedKind: 'DEFTER_OZETI', status: 'analiz_edildi' } as const;

test('book anchors and their runs stay out of the lists until they are asked for', () => {
  const { db, company, period, mizan, run } = testBooks();
  const { id: companyId } = company('ADA');
  const year = period(companyId, 2025);
  const uploaded = mizan(year, 1);
  const anchor = mizan(year, 2, ANCHOR);
  const analysis = run(uploaded);
  const bookRun = run(anchor);
  const scope = { companyIds: [companyId] };

  // An empty list of statuses filters nothing, whereas the empty list of companies two checks
  // below matches nothing.
  expect(ids(listTrialBalances(db, { ...scope, statuses: [] }))).toEqual([uploaded.id]);
  expect(ids(listTrialBalances(db, { includeBookAnchors: true }))).toEqual([anchor.id, uploaded.id]);
  expect(listTrialBalances(db, { companyIds: [] })).toEqual([]);
  const runIds = (rows: ReturnType<typeof listAnalysisRuns>) => ids(rows.map((row) => row.run));
  expect(runIds(listAnalysisRuns(db, scope))).toEqual([analysis.id]);
  // Both runs belong to one period, so the descending run number decides and the later book run
  // comes first.
  expect(runIds(listAnalysisRuns(db, { ...scope, includeBookRuns: true }))).toEqual([
    bookRun.id,
    analysis.id,
  ]);
  expect(runIds(listBookRuns(db, companyId, year.id))).toEqual([bookRun.id]);
  // The book run has the higher number but isn't chosen, because only runs without a book anchor
  // count as completed here.
  expect(latestRunsForCompanies(db, [companyId]).get(companyId)?.run).toEqual(analysis);
});

test('nine months go before the whole year that was read in June', () => {
  const { db, company, period, mizan, run } = testBooks();
  const { id: companyId } = company('ADA');
  // The year's books are held only up to 2025-06-30. Runs are read in ascending order of that day
  // and each overwrites its company's entry in the map, so 2025-09-30 comes last and wins. By the
  // period's own end the whole year would win.
  run(mizan(period(companyId, 2025), 0, { sourceInfoJson: '{"held":{"endDate":"2025-06-30"}}' }));
  const latest = run(mizan(period(companyId, 2025, 9)));
  expect(latestRunsForCompanies(db, [companyId]).get(companyId)?.run).toEqual(latest);
  expect(sonMizanSatirlari(db, [companyId], ['1'])).toMatchObject([{ periodEnd: '2025-09-30' }]);
});

test('a screen shows the run it names, else that of its period, else the latest, or says where there are runs', () => {
  const { db, company, period, mizan, run } = testBooks();
  const { id: companyId } = company('ADA');
  const [first, second, empty] = [2023, 2024, 2025].map((year) => period(companyId, year));
  // Destructuring a mapped array may yield undefined for the type checker; the throw narrows all
  // three.
  if (!first || !second || !empty) throw new Error();
  const old = run(mizan(first));
  const archived = run(mizan(first), 1, { archivedAt: '2026-01-15' });
  const latest = run(mizan(second));
  const failed = run(mizan(second), 1, { status: 'basarisiz' });
  const other = company('BOR').id;

  // Puts either outcome into one comparable list: how the run was chosen and its id, or else the
  // labels of the periods that do have runs.
  const chosen = (periodId?: string, runId?: string) => {
    const context = runForContext(db, companyId, periodId, runId);
    return context.status === 'tamam'
      ? [context.secim, context.run.id]
      : context.mevcutDonemler.map(({ label }) => label);
  };
  expect(chosen()).toEqual(['sirketin-sonu', latest.id]);
  expect(chosen(first.id)).toEqual(['donem', old.id]);
  // A named run goes before the period: 2024 is asked for, yet the run of 2023 is shown.
  expect(chosen(second.id, old.id)).toEqual(['calistirma', old.id]);
  // A named run that is archived or failed isn't replaced by another one, even though the period
  // asked for has a completed run. The answer is the list of periods to choose from.
  expect(chosen(second.id, archived.id)).toEqual(['2023', '2024']);
  expect(chosen(first.id, failed.id)).toEqual(['2023', '2024']);
  // A period without a run doesn't fall back to the company's latest; the reason names the periods
  // that have one.
  expect(runForContext(db, companyId, empty.id)).toMatchObject({
    neden: calistirmaYokNedeni(['2023', '2024']),
  });
  // The run exists but belongs to ADA, so BOR gets neither the run nor ADA's periods.
  expect(runForContext(db, other, null, latest.id)).toMatchObject({ status: 'eksik', mevcutDonemler: [] });
  expect(runForContext(db, other)).toMatchObject({ status: 'eksik', mevcutDonemler: [] });

  db.update(companies).set({ bookType: 'isletme' }).where(eq(companies.id, other)).run();
  expect(runForContext(db, other)).toMatchObject({
    neden: expect.stringMatching(/Defter Özeti ekranındadır\.$/),
  });
});

test('the analyses of an archived period are not listed', () => {
  const { db, repo, company, period, mizan, run } = testBooks();
  const { id: companyId } = company('ADA');
  const [kept, gone] = [period(companyId, 2024), period(companyId, 2025)];
  const { id } = run(mizan(kept));
  run(mizan(gone));
  // Only the period is archived, after its run was made. The run's own record stays live, so the
  // period's status alone has to hide it.
  saveWithHistory(fiscalPeriods, { id: gone.id, version: gone.version, status: 'arsiv' }, repo);
  expect(ids(listRunSummaries(db, companyId))).toEqual([id]);
});

test('a draft that came after the analysis makes it stale; one without an analysis waits', () => {
  const { db, repo, at, company, period, mizan, run } = testBooks();
  const [ada, closed] = [company('ADA').id, company('BOR', 'arsiv').id];
  const [stale, waiting, fresh, archived] = [2022, 2023, 2024, 2025].map((year) => period(ada, year));
  if (!stale || !waiting || !fresh || !archived) throw new Error();
  const older = mizan(stale, 0, { status: 'analiz_edildi' });
  const newer = mizan(stale, 2);
  // The run is made from the older trial balance although the newer draft is already there.
  // Staleness compares the creation times of the two trial balances, not that of the run.
  run(older, 3);
  mizan(waiting, 0);
  run(mizan(fresh, 1), 1);
  // The year's closed books tell nothing that could be analysed anew.
  mizan(fresh, 3, { rowCount: 2 });
  run(mizan(archived, 1), 2, { archivedAt: repo.now });
  mizan(period(closed, 2025), 3);
  for (const [companyId, finishedAt] of [
    [ada, '2026-01-15T12:00:00.000Z'],
    [closed, '2026-01-15T13:00:00.000Z'],
  ] as const) {
    const source = { companyId, name: 'Zirve', program: 'zirve', host: 'sunucu' } as const;
    const dataSourceId = saveWithHistory(dataSources, source, repo).id;
    insertSourceSync(repo, { dataSourceId, companyId, startedAt: repo.now, finishedAt, status: 'basarili' });
  }

  // Stale is 2022 alone. Waiting are 2023, which has no run, and 2025, whose only run is archived.
  // BOR is archived, so neither its draft nor its later transfer at 13:00 counts, even when it is
  // asked for by id.
  const summary = { sonAktarim: '2026-01-15T12:00:00.000Z', bayatDonem: 1, analizBekleyenDonem: 2 };
  expect(veriOzetiOf(db, null)).toEqual(summary);
  expect(veriOzetiOf(db, [ada, closed])).toEqual(summary);
  // Null stands for all companies, an empty list for none.
  expect(veriOzetiOf(db, [])).toEqual({ sonAktarim: null, bayatDonem: 0, analizBekleyenDonem: 0 });
  expect(newerDraftTrialBalance(db, ada, stale.id)).toEqual(newer);
  expect(newerDraftTrialBalance(db, ada, fresh.id)).toBeUndefined();
  expect(guncelMizan(db, ada, stale.id)).toEqual(newer);

  const derived = {
    companyId: ada,
    periodId: waiting.id,
    node: 'analiz',
    fingerprint: 'a',
    trigger: 'veri',
  } as const;
  mizan(waiting, 5);
  // The derivation starts after the period's last draft, which takes 2023 off the list of periods
  // still to be derived.
  startDerivationRun(at(6), derived);
  const neverDerived = [stale, fresh, archived].map(({ id }) => ({ companyId: ada, periodId: id }));
  expect(turetilmemisTaslakMizanDonemleri(db)).toEqual(expect.arrayContaining(neverDerived));
  // Together with the check above, which ignores order, the length proves that nothing else is
  // listed, BOR's period included.
  expect(turetilmemisTaslakMizanDonemleri(db)).toHaveLength(3);
});

test("a company's latest trial balance is that of its latest period, with the lines under the accounts", () => {
  const { db, repo, at, company, period, mizan, lines } = testBooks();
  const [ada, empty] = [company('ADA').id, company('BOR').id];
  const [june, year] = [period(ada, 2025, 6), period(ada, 2025)];
  mizan(year, 1, { status: 'reddedildi' });
  const draft = mizan(year, 2);
  // Added last, but to a period that ends in June: the end of the period decides, not the time at
  // which the trial balance came.
  mizan(june, 3, { status: 'analiz_edildi' });
  mizan(period(empty, 2025), 1, ANCHOR);
  lines(draft.id, [
    ['100', 5],
    ['102.01', 7],
    ['1020', 8],
    ['320', 9],
  ]);

  // Codes match as plain prefixes, so 102 finds both 102.01 and 1020, while 100 stays out. BOR has
  // nothing but a book anchor and is absent from the result.
  const [found, ...others] = sonMizanSatirlari(db, [ada, empty], ['102', '32']);
  expect(others).toEqual([]);
  expect(found).toMatchObject({ companyId: ada, periodLabel: '2025', trialBalanceId: draft.id });
  expect(found?.lines.map(({ accountCode }) => accountCode)).toEqual(['102.01', '1020', '320']);
  // When no line matches, the company still gets its entry, with an empty list of lines.
  expect(sonMizanSatirlari(db, [ada], ['9'])).toMatchObject([{ trialBalanceId: draft.id, lines: [] }]);
  const { id, version } = period(ada, 2026);
  // Gives 2026 a trial balance that would be the latest, until archiving its period hands the
  // place back to 2025.
  mizan({ ...year, id });
  saveWithHistory(fiscalPeriods, { id, version, status: 'arsiv' }, repo);
  expect(sonMizanSatirlari(db, [ada], ['9'])).toMatchObject([{ trialBalanceId: draft.id }]);

  const before = mizanIcerikIzi(db, draft.id);
  const [cash] = listTrialBalanceLines(db, draft.id);
  if (!cash) throw new Error();
  saveWithHistory(trialBalanceLines, { id: cash.id, version: 1, status: 'iptal' }, at(9));
  // The trace is the number of lines and a time. Cancelling one of four lines lowers the count to
  // 3, while the time stays that of the remaining lines, so here the count alone shows the change.
  expect([before, mizanIcerikIzi(db, draft.id)]).toEqual([`4:${repo.now}`, `3:${repo.now}`]);
  expect(mizanIcerikIzi(db, 'yok')).toBe('0:-');
});
