// What was paid of a tax beyond all that it may have asked for.
import { addDays } from '#shared/dates/iso-date.ts';
import { ROUND_MINOR } from '#shared/nakit/ekstre/limits.ts';
import { isOpenCashflowItem } from '#shared/nakit/records/statuses.ts';
import { UNPAID_TAX_TOLD_DAYS } from '#shared/nakitplan/plan.ts';
import { FOLDED_MONTH_NAMES } from '#shared/text/dates.ts';
import { foldText } from '#shared/text/folding.ts';
import type { Deadline } from '../../asked-deadlines.ts';
import { ledgerAccount } from '../../loaded-statements.ts';
import type { Asks } from '../asked/asked-taxes.ts';
import { ROUNDED_UP_MINOR } from '../open/ways/months.ts';
import { namesStampDuty } from '../payments/deadline-words.ts';
import { isMade, type KnownPayment, type Paid, type PaidTaxes } from './paid-taxes.ts';

/** Premiums are declared with the withheld tax, and penalties are paid with a tax. */
const MAY_HOLD_MORE = /sgk|\bprim|\bceza|usulsuz/;

/** "Şubat KDV" may be January's, due in February, until February's own return is filed. */
function nameSeveralMonths(payments: readonly KnownPayment[]): boolean {
  const months = payments.flatMap(({ item }) => {
    const title = foldText(item.title);
    return FOLDED_MONTH_NAMES.find((month) => title.includes(month)) ?? [];
  });
  return new Set(months).size > 1;
}

const sumOfParts = (payments: readonly KnownPayment[]) => payments.reduce((sum, { minor }) => sum + minor, 0);

/** Of payments after the return that are each the whole tax by themselves, all but one. */
export function paidTwice(
  { minor, slipMinor, atOnceMinor, slips }: Asks,
  payments: readonly KnownPayment[],
): number {
  const [slip] = slips;
  // With a first instalment the second may be paid, and after a correction its rest.
  if (!slip || slips.length > 1 || !minor || atOnceMinor !== minor) return 0;
  const whole = payments.filter(
    (payment) =>
      payment.isSure &&
      isMade(payment) &&
      payment.minor >= minor &&
      payment.minor <= slipMinor &&
      (payment.item.settledOn ?? '') >= slip.filedAt,
  );
  return nameSeveralMonths(whole) ? 0 : sumOfParts(whole.slice(1));
}

/**
 * What other returns, paid on the same days without their months' names, may hold of duties and surcharges beyond what was
 * paid for them: which of the payments has them, nobody knows.
 */
function mayHoldBeside(paid: PaidTaxes, { id }: Deadline, made: readonly KnownPayment[]): number {
  const { withoutMonth } = paid.payments.byHand;
  const own = new Set(made.map(({ item }) => item.id));
  const days = new Set(withoutMonth.flatMap(({ item }) => (own.has(item.id) ? item.settledOn : [])));
  const others = withoutMonth
    .filter(({ item, filed }) => days.has(item.settledOn) && filed.some((deadline) => deadline.id === id))
    .flatMap(({ item, nearest }) => (own.has(item.id) ? [] : nearest));
  return [...new Set(others)].reduce((sum, other) => {
    const { inPlan, surchargeMinor } = paid.paidFor(other);
    return sum + Math.max(0, (paid.asked.asksOf(other)?.slipMinor ?? 0) + surchargeMinor - inPlan);
  }, 0);
}

/** Whether a payment of its own has paid the stamp duty on a slip. */
function isDutyPaidAlone({ payments }: PaidTaxes, { dueDate }: Deadline, dutyMinor: number): boolean {
  const [from, to] = [-1, 1].map((side) => addDays(dueDate, side * UNPAID_TAX_TOLD_DAYS.value));
  return payments.entered.some(
    (item) =>
      !isOpenCashflowItem(item) &&
      (from ?? '') <= item.dueDate &&
      item.dueDate <= (to ?? '') &&
      (item.amountMinor === dutyMinor || (item.amountMinor > dutyMinor && namesStampDuty(item.title))),
  );
}

const isMeant = (minor: number) => minor % ROUND_MINOR.value === 0;

/**
 * The stamp duties of a slip that payments have held. A bank takes the debts with them; a ledger and most people note the tax alone,
 * unless the sum tells otherwise. What is too much by a round sum was the tax alone, whoever tells it.
 */
function dutiesIn(
  paid: PaidTaxes,
  deadline: Deadline,
  { slipMinor, minor }: Asks,
  made: readonly KnownPayment[],
  overMinor: number,
): number {
  const duties = paid.asked.dutiesFor(deadline);
  const [dutyMinor = 0] = duties;
  if (isMeant(overMinor) || (dutyMinor > 0 && isDutyPaidAlone(paid, deadline, dutyMinor))) return 0;
  const meant = duties.find((one) => isMeant(overMinor - one));
  if (meant !== undefined) return meant;
  const isByBank = made.every(({ item }) => {
    const from = paid.payments.movementOf(item)?.from;
    return from !== undefined && !from.startsWith(ledgerAccount(''));
  });
  return isByBank || made.every((payment) => isMeant(payment.minor)) ? slipMinor - minor : 0;
}

/** What payments hold beside a tax and owe as well: all that its slip may add, and the surcharge until the day of each. */
function owedBeside(
  paid: PaidTaxes,
  deadline: Deadline,
  asks: Asks,
  made: readonly KnownPayment[],
  { paidMinor, wholeMinor }: Record<'paidMinor' | 'wholeMinor', number>,
): number {
  const dutiesMinor = dutiesIn(paid, deadline, asks, made, paidMinor - wholeMinor);
  let leftMinor = wholeMinor + dutiesMinor;
  return made.reduce((sum, { item, ...payment }) => {
    const own = Math.min(leftMinor, payment.minor);
    leftMinor -= own;
    const isLate = item.settledOn !== null && item.settledOn > deadline.dueDate;
    return sum + (isLate ? paid.asked.law.surcharges.owed(deadline.dueDate, own, item.settledOn ?? '') : 0);
  }, dutiesMinor);
}

/**
 * What was paid beyond the tax, its stamp duties and the surcharge of who pays late. With one instalment the other may be
 * paid, so that both are looked at together.
 */
export function paidBeyond(
  paid: PaidTaxes,
  deadline: Deadline,
  asks: Asks,
  payments: readonly KnownPayment[],
  { inPlan, surchargeMinor }: Paid,
  /** What was asked for before each correction. */
  beforeMinor: readonly number[],
): number {
  const { minor, slipMinor, atOnceMinor } = asks;
  const first = paid.payments.returns.all.firstOf(deadline);
  const made = payments.filter(isMade);
  const all = first ? [...made, ...paid.paymentsFor(first).filter(isMade)] : made;
  const mayHoldMore = all.some(({ item, isSure }) => !isSure || MAY_HOLD_MORE.test(foldText(item.title)));
  if (!made.length || mayHoldMore || nameSeveralMonths(made)) return 0;
  const paidMinor = first ? inPlan : sumOfParts(made);
  const wholeMinor = first ? minor + (paid.unpaidOf(first) ?? minor) : atOnceMinor;
  const mostMinor = Math.max(wholeMinor, ...beforeMinor) + slipMinor - minor + surchargeMinor;
  const beyondMinor = paidMinor - mostMinor - ROUNDED_UP_MINOR.value;
  return beyondMinor > 0 && beyondMinor > mayHoldBeside(paid, deadline, made)
    ? paidMinor - wholeMinor - owedBeside(paid, deadline, asks, made, { paidMinor, wholeMinor })
    : 0;
}
