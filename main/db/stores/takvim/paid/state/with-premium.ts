// Premiums for the staff that were paid in one entry with the tax of the return that declares both: “MUHSGK Kasım”, “Vergi ve SGK”.
import { foldText } from '#shared/text/folding.ts';
import type { TaxDeadlineRow } from '../../tax-calendar.ts';
import { ROUNDED_UP_MINOR } from '../open/ways/months.ts';
import { taxesWithPremiums } from '../payments/deadline-words.ts';
import { isMade, type PaidTaxes, type TaxPayment } from './paid-taxes.ts';

/** Premiums are declared with the withheld tax. */
const NAMES_PREMIUM = /sgk|\bprim/;

/** What a payment holds beyond its taxes, their stamp duties and surcharges; null where one of them isn't known. */
function besideTaxes(paid: PaidTaxes, amountMinor: number, taxes: readonly TaxDeadlineRow[]): number | null {
  const known = taxes.flatMap((deadline) => {
    const asks = paid.asked.asksOf(deadline);
    if (!asks) return [];
    return { minor: asks.minor, mostMinor: asks.slipMinor + paid.paidFor(deadline).surchargeMinor };
  });
  if (known.length < taxes.length) return null;
  const sumOf = (by: 'minor' | 'mostMinor') => known.reduce((sum, one) => sum + one[by], 0);
  return amountMinor > sumOf('mostMinor') + ROUNDED_UP_MINOR.value ? amountMinor - sumOf('minor') : 0;
}

/** What recorded payments for the withheld tax hold of each month's premium: nothing where they are that tax alone. */
export function premiumsPaidWithTax(paid: PaidTaxes): ReadonlyMap<string, readonly TaxPayment[]> {
  const { deadlines } = paid.payments;
  const pairs = taxesWithPremiums(deadlines);
  const premiums = new Set(pairs.map(([, premium]) => premium));
  const found = pairs.flatMap(([tax, premium]) =>
    paid
      .paymentsFor(tax)
      .filter((one) => isMade(one) && !one.isMoved && NAMES_PREMIUM.test(foldText(one.item.title)))
      .map((payment) => ({ payment, premium })),
  );
  const months = Map.groupBy(found, ({ payment }) => payment.item.id);
  const paidWith = found.flatMap(({ payment, premium: { id } }) => {
    const { item } = payment;
    const taxes = deadlines.filter(
      (one) => !premiums.has(one) && paid.paymentsFor(one).some((other) => other.item.id === item.id),
    );
    const minor = besideTaxes(paid, item.amountMinor, taxes);
    const its = months.get(item.id)?.length ?? 1;
    return minor === null ? [] : { id, payment: { ...payment, minor: Math.round(minor / its) } };
  });
  return new Map(
    [...Map.groupBy(paidWith, ({ id }) => id)].map(([id, its]) => [id, its.map(({ payment }) => payment)]),
  );
}
