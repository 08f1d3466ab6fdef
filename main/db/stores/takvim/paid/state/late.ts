// What a tax that was paid after its last day lacks of the surcharge.
import { addDays } from '#shared/dates/iso-date.ts';
import { addMonthsClamped, monthOf } from '#shared/dates/months.ts';
import { isDayOfNote } from '#shared/nakit/daily/moved-money.ts';
import { UNPAID_TAX_TOLD_DAYS } from '#shared/nakitplan/plan.ts';
import { isDeferredTax } from '#shared/parametre/tax-deadline.ts';
import { type LateTax, lateTaxOf } from '#shared/takvim/vergi/late-tax.ts';
import { sumOfPayments, taxesOn } from '#shared/takvim/vergi/paid-tax.ts';
import { foldText } from '#shared/text/folding.ts';
import type { Deadline } from '../../asked-deadlines.ts';
import { OFFSET } from '../../overpaid-returned.ts';
import type { Asks } from '../asked/asked-taxes.ts';
import { isMade, type PaidTaxes, type TaxPayment } from './paid-taxes.ts';
import type { TaxState } from './tax-state.ts';

/**
 * What was planned in time and is marked as paid some weeks later was mostly paid on its day, and so was what a ledger notes at
 * the end of that month.
 */
function dayOfPayment({ payments }: PaidTaxes, { item }: TaxPayment, dueDate: string): string {
  const { dueDate: plannedFor, settledOn, updatedAt } = item;
  if (settledOn && settledOn > dueDate && payments.movementOf(item)?.isNotedAtEnd?.())
    return [`${monthOf(settledOn)}-01`, dueDate].sort().at(-1) ?? dueDate;
  return settledOn &&
    plannedFor <= dueDate &&
    settledOn <= addDays(dueDate, UNPAID_TAX_TOLD_DAYS.value) &&
    isDayOfNote({ date: settledOn, writtenAt: updatedAt })
    ? dueDate
    : (settledOn ?? dueDate);
}

/** An offset counts from the day on which it was asked for, a deferred tax bears another interest. */
const isOther = ({ item: { title, note } }: TaxPayment) =>
  isDeferredTax(title) || OFFSET.test(foldText(`${title} ${note ?? ''}`));

interface Dated {
  minor: number;
  on: string;
}

/** The payments as the cash plan tells them, and as the office does. Each may tell of all, or both together. */
function paymentsAsTold(
  paid: PaidTaxes,
  deadline: Deadline,
  made: readonly TaxPayment[],
  asks: Asks,
): Dated[][] {
  const { dueDate } = deadline;
  const inOffice = paid.asked.inOfficeOf(deadline);
  const inPlan = [
    ...made.map((payment) => ({ minor: paid.amountFor(payment), on: dayOfPayment(paid, payment, dueDate) })),
    { minor: paid.paidAheadOf(deadline), on: dueDate },
  ];
  // The office's record tells all that was paid until then.
  const noted = inOffice.minor ? [...paid.asked.wasInOfficeOf(deadline), inOffice] : [];
  const byOffice = noted.map(({ minor, on }, index) => ({
    minor: Math.max(0, minor - (noted[index - 1]?.minor ?? 0)),
    on: on ?? dueDate,
  }));
  const whole = [inPlan, byOffice].filter((payments) => sumOfPayments(payments) >= asks.minor);
  return whole.length ? whole : [[...inPlan, ...byOffice]];
}

/** Null where it was paid in time, or isn't paid. */
export function lateOf(
  paid: PaidTaxes,
  deadline: Deadline,
  stateOf: (deadline: Deadline) => TaxState,
): LateTax | null {
  const { asked } = paid;
  const { dueDate } = deadline;
  const made = paid.paymentsFor(deadline).filter(isMade);
  const inOffice = asked.inOfficeOf(deadline);
  const days = [inOffice.on ?? '', ...made.map((payment) => dayOfPayment(paid, payment, dueDate))];
  if (!days.some((on) => on > dueDate)) return null;
  const asks = asked.asksOf(deadline);
  const filing = asked.returns.slipFilingOf(deadline);
  if (!asks?.minor || !filing) return null;
  const state = stateOf(deadline);
  if (state.unpaidMinor !== 0 || state.offsetMinor || state.isInAnnualTax) return null;
  if (made.some(isOther) || (inOffice.minor && !inOffice.leftOn)) return null;
  const filedAt = filing.filedAt ?? dueDate;
  const [first] = asks.slips;
  const late = paymentsAsTold(paid, deadline, made, asks).map((payments) =>
    lateTaxOf(
      {
        // The slip of a late return holds the surcharge until then, and leaves a month (VUK md. 112).
        dueDate: filedAt > dueDate ? addMonthsClamped(filedAt, 1) : dueDate,
        dueMinor: Math.min(asks.minor, ...(first ? taxesOn(first) : [])),
        taxMinor: sumOfPayments(payments) >= asks.atOnceMinor ? asks.atOnceMinor : asks.minor,
        dutiesMinor: [...asked.fixedDutiesOn(deadline, filedAt), asks.slipMinor - asks.minor],
      },
      payments,
      asked.law.surcharges.owed,
    ),
  );
  return late.reduce((least, one) =>
    least && one && one.missingMinor < least.missingMinor ? one : least && one && least,
  );
}
