// Money is stored as whole kuruş: an ordinary integer in fields that end in "Minor", a big integer in sums.
import { D, Decimal, type DecimalInput } from './decimal.ts';

const MONEY_PLACES = 2;

/** A power of ten, kept ready: long trial balances convert tens of thousands of amounts at once. */
const powers = new Map<number, Decimal>();
function powerOfTen(exponent: number): Decimal {
  const known = powers.get(exponent);
  if (known) return known;
  const power = new Decimal(10).pow(exponent);
  powers.set(exponent, power);
  return power;
}

export const toMinor = (value: DecimalInput, decimals = MONEY_PLACES): bigint =>
  BigInt(D(value).times(powerOfTen(decimals)).toFixed(0));

export function fromMinor(minor: DecimalInput, decimals = MONEY_PLACES): Decimal {
  const amount = D(minor);
  if (!amount.isInteger()) throw new RangeError('Kuruş değeri tam sayı olmalıdır.');
  return amount.times(powerOfTen(-decimals));
}

export const minorToDecimal = (minor: number | bigint): Decimal => fromMinor(minor);
/** The amount of a field that may be empty. */
export const minorToLira = (minor: number | null): Decimal | null =>
  minor === null ? null : fromMinor(minor);
export const decimalToMinor = (value: Decimal): number => bigIntToMinor(toMinor(value));
/** Refuses an amount that a number would no longer hold to the kuruş. */
export function bigIntToMinor(minor: bigint): number {
  const amount = Number(minor);
  if (!Number.isSafeInteger(amount)) throw new RangeError('Tutar çok büyük.');
  return amount;
}

export const sumMinor = (amounts: readonly (number | bigint | null | undefined)[]): bigint =>
  amounts.reduce<bigint>((sum, amount) => sum + BigInt(amount ?? 0), 0n);
