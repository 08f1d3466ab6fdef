// Which rates of VAT there have been since there are electronic invoices, per cent: by them a list's amounts tell what they are.
import { type Decimal, HUNDRED } from '../money/decimal.ts';

const RATES_BEFORE = [1, 8, 18];
export const VAT_RATES_OF_TODAY: readonly number[] = [1, 10, 20];
export const VAT_RATES: readonly number[] = [1, 8, 10, 18, 20];

/** The rates of July 2023 hold from the 10th; what was delivered before may be invoiced some days later. */
export function vatRatesOn(day: string | null): readonly number[] {
  if (!day || (day >= '2023-07-10' && day < '2023-08-01')) return VAT_RATES;
  return day < '2023-07-10' ? RATES_BEFORE : VAT_RATES_OF_TODAY;
}

/** Each of an invoice's items may have been rounded. */
export const ROUNDED_MINOR = 2;
/** Of amounts in kuruş. */
export const isVatOf = (vat: number, base: number, rounded = ROUNDED_MINOR): boolean =>
  VAT_RATES.some((rate) => Math.abs((base * rate) / 100 - vat) <= rounded);

/** Of amounts in lira. */
export const isVatInLira = (vat: Decimal, base: Decimal, rates = VAT_RATES, rounded = 0.02): boolean =>
  rates.some((rate) => base.times(rate).div(HUNDRED).minus(vat).abs().lte(rounded));

/** Two amounts hardly have a rate's share beside them by chance; of a year's days a tenth may. */
const FEWEST_PROOFS = 2;
const LEAST_SHARE = 0.1;

/**
 * Whether the VAT beside amounts comes on top of them: it is a rate's share of some, and of none only once it is taken out. What
 * was sold at several rates proves neither.
 */
export function isVatOnTop(taxed: readonly { tax: Decimal; whole: Decimal }[]): boolean {
  const isShare = ({ tax, whole }: (typeof taxed)[number]) => isVatInLira(tax, whole);
  const isWithin = ({ tax, whole }: (typeof taxed)[number]) => isVatInLira(tax, whole.minus(tax));
  const proofs = taxed.filter((one) => isShare(one) && !isWithin(one)).length;
  return (
    proofs >= Math.max(FEWEST_PROOFS, taxed.length * LEAST_SHARE) &&
    taxed.every((one) => isShare(one) || !isWithin(one))
  );
}
