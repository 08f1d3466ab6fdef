// Premiums that weren't paid to the social security are no cost of their year (5510 s.K. md. 88).

import { debitNetOf, linesUnder as linesIn, sumOf } from '#shared/analiz/tablolar/lines/sums.ts';
import type { Steps } from '#shared/data/steps.ts';
import { isWorkingDay } from '#shared/dates/due-day.ts';
import { addMonths, monthOf, monthRange } from '#shared/dates/months.ts';
import { Decimal, ZERO } from '#shared/money/decimal.ts';
import { fromMinor, sumMinor } from '#shared/money/minor.ts';
import { laterOf } from '#shared/sirket/periods/year-days.ts';
import { formatTRY } from '#shared/text/display.ts';
import { foldChars } from '#shared/text/folding.ts';
import { toldAccounts } from '#shared/vergi/adat/year.ts';
import { topla } from '#shared/vergi/hesap/arithmetic.ts';
import { openingForRunInSteps } from '../../analiz/context/related-lines.ts';
import type { Db } from '../../db/connection.ts';
import { completedRunRef } from '../../db/stores/analiz/analysis-runs.ts';
import { companyYears } from '../../db/stores/sirket/fiscal-years.ts';
import { accountsYear } from '../../db/stores/vergi/year-ledger.ts';
import {
  balancesOf,
  linesUnder,
  type MizanSatiri,
  type MizanSatirlari,
  PREMIUM_ACCOUNTS,
  refusedOfYear,
} from './analysis.ts';

const [CURRENT = '', ...OVERDUE] = PREMIUM_ACCOUNTS;
/** Overdue taxes stand beside them. */
const OF_PREMIUMS = /\b(?:sgk|ssk|sosyal guv|prim)/;
/** Less than this part of a month's premium is a difference, no month that wasn't paid. */
const PART_OF_MONTH = '0.75';

interface Accrued {
  /** What the last month owes, which is due after it. */
  notDue: Decimal;
  ofYear: Decimal;
  isExact: boolean;
}

/** A mere average proves no month that wasn't paid, but so many of them are asked about. */
const MONTHS_TO_ASK = 2;

export interface UnpaidPremiums {
  text: string;
  late: Decimal;
  /** Whether a return that doesn't add them is to be checked. */
  isLikely: boolean;
}

/** Those that the accounts don't hold as not deductible already. */
export function* unpaidPremiums(
  db: Db,
  companyId: string,
  run: MizanSatirlari['run'],
  lines: readonly MizanSatiri[],
): Steps<UnpaidPremiums | null> {
  const refused = refusedOfYear(lines);
  if (refused.some(({ ad }) => OF_PREMIUMS.test(foldChars(ad)))) return null;
  const current = linesUnder(lines, CURRENT);
  const owed = topla(current.map(({ net }) => net.neg()));
  const moved = OVERDUE.flatMap((account) => linesUnder(lines, account)).filter(({ ad }) =>
    OF_PREMIUMS.test(foldChars(ad)),
  );
  const deferred = topla(moved.map(({ net }) => net.neg()));
  if (!owed.gt(0) && !deferred.gt(0)) return null;
  const ref = completedRunRef(db, run.id);
  const opening = (ref && (yield* openingForRunInSteps(db, ref))?.lines) ?? [];
  const begunWith = (accounts: readonly string[]) =>
    sumOf(
      linesIn(opening, accounts).filter(
        ({ accountCode, accountName }) =>
          accountCode.startsWith(CURRENT) || OF_PREMIUMS.test(foldChars(accountName)),
      ),
      debitNetOf,
    ).neg();
  const year = { startDate: run.periodStart, endDate: run.periodEnd };
  const { beganOn, fiscalYearOf } = companyYears(db, companyId);
  const firstDay = laterOf(fiscalYearOf(year).startDate, beganOn ?? '');
  const months = monthRange(monthOf(firstDay), monthOf(run.periodEnd)).length;
  const { notDue, ofYear, isExact } =
    (yield* accruedInLedger(db, companyId, run, current)) ??
    accruedOnAverage(
      topla(current.map(({ alacak }) => alacak)).minus(begunWith([CURRENT])),
      months,
      run.periodEnd,
    );
  // Those of earlier years were refused then.
  const late = Decimal.max(Decimal.min(owed, ofYear).minus(notDue), ZERO).plus(
    Decimal.max(deferred.minus(begunWith(OVERDUE)), ZERO),
  );
  const ofMonth = ofYear.div(months);
  if (!late.gt(0) || late.lt(ofMonth.times(PART_OF_MONTH))) return null;
  // Whoever hired his first staff in autumn owes more than an average month, too.
  const text = isExact
    ? `Vadesi geçmiş ${formatTRY(late)} SGK primi ödenmemiş görünüyor; ödenmeyen prim KKEG’dir, vadesinde ödenmediyse son ayınki de (5510 md. 88).`
    : `SGK prim borcu (${formatTRY(owed.plus(deferred))}) ortalama bir ayınkinden çok; vadesinde ödenmeyen kısmı KKEG’dir (5510 md. 88).`;
  return { text, late, isLikely: isExact || late.gte(ofMonth.times(MONTHS_TO_ASK)) };
}

/** The month before is due on the last day, or after it where nobody works on that. */
const monthsNotDue = (endDate: string): number => (isWorkingDay(endDate) ? 1 : 2);

function* accruedInLedger(
  db: Db,
  companyId: string,
  { periodId, periodStart, periodEnd }: MizanSatirlari['run'],
  lines: readonly MizanSatiri[],
): Steps<Accrued | null> {
  const period = { id: periodId, companyId, startDate: periodStart, endDate: periodEnd };
  const { ledger, untold } = toldAccounts(
    yield* accountsYear(db, period, [CURRENT]),
    balancesOf(lines),
    (code) => code.startsWith(CURRENT),
  );
  if (!ledger || untold.length) return null;
  const accrued = ledger.movements.filter(
    ({ txDate, creditMinor }) => creditMinor && txDate >= ledger.startDate,
  );
  const creditedSince = (day: string) =>
    fromMinor(sumMinor(accrued.flatMap(({ txDate, creditMinor }) => (txDate >= day ? creditMinor : []))));
  // The last month may not be booked yet.
  const end = monthOf(periodEnd);
  const last = accrued.some(({ txDate }) => monthOf(txDate) === end) ? end : addMonths(end, -1);
  return {
    notDue: creditedSince(`${addMonths(last, 1 - monthsNotDue(periodEnd))}-01`),
    ofYear: creditedSince(ledger.startDate),
    isExact: true,
  };
}

const accruedOnAverage = (ofYear: Decimal, months: number, endDate: string): Accrued => ({
  notDue: ofYear.div(months).times(monthsNotDue(endDate)),
  ofYear,
  isExact: false,
});
