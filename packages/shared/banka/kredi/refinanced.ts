import { payDayOf } from '../../dates/due-day.ts';
import { Decimal, ZERO } from '../../money/decimal.ts';
import { fromMinor } from '../../money/minor.ts';
import { isRevolvingProduct, paysSellers } from './product-types.ts';
import type { EngineProduct } from './records.ts';

/** What is drawn bit by bit stands in the balances as it is used. */
export const bringsMoney = (product: EngineProduct): boolean =>
  product.cashNoncash !== 'gayrinakdi' && !isRevolvingProduct(product) && !paysSellers(product);

type Repaid = Pick<EngineProduct, 'id' | 'companyId' | 'bankId' | 'currency' | 'closedFrom'>;

/** A bank that is paid back on the day on which it lends anew has its old debt go on under the new record. */
export function takesPlaceOf(next: EngineProduct, repaid: Repaid, repaidOn: string | null): boolean {
  const { usedDate } = next;
  return (
    usedDate !== null &&
    next.id !== repaid.id &&
    next.companyId === repaid.companyId &&
    next.bankId === repaid.bankId &&
    next.currency === repaid.currency &&
    bringsMoney(next) &&
    [repaidOn, repaid.closedFrom].some((day) => day !== null && payDayOf(day) === payDayOf(usedDate))
  );
}

/** Tells of each repayment how much of it the bank lent anew on its day; what one repayment took is gone for the next. */
export function refinancedBy(loans: readonly EngineProduct[]) {
  const left = new Map(
    loans.map((loan) => [loan, fromMinor(loan.usedAmountMinor ?? loan.currentRiskMinor ?? 0n)]),
  );
  return (repaid: Repaid, repaidOn: string, amount: Decimal): Decimal => {
    let rest = amount;
    for (const [loan, money] of left) {
      if (!takesPlaceOf(loan, repaid, repaidOn)) continue;
      const taken = Decimal.min(money, rest);
      left.set(loan, money.minus(taken));
      rest = rest.minus(taken);
    }
    return Decimal.max(amount.minus(rest), ZERO);
  };
}
