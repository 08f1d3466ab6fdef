// Arithmetic in which an unknown operand gives an unknown result.
import { Decimal, toMoney, ZERO } from '../../money/decimal.ts';

export type Belki = Decimal | null | undefined;

export const topla = (amounts: readonly Decimal[]): Decimal =>
  amounts.reduce((sum, amount) => sum.plus(amount), ZERO);

const whenKnown =
  (compute: (amounts: Decimal[]) => Decimal) =>
  (...amounts: readonly Belki[]): Decimal | null => {
    const known = amounts.filter((amount) => amount !== null && amount !== undefined);
    return known.length === amounts.length ? compute(known) : null;
  };

export const toplam = whenKnown(topla);
/** The first less all the others. */
export const fark = whenKnown(([first = ZERO, ...others]) => first.minus(topla(others)));
/** Rounded to kuruş, so that totals add up what is shown. */
export const carpim = whenKnown((factors) =>
  toMoney(factors.reduce((product, factor) => product.times(factor))),
);
export const enAz = whenKnown((amounts) => Decimal.min(...amounts));
export const enCok = whenKnown((amounts) => Decimal.max(...amounts));

export function sifirAlti(amount: Decimal): Decimal;
export function sifirAlti(amount: Belki): Decimal | null;
/** A negative amount counts as zero. */
export function sifirAlti(amount: Belki): Decimal | null {
  return enCok(amount, ZERO);
}
