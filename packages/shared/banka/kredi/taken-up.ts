import { addDays } from '../../dates/iso-date.ts';
import type { EngineProduct } from './records.ts';

/** A loan that was tried before it was taken. */
export interface TriedLoan {
  companyId: string;
  currency: string;
  amountMinor: bigint;
  startDate: string;
}

/** The bank may pay a little earlier than was planned. */
const DAYS_EARLY = 3;

/** The recorded loan that a tried one has become: its money has come, and its instalments are owed already. */
export const takenUpAs = <Product extends EngineProduct>(
  { companyId, currency, amountMinor, startDate }: TriedLoan,
  products: readonly Product[],
  asOf: string,
): (Product & { usedDate: string }) | undefined =>
  products.find(
    (product): product is Product & { usedDate: string } =>
      product.status !== 'arsiv' &&
      product.companyId === companyId &&
      product.currency === currency &&
      product.cashNoncash !== 'gayrinakdi' &&
      (product.usedAmountMinor ?? product.currentRiskMinor) === amountMinor &&
      product.usedDate !== null &&
      product.usedDate >= addDays(startDate, -DAYS_EARLY) &&
      product.usedDate <= asOf,
  );
