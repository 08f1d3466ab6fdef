// A bank takes a loan's interest and taxes with what is paid back of it.
import { daysBetween } from '../../dates/iso-date.ts';
import { paysProduct } from '../daily/debt-names.ts';
import type { BankMovement } from '../daily/moved-money.ts';
import type { UnexplainedMovement } from '../daily/paid-in-parts.ts';
import type { EnginePayment } from '../records/engine-records.ts';
import { isDiscountOf } from './discount.ts';
import {
  MOST_LATE_INTEREST,
  MOST_YEARLY_INTEREST,
  STATEMENT_MATCH_TOLERANCE_DAYS,
  STATEMENT_MAX_TOLERANCE_DAYS,
} from './limits.ts';

const repaysLoan = ({ amountMinor, text }: UnexplainedMovement): boolean =>
  amountMinor < 0 && paysProduct(text, '');

/** The share of a debt that a bank may take beside it: late interest, or that of a loan's whole term. */
export function mostInterestOf(borrowedOn: string | null | undefined, paidOn: string): number {
  const years = (daysBetween(borrowedOn ?? paidOn, paidOn) ?? 0) / 365;
  return Math.max(MOST_LATE_INTEREST.value, years * MOST_YEARLY_INTEREST.value);
}

/** Many enter the day on which they noted it; then the bank may have taken no more than the interest of the loan's term. */
function isOf({ txDate, amountMinor }: UnexplainedMovement, payment: Repayment, latestDays: number): boolean {
  const lateDays = daysBetween(txDate, payment.paidDate) ?? Infinity;
  const [taken, paid] = [-amountMinor, Number(payment.amountMinor)];
  if (lateDays === 0) return taken === paid || isDiscountOf(paid, taken);
  return (
    lateDays <= latestDays &&
    lateDays >= -STATEMENT_MATCH_TOLERANCE_DAYS.value &&
    taken >= paid &&
    taken <= paid * (1 + mostInterestOf(payment.borrowedOn, txDate))
  );
}

/** Of a product, as its user calls it. */
interface Repayment
  extends Pick<EnginePayment, 'id' | 'companyId' | 'bankId' | 'currency' | 'paidDate' | 'amountMinor'> {
  productType: string;
  /** Of a loan that is paid back in one sum, with the interest since then. */
  borrowedOn?: string | null;
}

/** The movements by which loans were paid back with more than what was recorded, where nobody has matched them. */
export function repaidWithInterest(
  payments: readonly Repayment[],
  known: ReadonlyMap<string, BankMovement>,
  movements: () => readonly UnexplainedMovement[],
): Map<string, BankMovement> {
  const unknown = payments.filter(({ id }) => !known.has(id));
  const left = new Set(unknown.length ? movements().filter(repaysLoan) : []);
  const found = new Map<string, BankMovement>();
  const bySize = unknown.toSorted((a, b) => Number(b.amountMinor - a.amountMinor));
  for (const latestDays of [0, STATEMENT_MATCH_TOLERANCE_DAYS.value, STATEMENT_MAX_TOLERANCE_DAYS.value])
    for (const payment of bySize) {
      if (found.has(payment.id)) continue;
      const [nearest] = [...left]
        .filter(
          (movement) =>
            movement.companyId === payment.companyId &&
            movement.currency === payment.currency &&
            movement.bankId === payment.bankId &&
            isOf(movement, payment, latestDays) &&
            paysProduct(movement.text, payment.productType),
        )
        .sort((a, b) => b.amountMinor - a.amountMinor);
      if (!nearest) continue;
      left.delete(nearest);
      const { txDate: date, bankId, bankAccountId, amountMinor } = nearest;
      found.set(payment.id, {
        date,
        bankId,
        bankAccountId,
        amountMinor: BigInt(-amountMinor),
        applied: false,
      });
    }
  return found;
}
