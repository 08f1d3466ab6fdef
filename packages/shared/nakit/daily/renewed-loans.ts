import type { EngineProduct } from '../../banka/kredi/records.ts';
import { refinancedBy } from '../../banka/kredi/refinanced.ts';
import { payDayOf } from '../../dates/due-day.ts';
import { fromMinor, toMinor } from '../../money/minor.ts';
import type { EnginePayment } from '../records/engine-records.ts';
import type { MovedMoney } from './moved-money.ts';

interface Loans {
  payments: readonly EnginePayment[];
  productById: ReadonlyMap<string, EngineProduct>;
  asOf: string;
}

/** Marks what was repaid to a bank that lent it anew on that day: no balance falls by it, as none rises by the new loan. */
export function withRenewedLoans(
  moved: readonly MovedMoney[],
  { payments, productById, asOf }: Loans,
): MovedMoney[] {
  const paid = new Map(payments.map((payment) => [payment.id, payment]));
  const refinanced = refinancedBy(
    [...productById.values()].filter(
      ({ usedDate, status }) => usedDate && usedDate <= asOf && status !== 'arsiv',
    ),
  );
  return moved.flatMap((money) => {
    const payment = paid.get(money.source.id);
    const loan = payment && !payment.installmentId && productById.get(payment.productId);
    // A bank's own movement is in the balances of its day, and so is the new loan.
    if (!loan || money.bankAccountId || money.withPapers) return money;
    const renewedMinor = toMinor(refinanced(loan, money.date, fromMinor(-money.amountMinor)));
    const parts = [
      { amountMinor: -renewedMinor, withPapers: true, byNewLoan: true as const },
      { amountMinor: money.amountMinor + renewedMinor },
    ];
    return parts
      .filter(({ amountMinor }) => amountMinor !== 0n)
      .map((part) => ({
        ...money,
        ...part,
        source: { ...money.source, amount: fromMinor(-part.amountMinor) },
      }));
  });
}

/** What of a new loan went to the old one on the day on which it was used. */
export const renewedMinorOf = (
  { companyId, bankId, currency, usedDate }: EngineProduct,
  moved: readonly MovedMoney[],
): bigint =>
  moved.reduce(
    (sum, money) =>
      money.byNewLoan &&
      money.companyId === companyId &&
      money.bankId === bankId &&
      money.currency === currency &&
      usedDate &&
      payDayOf(money.date) === payDayOf(usedDate)
        ? sum - money.amountMinor
        : sum,
    0n,
  );
