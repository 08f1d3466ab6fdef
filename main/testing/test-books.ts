/*
 * Writes companies, periods, trial balances, analysis runs and ledgers straight into a test
 * database, without going through the router. The writers build on each other's rows: a company's
 * id makes a period, the period makes a trial balance, and that makes a run. Most take a minute,
 * which sets the time of the record so that a test can order them, and values that override the
 * defaults.
 */
import { formatPeriod, periodRange } from '#shared/sirket/periods/periods.ts';
import { monthsOfDays } from '#shared/sirket/periods/year-days.ts';
import { type RepoContext, saveWithHistory, systemContext } from '../db/history/save.ts';
import { newId } from '../db/ids.ts';
import { insertRows } from '../db/record-table.ts';
import {
  analysisRuns,
  companies,
  dataSources,
  fiscalPeriods,
  type journalImports,
  ledgerBatches,
  trialBalanceLines,
  trialBalances,
} from '../db/schema/index.ts';
import { nextRunNo } from '../db/stores/analiz/analysis-runs.ts';
import { createJournalImport } from '../db/stores/belge/journal-imports.ts';
import type { CompanyRow } from '../db/stores/sirket/companies.ts';
import type { FiscalPeriodRow } from '../db/stores/sirket/periods.ts';
import { TEST_TIME, testDatabase } from './test-core.ts';

/**
 * A table's insertable columns, all optional, for overriding defaults.
 */
type Row<Table extends { $inferInsert: object }> = Partial<Table['$inferInsert']>;

/** Companies and their books, written the short way: whatever a test doesn't name has a usual value. */
export function testBooks({ db } = testDatabase()) {
  // Records written without a minute are stamped with this one fixed time.
  const repo = systemContext(db, TEST_TIME);
  /** The same writer at another minute of the test's day. */
  const at = (minute: number): RepoContext => ({
    ...repo,
    now: `2026-01-15T10:${String(minute).padStart(2, '0')}:00.000Z`,
  });

  const company = (code: string, status: CompanyRow['status'] = 'aktif') =>
    saveWithHistory(companies, { code, name: code, status }, repo);

  // Twelve months of 2026 are labelled '2026', six are '2026/6'. The start and end dates come from
  // periodRange.
  const period = (companyId: string, year: number, interimMonths = 12) =>
    saveWithHistory(
      fiscalPeriods,
      {
        companyId,
        year,
        interimMonths,
        label: interimMonths === 12 ? `${year}` : `${year}/${interimMonths}`,
        ...periodRange({ year, interimMonths }),
      },
      repo,
    );

  // For a period given by its days. The year is that of the first day, so one from 2025-07-01 to
  // 2026-06-30 counts as 2025, and the month count is worked out from the days.
  const periodOfDays = (companyId: string, startDate: string, endDate: string) => {
    const days = { startDate, endDate };
    const length = { year: Number(startDate.slice(0, 4)), interimMonths: monthsOfDays(days) };
    const label = formatPeriod({ ...length, ...days });
    return saveWithHistory(fiscalPeriods, { companyId, ...length, ...days, label }, repo);
  };

  // The totals and the row count stay at zero unless given; lines added later don't update them.
  const mizan = (
    { companyId, id: periodId }: FiscalPeriodRow,
    minute = 0,
    values: Row<typeof trialBalances> = {},
  ) =>
    saveWithHistory(
      trialBalances,
      {
        companyId,
        periodId,
        sourceType: 'xlsx',
        detectedKind: 'MIZAN',
        rowCount: 0,
        totalDebitMinor: 0,
        totalCreditMinor: 0,
        ...values,
      },
      at(minute),
    );

  // Company and period are taken from the trial balance, so the three agree. The run number is
  // fetched at each call. The minute moves the record's time but not startedAt, which has to be
  // set through values.
  const run = (
    { companyId, periodId, id: trialBalanceId }: typeof trialBalances.$inferSelect,
    minute = 0,
    values: Row<typeof analysisRuns> = {},
  ) =>
    saveWithHistory(
      analysisRuns,
      {
        companyId,
        periodId,
        trialBalanceId,
        runNo: nextRunNo(db, companyId, periodId),
        periodLabel: '',
        startedAt: repo.now,
        engineVersion: '1',
        formulaPackVersion: '1',
        thresholdSetVersion: '1',
        templateVersion: '1',
        ...values,
      },
      at(minute),
    );

  /** Lines by account code, each with its debit balance. */
  const lines = (
    trialBalanceId: string,
    balances: readonly (readonly [accountCode: string, debitMinor: number])[],
    values: Row<typeof trialBalanceLines> = {},
  ) =>
    insertRows(
      db,
      trialBalanceLines,
      balances.map(([accountCode, debitBalanceMinor], index) => ({
        id: newId(),
        trialBalanceId,
        rowNo: index + 1,
        accountCode,
        accountName: `Hesap ${accountCode}`,
        debitBalanceMinor,
        createdAt: repo.now,
        updatedAt: repo.now,
        ...values,
      })),
    );

  const journalImport = (
    { companyId, id: periodId }: FiscalPeriodRow,
    minute = 0,
    values: Row<typeof journalImports> = {},
  ) => {
    const source = { companyId, name: 'Zirve', program: 'zirve', host: 'sunucu' } as const;
    // Each import gets a data source of its own, unless values names another to use for it.
    const dataSourceId = saveWithHistory(dataSources, source, repo).id;
    return createJournalImport(
      at(minute),
      { companyId, periodId, dataSourceId, sourceSha256: '', importedAt: at(minute).now, ...values },
      'Yevmiye aktarıldı',
    );
  };

  // Tied to the company alone; a period has to come through values.
  const ledger = (companyId: string, minute = 0, values: Row<typeof ledgerBatches> = {}) =>
    saveWithHistory(ledgerBatches, { companyId, kind: 'muavin', ...values }, at(minute));

  return { db, repo, at, company, period, periodOfDays, mizan, run, lines, journalImport, ledger };
}
