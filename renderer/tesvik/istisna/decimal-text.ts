import { usedValueText } from '#shared/parametre/uses.ts';

const GROUPED = /^\d{1,3}(\.\d{3})+(,\d{1,6})?$/;
const PLAIN = /^\d+([.,]\d{1,6})?$/;

/** A typed quantity or rate as decimal text; none when it can't be read. "1.200" is a thousand and two hundred. */
export function readDecimalText(text: string): string | null {
  const typed = text.trim();
  if (GROUPED.test(typed)) return typed.replaceAll('.', '').replace(',', '.');
  return PLAIN.test(typed) ? typed.replace(',', '.') : null;
}

/** A stored number as it is typed. */
export const typedDecimal = (stored: string | null): string => stored?.replace('.', ',') ?? '';

/** A stored quantity as it is read, with all its decimals. */
export const typedQuantity = (stored: string): string => usedValueText(stored);
