import { D, type Decimal, type DecimalInput, HUNDRED } from '../money/decimal.ts';

const TWO_PLACES = 2;
/** As wide as a digit; a hyphen is easily overlooked. */
export const MINUS_SIGN = '−';

/** The minus sign, and the hyphens that word processors and PDF files put in its place. */
const PRINTED_MINUS = /[\u2212\u2010-\u2012\uFE63\uFF0D]/g;

/** A printed or typed number as it is read: with the minus of the keyboard. */
export const withPlainMinus = (text: string): string => text.replace(PRINTED_MINUS, '-');

/** "1234567" gives "1.234.567". */
export function groupThousands(digits: string): string {
  const head = digits.length % 3 || Math.min(digits.length, 3);
  return digits.slice(0, head) + digits.slice(head).replace(/\d{3}/g, '.$&') || '0';
}

/** The digits of a value without its sign; it counts as negative only when it doesn't print as zero. */
export function formatDecimal(value: Decimal, decimals: number): { text: string; negative: boolean } {
  const rounded = value.toDecimalPlaces(decimals);
  const [whole = '', fraction] = rounded.abs().toFixed(decimals).split('.');
  const text = groupThousands(whole) + (fraction ? `,${fraction}` : '');
  return { text, negative: rounded.lessThan(0) };
}

export function formatNumberTR(value: DecimalInput, decimals: number): string {
  const { text, negative } = formatDecimal(D(value), decimals);
  return negative ? MINUS_SIGN + text : text;
}

export const formatRatio = (value: DecimalInput): string => formatNumberTR(value, TWO_PLACES);

const MOST_PLACES = 6;

/** "−0,004" where "0,00" would hide that the value is below zero. */
export function formatSignedRatio(value: DecimalInput): string {
  const ratio = D(value);
  let places = TWO_PLACES;
  while (ratio.lessThan(0) && places < MOST_PLACES && ratio.toDecimalPlaces(places).isZero()) places++;
  return formatNumberTR(ratio, places);
}

/** 0.1234 gives "%12,3". */
export const formatFraction = (fraction: DecimalInput, decimals = 1): string =>
  `%${formatNumberTR(D(fraction).times(HUNDRED), decimals)}`;
