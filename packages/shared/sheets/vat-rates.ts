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
