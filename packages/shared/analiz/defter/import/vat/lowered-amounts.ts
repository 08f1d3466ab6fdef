// "İptal" and "İndirim" are in the amount beside them, or came off it already: its VAT tells.
import { VAT_RATES } from '../../../../sheets/vat-rates.ts';
import { type Column, isNear, isNone, LOWERS, less, sumOf, type Values } from './values.ts';

/** Whether the VAT of each row is that of its rates, in the amount or on top of it. */
function isRated(amount: Values, vats: readonly Column[]): boolean {
  const areOfRates = vats.length > 1 && vats.every(({ rate }) => rate);
  return amount.every((value, at) => {
    const taxes = vats.map(({ values, rate }) => ({ tax: values[at] ?? 0, rate: rate ?? 0 }));
    const vat = taxes.reduce((sum, { tax }) => sum + tax, 0);
    if (!areOfRates)
      return (
        !vat || VAT_RATES.some((rate) => [100, 100 + rate].some((of) => isNear((value * rate) / of, vat)))
      );
    // Rounded to the kuruş, a VAT tells its base as well as that.
    const rounded = taxes.reduce((sum, { rate }) => sum + 100 / rate, 0);
    const base = taxes.reduce((sum, { tax, rate }) => sum + (tax * 100) / rate, 0);
    return [base, base + vat].some((whole) => isNear(value, whole, rounded));
  });
}

/**
 * What was cancelled or let off is in the one amount beside it, or not any more: its VAT tells. Null where it doesn't.
 */
export function withoutLowering(
  others: readonly Column[],
  vats: readonly Column[],
): readonly Column[] | null {
  const [amount, another] = others.filter(({ text }) => !LOWERS.test(text));
  const lowering = others.filter(({ text }) => LOWERS.test(text));
  if (!amount || another || !lowering.length) return null;
  const off = sumOf(
    lowering.map(({ values }) => values.map(Math.abs)),
    amount.values.length,
  );
  const ways = (isNone(off) ? [amount.values] : [amount.values, less(amount.values, off)]).filter((values) =>
    isRated(values, vats),
  );
  return ways.length === 1 ? ways.map((values) => ({ ...amount, values })) : null;
}
