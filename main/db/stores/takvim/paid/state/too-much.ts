// What was paid of a tax beyond all that it may have asked for.
import { FOLDED_MONTH_NAMES } from '#shared/text/dates.ts';
import { foldText } from '#shared/text/folding.ts';
import type { Deadline } from '../../asked-deadlines.ts';
import type { Asks } from '../asked/asked-taxes.ts';
import { ROUNDED_UP_MINOR } from '../open/ways/months.ts';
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

/**
 * What was paid beyond the tax, its stamp duties and the surcharge of who pays late. With one instalment the other may be
 * paid, so that both are looked at together.
 */
export function paidBeyond(
  paid: PaidTaxes,
  deadline: Deadline,
  { minor, slipMinor, atOnceMinor }: Asks,
  payments: readonly KnownPayment[],
  { inPlan, surchargeMinor }: Paid,
  /** What was asked for before each correction. */
  beforeMinor: readonly number[],
): number {
  const first = paid.payments.returns.all.firstOf(deadline);
  const made = payments.filter(isMade);
  const all = first ? [...made, ...paid.paymentsFor(first).filter(isMade)] : made;
  const mayHoldMore = all.some(({ item, isSure }) => !isSure || MAY_HOLD_MORE.test(foldText(item.title)));
  if (!made.length || mayHoldMore || nameSeveralMonths(made)) return 0;
  const paidMinor = first ? inPlan : sumOfParts(made);
  const wholeMinor = first ? minor + (paid.unpaidOf(first) ?? minor) : atOnceMinor;
  const mostMinor = Math.max(wholeMinor, ...beforeMinor) + slipMinor - minor + surchargeMinor;
  const beyondMinor = paidMinor - mostMinor - ROUNDED_UP_MINOR.value;
  return beyondMinor > 0 && beyondMinor > mayHoldBeside(paid, deadline, made) ? paidMinor - wholeMinor : 0;
}
