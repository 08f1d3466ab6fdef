import { usedValueText } from '#shared/parametre/uses.ts';
import { parseAmount } from '#shared/text/number-cell.ts';

const MOST_DECIMALS = 6;

/** A typed quantity as decimal text; none when it can't be read. "1.200" is a thousand and two hundred. */
export function readDecimalText(text: string): string | null {
  const value = /^\s*\d[\d.,]*\s*$/.test(text) ? parseAmount(text) : null;
  return value && value.decimalPlaces() <= MOST_DECIMALS ? value.toFixed() : null;
}

/** A stored number as it is typed. */
export const typedDecimal = (stored: string | null): string => stored?.replace('.', ',') ?? '';

/** A stored quantity as it is read, with all its decimals. */
export const typedQuantity = (stored: string): string => usedValueText(stored);
