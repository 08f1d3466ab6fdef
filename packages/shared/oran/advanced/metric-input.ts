// A ratio's value as a user types it and as it is stored: percentages are stored as fractions.
import { D, decimalText, HUNDRED, ONE, roundTo } from '../../money/decimal.ts';
import { fromMinor } from '../../money/minor.ts';
import { tryParseMoneyText } from '../../text/money-input.ts';
import { holdsSeveralNumbers, parseAmount } from '../../text/number-cell.ts';
import { withPlainMinus } from '../../text/numbers.ts';

const STORED_PLACES = 8;
const SHOWN_PLACES = 6;

/** Without a comma a dot is the decimal point: "1.234" times is little more than one. */
export function normalizeNumber(text: string): string | null {
  if (holdsSeveralNumbers(text)) return null;
  const plain = withPlainMinus(text).replace(/\s/g, '');
  if (/^-?\d+(\.\d+)?$/.test(plain)) return plain;
  return /^-?[\d.]+,\d+$/.test(plain) ? decimalText(parseAmount(plain)) : null;
}

export function toStoredValue(unit: string, text: string): string | null {
  // "250.000" lira is a quarter of a million.
  if (unit === 'TL') {
    const typed = tryParseMoneyText(text, { signed: true });
    return typed.ok && typed.minor !== null ? fromMinor(typed.minor).toFixed() : null;
  }
  const number = normalizeNumber(text);
  return number && roundTo(D(number).dividedBy(unit === '%' ? HUNDRED : ONE), STORED_PLACES).toFixed();
}

export const toDisplayValue = (unit: string, stored: string | null): string =>
  stored === null
    ? ''
    : roundTo(D(stored).times(unit === '%' ? HUNDRED : ONE), SHOWN_PLACES)
        .toFixed()
        .replace('.', ',');

const HINTS: Readonly<Record<string, string>> = {
  '%': 'yüzde olarak yazın (30 = %30)',
  gün: 'gün olarak yazın',
  TL: 'TL olarak yazın',
};

export const unitHint = (unit: string): string => HINTS[unit] ?? 'kat olarak yazın (1,5)';
