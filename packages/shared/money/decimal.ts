import { Decimal as DecimalJs } from 'decimal.js';

/** Exact arithmetic for amounts, rates and ratios: 34 digits, a tie goes away from zero. */
export const Decimal = DecimalJs.clone({
  precision: 34,
  rounding: DecimalJs.ROUND_HALF_UP,
  toExpNeg: -20,
  toExpPos: 30,
});
export type Decimal = DecimalJs;
export type DecimalInput = Decimal | bigint | number | string;

/** The library alone would also read "0x10", "1_000" and "NaN". */
const DECIMAL_LITERAL = /^[+-]?(\d+\.?\d*|\.\d+)(e[+-]?\d+)?$/i;
const RATIO_PLACES = 6;
const MONEY_PLACES = 2;

export const isDecimal = (value: unknown): value is Decimal => Decimal.isDecimal(value);

/**
 * The library adds the digits one by one, and for a list that grows so the engine reserves seventeen places: in a large
 * trial balance that is a tenth of all memory.
 */
function withoutReserve(value: Decimal): Decimal {
  const digits: { d: number[] } = value;
  digits.d = digits.d.slice();
  return value;
}

/** The exact decimal of a value; a number counts as its shortest text, so 0.1 is exactly one tenth. */
export function D(value: DecimalInput): Decimal {
  if (isDecimal(value)) return value;
  if (typeof value === 'bigint') return new Decimal(value.toString());
  if (typeof value === 'number') {
    if (!Number.isFinite(value)) throw new RangeError('Sonlu olmayan sayı Decimal yapılamaz.');
    return withoutReserve(new Decimal(value));
  }
  return withoutReserve(new Decimal(DECIMAL_LITERAL.test(value) ? value : `"${value}"`));
}

export const ZERO = D(0);
export const ONE = D(1);
export const TWO = D(2);
export const HUNDRED = D(100);

/** Most amounts need no rounding: they stay the same object, for large files hold hundreds of thousands. */
export const roundTo = (value: Decimal, places: number): Decimal =>
  value.decimalPlaces() > places ? value.toDecimalPlaces(places) : value;

export const toRatio = (value: DecimalInput): Decimal => roundTo(D(value), RATIO_PLACES);
export const toMoney = (value: Decimal): Decimal => roundTo(value, MONEY_PLACES);

/** Equal to the kuruş, or within the given tolerance. */
export const moneyEquals = (a: Decimal, b: Decimal, tolerance: DecimalInput = 0): boolean =>
  toMoney(a).minus(toMoney(b)).abs().lessThanOrEqualTo(tolerance);

/** The form in which a decimal is stored and crosses every boundary. */
export function decimalText(value: Decimal): string;
export function decimalText(value: Decimal | null): string | null;
export function decimalText(value: Decimal | null): string | null {
  return value ? value.toString() : null;
}
