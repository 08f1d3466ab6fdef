// A bank takes a loan's interest and taxes with what is paid back of it.
import { daysBetween } from '../../dates/iso-date.ts';
import { paysProduct } from '../daily/debt-names.ts';
import type { BankMovement } from '../daily/moved-money.ts';
import type { LiraMovement } from '../daily/paid-in-lira.ts';
import type { EnginePayment } from '../records/engine-records.ts';
import { isDiscountOf } from './discount.ts';
import {
  MOST_LATE_INTEREST,
  STATEMENT_MATCH_TOLERANCE_DAYS,
  STATEMENT_MAX_TOLERANCE_DAYS,
} from './limits.ts';

const repaysLoan = ({ amountMinor, text }: LiraMovement): boolean => amountMinor < 0 && paysProduct(text, '');

/** Many enter the day on which they noted it; then it must be nearly the same sum. */
function isOf({ txDate, amountMinor }: LiraMovement, payment: EnginePayment, latestDays: number): boolean {
  const lateDays = daysBetween(txDate, payment.paidDate) ?? Infinity;
  const [taken, paid] = [-amountMinor, Number(payment.amountMinor)];
  if (lateDays === 0) return taken === paid || isDiscountOf(paid, taken);
  return (
    lateDays <= latestDays &&
    lateDays >= -STATEMENT_MATCH_TOLERANCE_DAYS.value &&
    taken >= paid &&
    taken <= paid * (1 + MOST_LATE_INTEREST.value)
  );
}

/** Of a product, as its user calls it. */
interface Repayment extends EnginePayment {
  productType: string;
}

/** The movements by which loans were paid back with more than what was recorded, where nobody has matched them. */
export function repaidWithInterest(
  payments: readonly Repayment[],
  known: ReadonlyMap<string, BankMovement>,
  lira: () => readonly LiraMovement[],
): Map<string, BankMovement> {
  const unknown = payments.filter(({ id, currency }) => currency === 'TRY' && !known.has(id));
  const left = new Set(unknown.length ? lira().filter(repaysLoan) : []);
  const found = new Map<string, BankMovement>();
  const bySize = unknown.toSorted((a, b) => Number(b.amountMinor - a.amountMinor));
  for (const latestDays of [0, STATEMENT_MATCH_TOLERANCE_DAYS.value, STATEMENT_MAX_TOLERANCE_DAYS.value])
    for (const payment of bySize) {
      if (found.has(payment.id)) continue;
      const [nearest] = [...left]
        .filter(
          (movement) =>
            movement.companyId === payment.companyId &&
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
