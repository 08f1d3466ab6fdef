import type { StoredRunResult } from '#engine/calistirma/records/analysis-records.ts';
import { lacksBalanceSheet } from '#shared/analiz/tablolar/lines/income-alone.ts';
import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import { printedOpening } from '#shared/analiz/tablolar/lines/printed-opening.ts';
import { accountSum } from '#shared/analiz/tablolar/lines/sums.ts';
import { atOnce, type Steps } from '#shared/data/steps.ts';
import { addDays } from '#shared/dates/iso-date.ts';
import { addMonths, daysInMonth, monthOf } from '#shared/dates/months.ts';
import type { PeriodDays } from '#shared/sirket/periods/fiscal-year.ts';
import { FULL_YEAR_MONTHS, formatPeriod } from '#shared/sirket/periods/periods.ts';
import { monthsOfDays } from '#shared/sirket/periods/year-days.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { formatTRY } from '#shared/text/display.ts';
import { parseWireJson } from '#shared/wire/worker-wire.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { trialBalances } from '../../db/schema/index.ts';
import { type AnalysisRunRow, getAnalysisRun } from '../../db/stores/analiz/analysis-runs.ts';
import { lacksFirstTurnovers, turnoversBeginOn } from '../../db/stores/analiz/own-turnovers.ts';
import { findOpeningRun } from '../../db/stores/analiz/related-runs.ts';
import { holdsBalances, maxTrialBalanceRowNo } from '../../db/stores/analiz/trial-balance-lines.ts';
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
import { journalOpening, lacksOpening, tellsOpening } from '../../db/stores/belge/journal-opening.ts';
import { ledgerOpeningInSteps } from '../../db/stores/belge/ledger-opening.ts';
import { companyYears } from '../../db/stores/sirket/fiscal-years.ts';
import type { FiscalPeriodRow } from '../../db/stores/sirket/periods.ts';
import { periodOfStoredRun } from './records.ts';

/** Another period by which a run is measured. */
export interface RelatedPeriod {
  label: string;
  months: number;
  /** A run of that period, the column that a tax return has for the year before, or the period's own opening. */
  source: 'calistirma' | 'beyanname' | 'acilis';
  run: AnalysisRunRow | null;
  /** Of a comparison period: at least a year lies between it and the measured one. */
  isOlder?: boolean;
  /** Where they aren't a run's. */
  ownLines?: readonly ParsedMizanLine[];
}

export interface RelatedLines extends RelatedPeriod {
  lines: readonly ParsedMizanLine[];
}

const periodOfRun = (db: Db, run: AnalysisRunRow | undefined): RelatedPeriod | null =>
  run && maxTrialBalanceRowNo(db, run.trialBalanceId)
    ? {
        label: run.periodLabel,
        months: periodOfStoredRun(db, run).interimMonths,
        source: 'calistirma',
        run,
      }
    : null;

/** The column that a tax return has for the fiscal year before. */
function previousColumn(
  db: Db,
  trialBalance: TrialBalanceRow,
  period: FiscalPeriodRow,
  storedLabel?: string | null,
): RelatedPeriod | null {
  if (!trialBalance.previousLinesJson) return null;
  const years = companyYears(db, period.companyId);
  const before = years.fiscalYearAt(addDays(years.fiscalYearOf(period).startDate, -1));
  const months = monthsOfDays(before);
  const name = formatPeriod({ ...before, year: Number(before.startDate.slice(0, 4)), interimMonths: months });
  const label = storedLabel ?? `${name} (beyannamedeki önceki dönem kolonu)`;
  return { label, months, source: 'beyanname', run: null, ownLines: columnLinesOf(trialBalance) };
}

const bookedAtStart = ({ label }: FiscalPeriodRow, ownLines: readonly ParsedMizanLine[]): RelatedPeriod => ({
  label: `${label} açılış kayıtları`,
  months: FULL_YEAR_MONTHS,
  source: 'acilis',
  run: null,
  ownLines,
});

/** With what the books themselves began the fiscal year: last year's end may have been corrected since. */
function bookedOpening(db: Db, trialBalance: TrialBalanceRow, period: FiscalPeriodRow): RelatedPeriod | null {
  const { startDate } = companyYears(db, period.companyId).fiscalYearOf(period);
  const ownLines = startDate === period.startDate ? journalOpening(db, trialBalance) : null;
  return ownLines && bookedAtStart(period, ownLines);
}

const ifBalances = (db: Db, related: RelatedPeriod | null): RelatedPeriod | null => {
  const isKnown = related?.run
    ? holdsBalances(db, related.run.trialBalanceId)
    : !lacksBalanceSheet(related?.ownLines ?? []);
  return isKnown ? related : null;
};

/**
 * A client's first year has none before it, but its files may tell the opening: the trial balance in columns of their own,
 * the ledger by its opening voucher.
 */
function* toldOpening(
  db: Db,
  trialBalance: TrialBalanceRow,
  period: FiscalPeriodRow,
): Steps<RelatedPeriod | null> {
  const { startDate } = companyYears(db, period.companyId).fiscalYearOf(period);
  if (startDate !== period.startDate || tellsOpening(trialBalance) || foundedWithin(db, period)) return null;
  const beginsWithYear =
    turnoversBeginOn(db, trialBalance) === startDate && !lacksFirstTurnovers(trialBalance);
  const printed = beginsWithYear ? printedOpening(yield* mizanLinesInSteps(db, trialBalance.id)) : null;
  const ownLines = printed ?? (yield* ledgerOpeningInSteps(db, period, startDate));
  return ownLines.length ? bookedAtStart(period, ownLines) : null;
}

/** The balances with which the period opened: the books' own, the end of the year before, or what the files tell. */
export function* openingPeriod(
  db: Db,
  trialBalance: TrialBalanceRow,
  period: FiscalPeriodRow,
  run = findOpeningRun(db, period)?.run,
): Steps<RelatedPeriod | null> {
  if (lacksOpening(db, trialBalance)) return null;
  return (
    bookedOpening(db, trialBalance, period) ??
    ifBalances(db, periodOfRun(db, run)) ??
    ifBalances(db, previousColumn(db, trialBalance, period)) ??
    (yield* toldOpening(db, trialBalance, period))
  );
}

type FlowOpening = RelatedPeriod & {
  ownLines: readonly ParsedMizanLine[];
  /** Why the cash flow begins with other balances than the year before ended with. */
  note?: string;
};

/** With what a period began amid its fiscal year, where its books tell. */
function openingAmidYear(db: Db, trialBalance: TrialBalanceRow, period: FiscalPeriodRow): FlowOpening | null {
  const { startDate, companyId } = period;
  const isAmid = companyYears(db, companyId).fiscalYearOf(period).startDate < startDate;
  const ownLines = isAmid ? journalOpening(db, trialBalance) : null;
  return (
    ownLines && {
      label: `${formatDateTR(startDate)} bakiyeleri`,
      months: FULL_YEAR_MONTHS,
      source: 'acilis',
      run: null,
      ownLines,
    }
  );
}

const EQUITY = ['5', '6', '7'];
/** Where they are all that differs, the year's tax was put by after the trial balance, and set off against what was prepaid. */
const TAX_OF_RESULT = ['193', '370', '371'];
const LIRA = 1;

/**
 * The opening voucher of a ledger from a file, where the year before ended with another equity: that year was concluded or
 * corrected after its trial balance, or its balances were carried over wrongly.
 */
export function* openedOtherwise(
  db: Db,
  trialBalance: Pick<TrialBalanceRow, 'sourceInfoJson'>,
  period: FiscalPeriodRow,
): Steps<FlowOpening | null> {
  const { startDate, companyId } = period;
  const ended = findOpeningRun(db, period)?.run;
  const isFirst = companyYears(db, companyId).fiscalYearOf(period).startDate === startDate;
  if (!ended || !isFirst || tellsOpening(trialBalance) || !holdsBalances(db, ended.trialBalanceId))
    return null;
  const ownLines = yield* ledgerOpeningInSteps(db, period, startDate);
  if (!ownLines.length) return null;
  const endLines = mainAccountLines(db, ended.trialBalanceId);
  const moreOn = (accounts: readonly string[]) =>
    accountSum(ownLines, accounts, 'alacak').minus(accountSum(endLines, accounts, 'alacak'));
  const more = moreOn([...EQUITY, ...TAX_OF_RESULT]);
  const note = `Yılın açılışı önceki yılın kapanış mizanından farklı: özkaynak açılış fişinde ${formatTRY(more.abs())} daha ${more.gt(0) ? 'yüksek' : 'düşük'}. Bu tutarı kimse ödemedi; nakit akışı açılış fişindeki bakiyelerden hesaplandı. Açılış fişini kapanış mizanıyla karşılaştırıp düzeltin.`;
  return moreOn(EQUITY).abs().lt(LIRA)
    ? null
    : {
        label: `${period.label} açılış fişi`,
        months: FULL_YEAR_MONTHS,
        source: 'acilis',
        run: null,
        ownLines,
        ...(more.abs().gte(LIRA) && { note }),
      };
}

/** The balances since which a period's cash moved, where they aren't those with which the year before ended. */
export function* flowOpeningOf(
  db: Db,
  trialBalance: TrialBalanceRow,
  period: FiscalPeriodRow,
): Steps<FlowOpening | null> {
  return openingAmidYear(db, trialBalance, period) ?? (yield* openedOtherwise(db, trialBalance, period));
}

/** The day on which the company was founded within the fiscal year: its books opened with nothing. */
export function foundedWithin(
  db: Db,
  period: PeriodDays & Pick<FiscalPeriodRow, 'companyId'>,
): string | null {
  const { beganOn, mayBeOlder, fiscalYearOf } = companyYears(db, period.companyId);
  const isFirst = beganOn && beganOn >= fiscalYearOf(period).startDate && beganOn <= period.endDate;
  return isFirst && !mayBeOlder ? beganOn : null;
}

const columnLinesOf = ({ previousLinesJson }: TrialBalanceRow) =>
  parseWireJson<ParsedMizanLine[]>(previousLinesJson) ?? [];

/** The part of its first month in which a company wasn't there yet. */
const monthBefore = (day: string): number => (Number(day.slice(8)) - 1) / daysInMonth(monthOf(day));

function comparedRun(
  db: Db,
  { endDate }: FiscalPeriodRow,
  run: AnalysisRunRow | undefined,
): RelatedPeriod | null {
  const related = periodOfRun(db, run);
  if (!related || !run) return null;
  const yearBefore = addMonths(monthOf(endDate), -FULL_YEAR_MONTHS);
  const period = periodOfStoredRun(db, run);
  const foundedOn = foundedWithin(db, period);
  const months = related.months - (foundedOn ? monthBefore(foundedOn) : 0);
  return { ...related, months, isOlder: monthOf(period.endDate) < yearBefore };
}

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
  comparedRun(db, period, run) ??
  (storedLabel !== null && companyYears(db, period.companyId).closesYear(period)
    ? previousColumn(db, trialBalance, period, storedLabel)
    : null);

/** The lines of the period as they go to the analysis. */
export function* sentLinesInSteps(db: Db, related: RelatedPeriod | null) {
  return related?.run
    ? yield* packedLinesInSteps(db, related.run.trialBalanceId)
    : (related?.ownLines ?? null);
}

function* withLines(db: Db, related: RelatedPeriod | null): Steps<RelatedLines | null> {
  if (!related) return null;
  const { ownLines = [], ...period } = related;
  return {
    ...period,
    lines: period.run ? yield* mizanLinesInSteps(db, period.run.trialBalanceId) : ownLines,
  };
}

const runOf = (db: Db, id: string | null | undefined) => (id ? getAnalysisRun(db, id) : undefined);

function* openingOfRun(
  db: Db,
  run: AnalysisRunRow,
  { periodBasis }: Partial<StoredRunResult>,
): Steps<RelatedPeriod | null> {
  const trialBalance = findById({ db }, trialBalances, run.trialBalanceId);
  return trialBalance
    ? yield* openingPeriod(db, trialBalance, periodOfStoredRun(db, run), runOf(db, periodBasis?.openingRunId))
    : null;
}

export function* ownFlowOpening(db: Db, run: AnalysisRunRow): Steps<FlowOpening | null> {
  const trialBalance = findById({ db }, trialBalances, run.trialBalanceId);
  return trialBalance ? yield* flowOpeningOf(db, trialBalance, periodOfStoredRun(db, run)) : null;
}

/** The balances since which the run's cash moved. */
export function* flowOpeningInSteps(db: Db, run: AnalysisRunRow, result: Partial<StoredRunResult>) {
  return yield* withLines(db, (yield* ownFlowOpening(db, run)) ?? (yield* openingOfRun(db, run, result)));
}

/** The opening balance sheet of a stored run; one that doesn't name it has that which would be taken now. */
export function* openingLinesInSteps(db: Db, run: AnalysisRunRow, result: Partial<StoredRunResult>) {
  return yield* withLines(db, yield* openingOfRun(db, run, result));
}
export const openingLinesOfRun = (...of: Parameters<typeof openingLinesInSteps>): RelatedLines | null =>
  atOnce(openingLinesInSteps(...of));

function comparisonOfRun(
  db: Db,
  run: AnalysisRunRow,
  { previousRunId, previousLabel = null }: Partial<StoredRunResult>,
): RelatedPeriod | null {
  const trialBalance = findById({ db }, trialBalances, run.trialBalanceId);
  const previous = runOf(db, previousRunId);
  return trialBalance
    ? comparativePeriod(db, trialBalance, periodOfStoredRun(db, run), previous, previousLabel)
    : null;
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
  const related = comparisonOfRun(db, run, result);
  return related?.run
    ? { ...related, lines: mainAccountLines(db, related.run.trialBalanceId) }
    : atOnce(withLines(db, related));
}

/** The balances with which the run's books opened, as they would be taken now. */
function* openingForRun(db: Db, run: Pick<AnalysisRunRow, 'trialBalanceId'>): Steps<RelatedPeriod | null> {
  const trialBalance = findById({ db }, trialBalances, run.trialBalanceId);
  return trialBalance ? yield* openingPeriod(db, trialBalance, periodOfStoredRun(db, run)) : null;
}

/** With their label; none when nothing tells them. */
export function* openingForRunInSteps(db: Db, run: Pick<AnalysisRunRow, 'trialBalanceId'>) {
  return yield* withLines(db, yield* openingForRun(db, run));
}

/** The same by main accounts. */
export function* openingMainAccounts(
  db: Db,
  run: Pick<AnalysisRunRow, 'trialBalanceId'>,
): Steps<readonly ParsedMizanLine[] | null> {
  const opening = yield* openingForRun(db, run);
  if (!opening?.run) return opening?.ownLines ?? null;
  return linesOfSums(yield* mainAccountSumsInSteps(db, opening.run.trialBalanceId));
}

export const runLinesInSteps = (db: Db, run: AnalysisRunRow): Steps<MizanLine[]> =>
  mizanLinesInSteps(db, run.trialBalanceId);
