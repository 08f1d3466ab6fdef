import { expect, test } from 'vitest';
import { scannedTables } from '../../testing/query-plans.ts';
import { testBooks } from '../../testing/test-books.ts';
import * as runs from './analyses/analysis-runs.ts';
import { veriOzetiOf } from './analyses/data-summary.ts';
import { runForContext } from './analyses/run-context.ts';
import * as results from './analyses/run-results.ts';
import { listRunSummaries } from './analyses/run-summaries.ts';
import * as mizanLines from './analyses/trial-balance-lines.ts';
import { listTrialBalanceSummaries } from './analyses/trial-balance-summaries.ts';
import * as mizan from './analyses/trial-balances.ts';
import * as books from './books.ts';
import * as comparisons from './comparison-results.ts';
import * as ledgers from './ledgers/current-ledger.ts';
import * as derived from './ledgers/derived-ledgers.ts';
import * as imports from './ledgers/journal-imports.ts';
import * as lines from './ledgers/journal-lines.ts';
import * as journal from './ledgers/journal-totals.ts';
import * as batches from './ledgers/ledger-batches.ts';
import * as entries from './ledgers/ledger-entries.ts';
import * as totals from './ledgers/ledger-totals.ts';
import { countCompanyRecords, countPeriodReferences } from './linkage.ts';
import { tarihinDonemKimligi, yilinDonemKimligi } from './periods.ts';

test('every query finds its rows through an index', () => {
  const { db, company, period, ...given } = testBooks();
  const { id: companyId } = company('ADA');
  const year = period(companyId, 2025);
  const { id: journalId } = given.journalImport(year);
  const stored = given.mizan(year);
  given.run(stored);
  const companyIds = [companyId];
  const periodId = year.id;
  const range = { baslangic: '2025-01-01', bitis: '2025-12-31' };
  const queries = [
    () => mizan.listTrialBalances(db, { companyIds, statuses: ['taslak'] }),
    () => mizan.listTrialBalances(db, { companyIds, periodId }),
    () => mizan.listTrialBalancesByFile(db, 'a'),
    () => mizan.trialBalancesOfDeclaration(db, 'a'),
    () => mizan.guncelMizan(db, companyId, periodId),
    () => mizan.turetilmemisTaslakMizanDonemleri(db),
    () => mizanLines.listTrialBalanceLines(db, 'a'),
    () => mizanLines.maxTrialBalanceRowNo(db, 'a'),
    () => mizanLines.mizanIcerikIzi(db, 'a'),
    () => mizanLines.sonMizanSatirlari(db, companyIds, ['102', '103']),
    () => mizanLines.activeLineTotals(db, 'a'),
    () => mizanLines.findBalancingLine(db, 'a'),
    () => mizanLines.incomeNetMinor(db, 'a'),
    () => listTrialBalanceSummaries(db, companyId),
    () => listRunSummaries(db, companyId),
    () => runs.nextRunNo(db, companyId, periodId),
    () => runs.listAnalysisRuns(db, { companyIds, periodId }),
    () => runs.listBookRuns(db, companyId),
    () => runs.latestRunsForCompanies(db, companyIds),
    () => runs.countCompletedAnalysisRuns(db, { companyIds, periodId: null }),
    () => runs.newerDraftTrialBalance(db, companyId, periodId),
    () => runForContext(db, companyId, periodId),
    () => veriOzetiOf(db, null),
    () => results.listChecks(db, { trialBalanceId: 'a', runId: null }),
    () => results.listChecks(db, { runId: 'a' }),
    () => results.listStatements(db, 'a'),
    () => results.listStatementLines(db, ['a']),
    () => results.listStatementLineSources(db, ['a']),
    () => results.listRatioResults(db, 'a'),
    () => results.getFinancialScore(db, 'a'),
    () => results.listFindings(db, 'a'),
    () => books.listBookEntries(db, { companyId }),
    () => books.findBookEntriesByDocument(db, companyId, periodId, ['a']),
    () => books.countPeriodRecords(db, companyId),
    () => mizan.listBookAnchors(db, companyId),
    () => comparisons.listComparisonResults(db, companyId, periodId),
    () => batches.listLedgerBatches(db, { companyIds, kind: 'muavin' }),
    () => batches.listYevmiyeMuavinPartileri(db, 'a'),
    () => ledgers.guncelMuavin(db, companyId, periodId),
    () => ledgers.guncelMuavinlerAraliktaki(db, companyId, '2025-01-01', '2025-12-31'),
    () => entries.listLedgerEntries(db, 'a', { accountPrefix: '120' }),
    () => entries.muavinHareketleri(db, 'a', ['12', '32']),
    () => totals.muavinAylikToplamlari(db, 'a', ['120', '320']),
    () => totals.muavinHesapToplami(db, 'a', '102', range),
    () => totals.muavinAnaHesapToplamlari(db, 'a', ['120', '320']),
    () => totals.muavinHesapKodlari(db, 'a', '120'),
    () => imports.listActiveJournalImportsOfCompany(db, companyId),
    () => imports.findActiveJournalImportBySha(db, 'a', periodId, 'a'),
    () => lines.listJournalLines(db, journalId, {}, 0, 100),
    () => lines.listJournalLines(db, journalId, { accountPrefix: '120.01' }, 0, 100),
    () => journal.journalTrialTotals(db, journalId),
    () => journal.journalMainTotals(db, journalId),
    () => journal.journalDailyTotals(db, journalId, '100'),
    () => journal.journalTopMovements(db, journalId, '100', 5),
    () => journal.journalCounterpartDebits(db, journalId, '100', ['131']),
    () => derived.yevmiyeMuavinAnaToplamlari(db, 'a', journalId),
    () => derived.muavinsizYevmiyeKayitlari(db),
    () => countCompanyRecords(db, companyIds),
    () => countPeriodReferences(db, [periodId]),
    () => tarihinDonemKimligi(db, companyId, '2025-01-01'),
    () => yilinDonemKimligi(db, companyId, 2025),
  ];
  const slow = queries
    .map((query) => [String(query), scannedTables(db, query)])
    .filter(([, tables]) => tables?.length);
  expect(slow).toEqual([]);
});
