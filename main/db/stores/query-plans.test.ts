/*
 * Checks how the database finds the rows for the stores' queries, not what the queries return.
 * Each test lists closures that call store functions and gives them to slowOnes, which passes them
 * one by one to scannedTables and keeps those with at least one table reported. The expected
 * result is an empty list, so a failure names the slow calls by their source text, next to the
 * tables they read in full. The first test fills its database with a company, a period and some
 * records; the other two ask a database from testDatabase without adding such records first.
 */
import { expect, test } from 'vitest';
import { atOnce } from '#shared/data/steps.ts';
import { scannedTables } from '../../testing/query-plans.ts';
import { testBooks } from '../../testing/test-books.ts';
import { testDatabase } from '../../testing/test-core.ts';
import type { Db } from '../connection.ts';
import { systemContext } from '../history/save.ts';
import * as runs from './analiz/analysis-runs.ts';
import * as books from './analiz/books.ts';
import { veriOzetiOf } from './analiz/data-summary.ts';
import { runForContext } from './analiz/run-context.ts';
import * as results from './analiz/run-results.ts';
import { listRunSummaries } from './analiz/run-summaries.ts';
import * as mizanLines from './analiz/trial-balance-lines.ts';
import { listTrialBalanceSummaries } from './analiz/trial-balance-summaries.ts';
import * as mizanSums from './analiz/trial-balance-sums.ts';
import * as mizan from './analiz/trial-balances.ts';
import { listBankCosts } from './banka/bank-costs.ts';
import { countProcessNotes } from './banka/bank-processes.ts';
import * as covenants from './banka/covenant-measurements.ts';
import { listInstallments, plansRepaidOn } from './banka/installments.ts';
import * as products from './banka/products.ts';
import * as ledgers from './belge/current-ledger.ts';
import * as derived from './belge/derived-ledgers.ts';
import * as imports from './belge/journal-imports.ts';
import * as lines from './belge/journal-lines.ts';
import * as journal from './belge/journal-totals.ts';
import * as batches from './belge/ledger-batches.ts';
import * as entries from './belge/ledger-entries.ts';
import * as totals from './belge/ledger-totals.ts';
import { listDeclarationLines } from './beyanname/declaration-lines.ts';
import * as declarations from './beyanname/declarations.ts';
import * as einvoices from './beyanname/einvoices.ts';
import * as estimates from './beyanname/estimates.ts';
import { findReconciliationFileBySha, listReconciliationFiles } from './beyanname/reconciliation-files.ts';
import { listReconciliationMatches } from './beyanname/reconciliation-matches.ts';
import { listPayrollCalculations } from './bordro/payroll-calculations.ts';
import * as findings from './bulgu/findings.ts';
import { upsertFindings } from './bulgu/write-findings.ts';
import { listAuditRiskActions } from './denetim/audit-risk-actions.ts';
import { findActiveAuditRiskAnswer } from './denetim/audit-risk-answers.ts';
import { listKpiAlerts } from './denetim/kpi-alerts.ts';
import { listGroupEliminations } from './kapanis/group-eliminations.ts';
import { listIncomePlans } from './kapanis/income-plans.ts';
import * as intercompany from './kapanis/intercompany-entries.ts';
import * as sheets from './kapanis/management-sheets.ts';
import * as snapshots from './karar/calc-snapshots.ts';
import { listCalculations } from './karar/calculations.ts';
import { listDecisionTrials } from './karar/decision-trials.ts';
import { listForecastScenarios } from './karar/forecast-scenarios.ts';
import * as comparisons from './karsilastirma/comparison-results.ts';
import { countCompanyRecords, countPeriodReferences } from './linkage.ts';
import * as legislationAnalyses from './mevzuat/analyses.ts';
import * as changeCards from './mevzuat/cards.ts';
import * as articles from './mevzuat/depo/articles.ts';
import * as legislation from './mevzuat/depo/documents.ts';
import { getMevzuatGazeteSayisi } from './mevzuat/depo/gazette-issues.ts';
import * as rulings from './mevzuat/depo/rulings.ts';
import * as legislationSearch from './mevzuat/depo/search.ts';
import * as versions from './mevzuat/depo/versions.ts';
import * as impacts from './mevzuat/impacts.ts';
import { findMevzuatEsleme } from './mevzuat/mappings.ts';
import { getMevzuatSatirNotu } from './mevzuat/row-notes.ts';
import { findMevzuatIzlemeSecimi } from './mevzuat/watch-selections.ts';
import { listCustomerEntries } from './musteri/customer-entries.ts';
import { listCustomerFinancials } from './musteri/customer-financials.ts';
import { listLedgerLinks } from './musteri/customer-ledger-links.ts';
import { listCustomerLimits } from './musteri/customer-limits.ts';
import * as customers from './musteri/customers.ts';
import * as letters from './musteri/reconciliation-letters.ts';
import * as balances from './nakit/account-balances.ts';
import * as statementLines from './nakit/bank-statement-lines.ts';
import * as statements from './nakit/bank-statements.ts';
import * as cashflow from './nakit/cashflow-items.ts';
import * as cheques from './nakit/cheques.ts';
import * as approvals from './nakit/payment-approvals.ts';
import { listPayments } from './nakit/payments.ts';
import { listSectorThresholds } from './oran/sector-thresholds.ts';
import * as parameters from './parametre/legal-parameters.ts';
import { tarihinDonemKimligi, yilinDonemKimligi } from './sirket/periods.ts';
import * as tasks from './takvim/tasks.ts';
import { listTaxCalendar } from './takvim/tax-calendar.ts';
import * as argeExpenses from './tesvik/arge/expenses.ts';
import * as arge from './tesvik/arge/records.ts';
import * as destekAllocations from './tesvik/destek/allocations.ts';
import * as destekEntries from './tesvik/destek/entries.ts';
import { findOpenDestekImpact, listDestekImpacts } from './tesvik/destek/supports.ts';
import { findDdDocument, listDdDocuments } from './tesvik/doviz/documents.ts';
import { listDdFiles } from './tesvik/doviz/files.ts';
import * as ddLimits from './tesvik/doviz/limit-entries.ts';
import { listDdPayments } from './tesvik/doviz/payments.ts';
import { listDdPositionItems } from './tesvik/doviz/position-items.ts';
import * as ddSales from './tesvik/doviz/transactions.ts';
import * as argeStaff from './tesvik/personel/records.ts';
import * as tgbLines from './tesvik/teknokent/lines.ts';
import * as tgb from './tesvik/teknokent/records.ts';
import * as tgbReports from './tesvik/teknokent/reports.ts';
import * as incentiveUses from './tesvik/uses.ts';
import * as taxCalculations from './vergi/tax-calculations.ts';

/** The queries that read a growing table from end to end, with the tables. */
const slowOnes = (db: Db, queries: readonly (() => unknown)[]) =>
  queries.map((query) => [String(query), scannedTables(db, query)]).filter(([, tables]) => tables?.length);

// Covers trial balances, analysis runs, ledgers, journals, bank statements and customers. The
// answers of the calls are dropped, so many of them can ask for the id 'a' whether or not it
// exists. The records stored first still matter: a store function that queries again only after a
// first hit shows its later queries only when there is something to hit.
test('every query of the books finds its rows through an index', () => {
  // The other helpers stay together in given. Taking mizan out by its own name would hide the
  // module imported as mizan, which the list below calls many times.
  const { db, company, period, ...given } = testBooks();
  // The order of the setup is fixed from here on: the period needs the company's id, the journal
  // import and the trial balance need the period, and the run needs the stored trial balance.
  const { id: companyId } = company('ADA');
  const year = period(companyId, 2025);
  // Only the id of the import is kept. The queries for journal lines and journal totals ask for
  // it, so they work on an import that exists, and yevmiyeMuavinAnaToplamlari takes it as its last
  // argument.
  const { id: journalId } = given.journalImport(year);
  const stored = given.mizan(year);
  // The run is made only to be in the database. Its result isn't kept, because the queries below
  // ask for runs by company and period or for the id 'a'.
  given.run(stored);
  // The same company in the two shapes that the stores take: some functions want a list of ids,
  // others the single id.
  const companyIds = [companyId];
  const periodId = year.id;
  // The whole of 2025, the year of the period above. Several stores take the days under these two
  // names, while entriesOfDaysInSteps wants startDate and endDate, so the same days are renamed
  // there.
  const range = { baslangic: '2025-01-01', bitis: '2025-12-31' };
  // Each entry is a closure, so nothing is queried while the list is built, and String(query) can
  // turn it into a readable label. Functions that work in steps are wrapped in atOnce, so that
  // their steps are carried out within the closure. Some functions appear more than once because
  // other filters make other conditions, and the database may then choose another way to the rows:
  // listTrialBalances is asked by status and by period, listJournalLines with and without an
  // account prefix. Calls that take nothing but the database, such as listUnmatchedCounts, must
  // pass the same check.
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
    () => mizanSums.activeLineTotals(db, 'a'),
    () => mizanLines.findBalancingLine(db, 'a'),
    () => mizanSums.incomeNetMinor(db, 'a'),
    () => mizanLines.hasAccountLine(db, 'a', ['590', '591']),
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
    () => atOnce(books.entriesOfPeriodInSteps(db, companyId, periodId)),
    () =>
      atOnce(
        books.entriesOfDaysInSteps(db, [{ id: periodId, companyId }], {
          startDate: range.baslangic,
          endDate: range.bitis,
        }),
      ),
    () => books.listLateIncome(db, [{ id: periodId, companyId }], '2025-01-01'),
    () => books.countPeriodRecords(db, companyId),
    () => books.listBookedNames(db, companyId, '2024-01-01'),
    () => mizan.listBookAnchors(db, companyId),
    () => comparisons.listComparisonResults(db, companyId, periodId),
    () => batches.listLedgerBatches(db, { companyIds, kind: 'muavin' }),
    () => batches.listYevmiyeMuavinPartileri(db, 'a'),
    () => atOnce(ledgers.guncelMuavin(db, companyId, periodId, ['120'])),
    () => entries.listLedgerEntries(db, 'a', { accountPrefix: '120' }),
    () => entries.muavinHareketleri(db, 'a', ['12', '32']),
    () => atOnce(totals.muavinAylikToplamlariInSteps(db, 'a', ['120', '320'])),
    () => atOnce(totals.muavinHesapToplamiInSteps(db, 'a', '102', range)),
    () => atOnce(totals.muavinAnaHesapToplamlariInSteps(db, 'a', ['120', '320'])),
    () => atOnce(totals.muavinHesapKodlariInSteps(db, 'a', '120')),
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
    () => statements.listBankStatements(db, { companyIds, statuses: ['aktif'] }),
    () => statements.findOverlappingStatements(db, { bankAccountId: 'a', periodStart: 'a', periodEnd: 'a' }),
    () => statements.findActiveStatementBySha(db, 'a'),
    () => statements.listUnmatchedCounts(db),
    () => statements.ekstreHesapOzetleri(db, companyId, range),
    () => statementLines.listBankStatementLines(db, 'a'),
    () => statementLines.countStatementLines(db, ['a']),
    () => statementLines.listMatchedTargets(db),
    () => statementLines.ekstreSatirToplami(db, 'a', range),
    () => customers.listCustomers(db, { companyIds }),
    () => customers.findCustomerByTaxNo(db, companyId, '1'),
    () => listCustomerEntries(db, 'a'),
    () => listCustomerLimits(db, 'a'),
    () => listCustomerFinancials(db, 'a'),
    () => listLedgerLinks(db, { companyId }),
    () => listLedgerLinks(db, { customerId: 'a' }),
    () => letters.listReconciliationLetters(db, { companyId }),
    () => letters.nextLetterSequence(db, companyId, 2026),
    () => countCompanyRecords(db, companyIds),
    () => countPeriodReferences(db, [periodId]),
    () => tarihinDonemKimligi(db, companyId, '2025-01-01'),
    () => yilinDonemKimligi(db, companyId, 2025),
  ];
  // Comparing with an empty list, not with a length of 0, makes a failure print the pairs
  // themselves. A call that reads one table in full shows up as its source text followed by a list
  // with that table's name; calls without such a table have been filtered out by then.
  expect(slowOnes(db, queries)).toEqual([]);
});

// Covers declarations, findings, parameters, incentives, bank products, payments, tasks and the
// other records outside the books. The test asks for a company 'a' that it doesn't create, which
// is enough for functions whose first query is the one to check. A function that goes on only
// after a hit is better placed in the test above, where records exist.
test('every query of the other records finds its rows through an index', () => {
  const { db } = testDatabase();
  // One short id serves for companies, projects, files and documents alike. Which index is used
  // depends on the columns in the conditions and the sort order, so the ids don't have to belong
  // to real rows or differ from each other.
  const companyId = 'a';
  // The list must hold at least one id. A store may answer an empty list without any query, as
  // listArchivedPeriods does, and then there would be nothing to check.
  const companyIds = [companyId];
  // Findings and tasks call their list of companies companyScope, where the other stores say
  // companyIds. This object is used alone, with statuses added and with each sort order, so the
  // limit to companies is tried in all these combinations.
  const scope = { companyScope: companyIds };
  // Company, kind and month, spread as the arguments after db in two calls. as const makes this a
  // tuple of known length; TypeScript refuses to spread an ordinary array into fixed parameters.
  // It also keeps 'kdv1' a literal instead of any string.
  const kdv = ['a', 'kdv1', '2025-03'] as const;
  // With both bank ids null, findActiveBalance is asked for a balance that belongs to no bank or
  // bank account. SQL matches null with IS and not with =, so this is a different lookup from one
  // by id, and a condition written for ids alone wouldn't stand for it.
  const balance = { companyId, currency: 'TRY', balanceDate: '', bankAccountId: null, bankId: null };
  // as const keeps 'alinan' from widening to string, which a parameter with a fixed set of values
  // would refuse.
  const cheque = { companyId, direction: 'alinan', bankName: '', chequeNo: '' } as const;
  // Shared by the search by prefix and by upsertFindings, each of which adds its own fields.
  // upsertFindings takes a context, not a bare database, so its call wraps db in systemContext. It
  // is listed although it is there to write, because a write also has to look for the rows it
  // concerns.
  const findingScope = { companyId, periodId: null, sourceType: 'kpi', scopeKey: '' };
  // The three sort orders of listBulgular come from a map whose callback returns a closure. With
  // one arrow fewer the queries would run while the list is built, and their results would stand
  // in it instead of functions. The three closures share one source text, so a failure shows the
  // word by and not which order it was. einvoicePages is spread into an array to go through all
  // its pages; an iterable that is only created may not have queried anything yet. listExpenses
  // calls and the like are repeated with other filters to cover each way of asking.
  const queries = [
    () => declarations.listDeclarations(db, { companyId, year: 2025 }),
    () => declarations.listDeclarations(db, { companyIds }),
    () => declarations.currentDeclaration(db, ...kdv),
    () => declarations.kurumlarDeclarationOf(db, companyId, 'a', 2025),
    () => estimates.liveDerivedDeclaration(db, ...kdv),
    () => listDeclarationLines(db, 'a'),
    () => findings.listBulgular(db, scope, { limit: 50, offset: 0 }),
    () => findings.listBulgular(db, { statuses: ['acik'] }, { limit: 50, offset: 0 }),
    ...(['bulgu', 'sirket', 'kaynak'] as const).map(
      (by) => () =>
        findings.listBulgular(db, scope, { limit: 50, offset: 0, order: { by, descending: true } }),
    ),
    () => findings.countFindings(db, { ...scope, statuses: ['acik'] }),
    () => findings.severeOpenFindings(db),
    () => findings.listOpenFindingsByScopePrefix(db, { ...findingScope, scopePrefix: 'a' }),
    () => upsertFindings(systemContext(db, ''), { ...findingScope, items: [], resolveMissing: true }),
    () => parameters.findLegalParameter(db, 'a', '2025-01-01'),
    () => parameters.listLegalParameterVersions(db, { codes: ['a'] }),
    () => parameters.listLegalParameterHistory(db, ['a']),
    () => listTaxCalendar(db, { from: '2025-01-01', to: '2025-12-31' }),
    () => [...einvoices.einvoicePages(db, { companyId, from: '2025-01-01' })],
    () => einvoices.findActiveEinvoicesByEttn(db, companyId, ['a']),
    () => listReconciliationFiles(db, { companyId }),
    () => findReconciliationFileBySha(db, companyId, 'a'),
    () => listReconciliationMatches(db, { companyId }),
    () => taxCalculations.listTaxCalculations(db, { companyIds }),
    () => taxCalculations.latestMonthlyVat(db, companyId, '2025-03'),
    () => listPayrollCalculations(db, { companyIds }),
    () => listCalculations(db, { companyIds }),
    () => snapshots.listCurrentCalculations(db, companyId),
    () => snapshots.listCalcSnapshotsOf(db, 'a', 'a'),
    () => snapshots.listCalcSnapshotHeads(db, 'a', ['a'], 'a'),
    () => argeExpenses.listArgeExpenses(db, { companyId, from: '2025-01-01', to: '2025-01-31' }),
    () => argeExpenses.listArgeExpenses(db, { companyId, ids: ['a'] }),
    () => argeExpenses.listGrantLines(db, companyId),
    () => argeExpenses.listUnsharedGrants(db, { companyId, from: '2025-01-01', to: '2025-12-31' }),
    () => argeExpenses.listEarlierAssets(db, companyId, '2025-01-01'),
    () => argeExpenses.listGrantLines(db, companyId, ['a']),
    () => arge.countProjectExpenses(db, { companyIds }),
    () => arge.listExpenseClasses(db, ['a']),
    () => arge.listArchivedGrantEffects(db, ['a']),
    () => tgb.listTgbRegistrations(db, { companyIds, statuses: ['aktif'] }),
    () => tgb.listTgbProjects(db, { companyIds }),
    () => tgb.listTgbEvents(db, ['a']),
    () => tgb.listTgbActivities(db, { companyIds, projectIds: ['a'] }),
    () => tgb.listTgbPoolLines(db, ['a']),
    () => tgb.findActiveAttribution(db, 'a'),
    () => tgbLines.listTgbRevenues(db, { companyIds, from: '2025-01-01', to: '2025-01-31' }),
    () => tgbLines.listTgbExpenses(db, { companyIds, from: '2025-01-01', limit: 100, undecided: true }),
    () => tgbLines.hasEarlierAssets(db, companyId, '2025-01-01'),
    () => tgbLines.countTgbExpenses(db, { companyIds, from: '2025-01-01', projectId: 'a' }),
    () => tgbLines.listTgbTimes(db, { companyIds, projectIds: ['a'], from: '2025-01-01' }),
    () => tgbReports.listTgbReports(db, { companyIds }),
    () => tgbReports.countTgbReportEvents(db, 'a'),
    () => arge.listArgeIndStaff(db, { companyIds }),
    () => arge.listArgeIndEvents(db, { companyIds }),
    () => destekEntries.listDestekTimeEntries(db, { projectId: 'a', from: '2025-03-01', limit: 100 }),
    () => destekEntries.listDestekExpenses(db, { companyId, assets: true, limit: 100 }),
    () => destekEntries.listDestekRevenues(db, { companyIds, ids: ['a'] }),
    () => destekEntries.projectSums(db, ['a']),
    () => destekEntries.listSharedExpenses(db, ['a']),
    () =>
      destekEntries.sumStaffCosts(db, {
        companyId,
        projectIds: ['a'],
        from: '2025-01-01',
        to: '2025-01-31',
      }),
    () => argeStaff.findArgeDayOfEntry(db, { id: 'a', companyId, workDate: '2025-01-02' }),
    () => destekAllocations.listDestekAllocations(db, { companyIds, limit: 100 }),
    () => destekAllocations.listDoubtfulSourceIds(db, companyIds),
    () => incentiveUses.listRepeatedInvoices(db, 'harcama', companyIds, { days: ['2025-01-02'] }),
    () => incentiveUses.listRepeatedInvoices(db, 'makine', companyIds, { days: ['2025-01-02'] }),
    () => argeExpenses.listGrantsWithoutProject(db, { companyId }),
    () => arge.listResearchProjects(db, companyId),
    () => incentiveUses.sumTimeShares(db, companyIds),
    () => incentiveUses.listStaffExpenses(db, ['a']),
    () => incentiveUses.listTimesOfDay(db, companyId, '2025-01-02'),
    () => incentiveUses.listStaffDays(db, companyId, '2025-01-02'),
    () => incentiveUses.listDeductedProjects(db, companyId, { from: '2025-01-01', to: '2025-12-31' }),
    () => incentiveUses.listClaimedSourceIds(db, companyIds),
    () => incentiveUses.listExpenseClaims(db, ['a']),
    () => incentiveUses.listExpenseAllocations(db, ['a']),
    () => destekAllocations.allocatedBySource(db, ['a']),
    () => destekAllocations.allocatedBySupport(db, ['a']),
    () => destekAllocations.isAllocated(db, companyId, ['gider'], 'a'),
    () => listDestekImpacts(db, { companyIds }),
    () => findOpenDestekImpact(db, 'a', 'a'),
    () => listDdFiles(db, companyId),
    () => listDdPositionItems(db, 'a'),
    () => ddSales.listDdTransactions(db, 'a'),
    () => ddSales.listDdTransactionsOfCompany(db, companyId),
    () => ddSales.findDdTransactionByKey(db, companyId, 'a'),
    () => listDdDocuments(db, ['a']),
    () => findDdDocument(db, 'a', 'a'),
    () => listDdPayments(db, ['a']),
    () => ddLimits.listDdLimitEntries(db, 'a'),
    () => ddLimits.listDdLimitEntriesOfCompany(db, companyId),
    () => listAuditRiskActions(db, { companyIds: [companyId] }),
    () => findActiveAuditRiskAnswer(db, companyId, '2025', 'sgk'),
    () => listKpiAlerts(db, { companyIds }),
    () => tasks.listTasks(db, { companyScope: companyIds }),
    () => tasks.listTasks(db, { statuses: ['acik'], dueUntil: '2025-12-31' }),
    () => tasks.listTasksBySource(db, { companyId, sourceScreen: 'risk-masasi', sourceKeys: ['a'] }),
    () => sheets.listManagementSheets(db, { companyIds }),
    () => sheets.listManagementItems(db, ['a']),
    () => listIncomePlans(db, { companyIds, year: 2025 }),
    () => listSectorThresholds(db, '46'),
    () => listDecisionTrials(db, { companyIds }),
    () => listForecastScenarios(db, { companyIds }),
    () => products.listProducts(db, { companyIds }),
    () => products.findImportedKeys(db, companyId, ['a']),
    () => listInstallments(db, { companyIds }),
    () => listInstallments(db, { productIds: ['a'] }),
    () => plansRepaidOn(db, ['a']),
    () => countProcessNotes(db, ['a']),
    () => listBankCosts(db, { companyIds, year: 2025 }),
    () => covenants.findCovenantMeasurement(db, 'a', 'a', 1),
    () => covenants.listCovenantMeasurements(db, { runIds: ['a'] }),
    () => covenants.listCovenantMeasurements(db, { covenantIds: ['a'] }),
    () => intercompany.listIntercompanyEntries(db, { companyIds }),
    () => intercompany.listGroupDebts(db, companyId, '2025-12-31'),
    () => listGroupEliminations(db, { periodLabel: '2025' }),
    () => listPayments(db, { companyIds }),
    () => listPayments(db, { productIds: ['a'] }),
    () => listPayments(db, { installmentId: 'a' }),
    () => approvals.listPaymentApprovals(db, { companyIds }),
    () => approvals.listOpenApprovalsFor(db, { installmentId: 'a', productId: 'a' }),
    () => approvals.listOpenApprovalsFor(db, { installmentId: null, productId: 'a' }),
    () => cashflow.listCashflowItems(db, { companyIds, from: '2025-01-01' }),
    () => cashflow.listPlannedTaxItems(db, { calendarIds: ['a'] }),
    () => cheques.listCheques(db, { companyIds }),
    () => cheques.findActiveCheque(db, cheque),
    () => balances.listCashBalances(db, { companyIds }),
    () => balances.findActiveBalance(db, balance),
  ];
  // No time is measured, so the result doesn't depend on the speed of the machine. When a call
  // turns up here, either its conditions and sort order have to fit an index that exists, or the
  // schema needs another one.
  expect(slowOnes(db, queries)).toEqual([]);
});

// Covers the legislation: documents, versions, articles, rulings, gazette issues, analyses, change
// cards, impacts and the searches by word. Lookups by number or key stand beside calls without any
// filter, such as countMevzuatOzelgeleri and listOzelgeKanunlari, and all are held to the same
// rule. As in the test before, no records are added first.
test('every query of the legislation finds its rows through an index', () => {
  const { db } = testDatabase();
  // findMevzuatEsleme takes the whole key in one object: three fields for the document and its
  // article, two for the target. as const keeps words such as 'kanun' and 'ekran' literal, so they
  // fit parameters that allow only certain values.
  const mapping = {
    belgeTur: 'kanun',
    belgeNo: '193',
    maddeAnahtari: '',
    hedefTur: 'ekran',
    hedefKod: '/',
  } as const;
  // Given to both araMevzuatAyrintili and araMevzuatBelgeKimlikleri, so the two searches are
  // checked under the same conditions. All three filters are set at once, together with the search
  // word, which tests the fullest form of the filter used here. as const also makes the two lists
  // readonly, so the stores must accept lists that they may not change.
  const filter = { turler: ['kanun'], yururluk: 'mulga', belgeIdler: ['a'] } as const;
  // The word 'vergi' is searched both without a filter, by araMevzuat, and with one. The number
  // '193' is looked up in two ways as well: listMevzuatBelgeleriNoIle takes one kind and then the
  // number, listMevzuatBelgeleriByNumara the number and then a list of kinds. removeFromSearch
  // belongs here too, since rows have to be found before they can be removed.
  const queries = [
    () => legislation.listMevzuatBelgeleri(db, { tur: 'kanun' }),
    () => legislation.listMevzuatBelgeleriNoIle(db, 'kanun', '193'),
    () => legislation.listMevzuatBelgeleriByNumara(db, '193', ['kanun']),
    () => legislation.findMevzuatBelgeKaynakla(db, 'a'),
    () => versions.listMevzuatSurumleri(db, 'a'),
    () => articles.listMevzuatMaddeOzetleri(db, 'a'),
    () => articles.getMevzuatMaddeByAnahtar(db, 'a', 'madde:1'),
    () => legislationSearch.araMevzuat(db, 'vergi'),
    () => legislationSearch.araMevzuatAyrintili(db, 'vergi', filter),
    () => legislationSearch.araMevzuatBelgeKimlikleri(db, 'vergi', filter),
    () => legislationSearch.removeFromSearch(db, 'a'),
    () => rulings.listMevzuatOzelgeleri(db, { baslangic: '2025-01-01', fts: 'vergi', kanunNo: '193' }),
    () => rulings.countMevzuatOzelgeleri(db),
    () => rulings.listOzelgeKanunlari(db),
    () => rulings.getMevzuatOzelgeMetinleri(db, ['a']),
    () => getMevzuatGazeteSayisi(db, '2025-01-01', 1),
    () => legislationAnalyses.listAcikMevzuatAnalizleri(db),
    () => legislationAnalyses.listMevzuatAnalizParcalari(db, 'a'),
    () => legislationAnalyses.listMevzuatCozumlenenAdresler(db, ['a']),
    () => changeCards.listMevzuatKartlari(db, 'a'),
    () => changeCards.mevzuatKartSayilari(db, 'a'),
    () => changeCards.listMevzuatKartlariByHedef(db, 'kanun', '193', 'madde:1'),
    () => findMevzuatEsleme(db, mapping),
    () => impacts.findMevzuatEtkiAnahtarla(db, 'a'),
    () => impacts.listMevzuatEtkileri(db, ['yeni'], 50),
    () => findMevzuatIzlemeSecimi(db, 'kanun', '193', ''),
    () => getMevzuatSatirNotu(db, 'ozelge', 'a', 'a'),
  ];
  // slowOnes knows only the calls it is given. A new store function, or a new filter on an old
  // one, is checked only after it has been added to one of the three lists.
  expect(slowOnes(db, queries)).toEqual([]);
});
