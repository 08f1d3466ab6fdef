import type { StoredRunResult } from '#engine/calistirma/records/analysis-records.ts';
import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import { atOnce, type Steps } from '#shared/data/steps.ts';
import { addDays } from '#shared/dates/iso-date.ts';
import { monthsOfDays } from '#shared/sirket/periods/fiscal-year.ts';
import { formatPeriod } from '#shared/sirket/periods/periods.ts';
import { parseWireJson } from '#shared/wire/worker-wire.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { trialBalances } from '../../db/schema/index.ts';
import { type AnalysisRunRow, getAnalysisRun } from '../../db/stores/analiz/analysis-runs.ts';
import { findOpeningRun } from '../../db/stores/analiz/related-runs.ts';
import {
  type MizanLine,
  mizanLinesInSteps,
  packedLinesInSteps,
} from '../../db/stores/analiz/trial-balance-steps.ts';
import {
  linesOfSums,
  mainAccountLines,
  mainAccountSumsInSteps,
} from '../../db/stores/analiz/trial-balance-sums.ts';
import type { TrialBalanceRow } from '../../db/stores/analiz/trial-balances.ts';
import { companyYears } from '../../db/stores/sirket/fiscal-years.ts';
import { type FiscalPeriodRow, getFiscalPeriod } from '../../db/stores/sirket/periods.ts';

/** Another period by which a run is measured. */
export interface RelatedPeriod {
  label: string;
  months: number;
  /** A run of that period, or the column that a tax return has for the year before. */
  source: 'calistirma' | 'beyanname';
  run: AnalysisRunRow | null;
}

export interface RelatedLines extends RelatedPeriod {
  lines: readonly ParsedMizanLine[];
}

function periodOfRun(db: Db, run: AnalysisRunRow | undefined): RelatedPeriod | null {
  const months = run && getFiscalPeriod(db, run.periodId)?.interimMonths;
  return months && findById({ db }, trialBalances, run.trialBalanceId)?.rowCount
    ? { label: run.periodLabel, months, source: 'calistirma', run }
    : null;
}

/** The column that a tax return has for the fiscal year before. */
function previousColumn(
  db: Db,
  { previousLinesJson }: TrialBalanceRow,
  period: FiscalPeriodRow,
  storedLabel?: string | null,
): RelatedPeriod | null {
  if (!previousLinesJson) return null;
  const years = companyYears(db, period.companyId);
  const before = years.fiscalYearAt(addDays(years.fiscalYearOf(period).startDate, -1));
  const months = monthsOfDays(before);
  const name = formatPeriod({ ...before, year: Number(before.startDate.slice(0, 4)), interimMonths: months });
  const label = storedLabel ?? `${name} (beyannamedeki önceki dönem kolonu)`;
  return { label, months, source: 'beyanname', run: null };
}

/** The end of the year before, with which the period opened. */
export const openingPeriod = (
  db: Db,
  trialBalance: TrialBalanceRow,
  period: FiscalPeriodRow,
  run = findOpeningRun(db, period)?.run,
): RelatedPeriod | null => periodOfRun(db, run) ?? previousColumn(db, trialBalance, period);

/**
 * The period with which this one is compared; a return's column for the year before only suits a whole year. A stored
 * run without a label (null) was compared with none.
 */
export const comparativePeriod = (
  db: Db,
  trialBalance: TrialBalanceRow,
  period: FiscalPeriodRow,
  run: AnalysisRunRow | undefined,
  storedLabel?: string | null,
): RelatedPeriod | null =>
  periodOfRun(db, run) ??
  (storedLabel !== null && companyYears(db, period.companyId).closesYear(period)
    ? previousColumn(db, trialBalance, period, storedLabel)
    : null);

const columnLinesOf = ({ previousLinesJson }: TrialBalanceRow) =>
  parseWireJson<ParsedMizanLine[]>(previousLinesJson);

/** The lines of the period as they go to the analysis. */
export function* sentLinesInSteps(db: Db, trialBalance: TrialBalanceRow, related: RelatedPeriod | null) {
  return related?.run
    ? yield* packedLinesInSteps(db, related.run.trialBalanceId)
    : related && columnLinesOf(trialBalance);
}

/** A period beside a run, and the trial balance of the run, which may hold its lines. */
interface Found {
  trialBalance: TrialBalanceRow;
  related: RelatedPeriod | null;
}

function* withLines(db: Db, found: Found | null): Steps<RelatedLines | null> {
  if (!found?.related) return null;
  const { trialBalance, related } = found;
  const lines = related.run
    ? yield* mizanLinesInSteps(db, related.run.trialBalanceId)
    : (columnLinesOf(trialBalance) ?? []);
  return { ...related, lines };
}

const runOf = (db: Db, id: string | null | undefined) => (id ? getAnalysisRun(db, id) : undefined);

function openingOfRun(db: Db, run: AnalysisRunRow, { periodBasis }: Partial<StoredRunResult>): Found | null {
  const period = getFiscalPeriod(db, run.periodId);
  const trialBalance = findById({ db }, trialBalances, run.trialBalanceId);
  if (!period || !trialBalance) return null;
  const related = openingPeriod(db, trialBalance, period, runOf(db, periodBasis?.openingRunId));
  return { trialBalance, related };
}

/** The opening balance sheet of a stored run; one that doesn't name it has that which would be taken now. */
export const openingLinesInSteps = (db: Db, run: AnalysisRunRow, result: Partial<StoredRunResult>) =>
  withLines(db, openingOfRun(db, run, result));
export const openingLinesOfRun = (...of: Parameters<typeof openingLinesInSteps>): RelatedLines | null =>
  atOnce(openingLinesInSteps(...of));

function comparisonOfRun(
  db: Db,
  run: AnalysisRunRow,
  { previousRunId, previousLabel = null }: Partial<StoredRunResult>,
): Found | null {
  const period = getFiscalPeriod(db, run.periodId);
  const trialBalance = findById({ db }, trialBalances, run.trialBalanceId);
  if (!period || !trialBalance) return null;
  const previous = runOf(db, previousRunId);
  return {
    trialBalance,
    related: comparativePeriod(db, trialBalance, period, previous, previousLabel),
  };
}

/** The comparison period of a stored run. */
export const comparativeLinesInSteps = (db: Db, run: AnalysisRunRow, result: Partial<StoredRunResult>) =>
  withLines(db, comparisonOfRun(db, run, result));

/** The same by main accounts, for whoever needs no more than its statements. */
export function comparativeMainAccountsOfRun(
  db: Db,
  run: AnalysisRunRow,
  result: Partial<StoredRunResult>,
): RelatedLines | null {
  const found = comparisonOfRun(db, run, result);
  const comparedRun = found?.related?.run;
  return found?.related && comparedRun
    ? { ...found.related, lines: mainAccountLines(db, comparedRun.trialBalanceId) }
    : atOnce(withLines(db, found));
}

/** The lines of the run with which the year before closed; none when there is no such run or it has no lines. */
export function* openingLinesForRunInSteps(
  db: Db,
  { periodId }: Pick<AnalysisRunRow, 'periodId'>,
): Steps<MizanLine[] | null> {
  const period = getFiscalPeriod(db, periodId);
  const opening = period && findOpeningRun(db, period);
  const lines = opening ? yield* mizanLinesInSteps(db, opening.run.trialBalanceId) : [];
  return lines.length ? lines : null;
}

/** The same by main accounts. */
export function* openingMainAccounts(
  db: Db,
  period: FiscalPeriodRow | undefined,
): Steps<ParsedMizanLine[] | null> {
  const opening = period && findOpeningRun(db, period);
  const sums = opening ? yield* mainAccountSumsInSteps(db, opening.run.trialBalanceId) : [];
  return sums.length ? linesOfSums(sums) : null;
}

export const runLinesInSteps = (db: Db, run: AnalysisRunRow): Steps<MizanLine[]> =>
  mizanLinesInSteps(db, run.trialBalanceId);
