import { isIsoDate } from '../dates/iso-date.ts';
import { foldChars } from '../text/folding.ts';
import { type NumberCell, parseNumberTR } from '../text/number-cell.ts';
import { type Cell, cellText } from './sheet.ts';

/** Folds headings, codes and document numbers: plain lower-case letters, digits and "%", words apart by one space. */
export const normalizeImportText = (value: unknown): string =>
  foldChars(cellText(value))
    .replace(/[^a-z0-9%]+/g, ' ')
    .trim();

export const readNumber = (cell: Cell): NumberCell =>
  parseNumberTR(typeof cell === 'boolean' ? String(cell) : cell);

const TURKISH_DATE = /^(\d{1,2})[./-](\d{1,2})[./-](\d{4})(?!\d)/;

/** The day in a cell, "2025-03-07" or "7.3.2025", with or without a time behind it. */
export function readDate(cell: Cell): string | null {
  const text = cellText(cell);
  const [, day, month, year] = TURKISH_DATE.exec(text) ?? [];
  const date = day && month ? `${year}-${month.padStart(2, '0')}-${day.padStart(2, '0')}` : text.slice(0, 10);
  return isIsoDate(date) ? date : null;
}
