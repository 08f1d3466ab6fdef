import { foldChars } from '../text/folding.ts';

export type Cell = string | number | boolean | null | undefined;
export type Row = readonly Cell[];

/** One worksheet, or a CSV file, as it was read; each row begins at the first column. */
export interface SheetData {
  name: string;
  rows: readonly Row[];
  /** The sheets of the file that were joined to this one. */
  parts?: readonly number[];
  /** Filled rows that a filter or the user hides in the spreadsheet, from 0. */
  hiddenRows?: readonly number[];
}

/** Marks that stand above or below the letter before them. */
const MARK = /[\u0300-\u036f]/;

/** Some programs write "ç" as two characters; the text has them as one. */
export function cellText(cell: unknown): string {
  if (cell === null || cell === undefined) return '';
  const text = String(cell);
  return (MARK.test(text) ? text.normalize('NFC') : text).trim();
}

/** A text value as it is stored: words apart by one space. */
export const normalizeText = (cell: unknown): string => cellText(cell).replace(/\s+/g, ' ');

/** A heading as it is compared: plain lower-case letters, words apart by one space. */
export const normalizeHeader = (cell: unknown): string => foldChars(normalizeText(cell));

export const isEmptyRow = (row: Row): boolean => row.every((cell) => !cellText(cell));

/** "A" for 0, "AA" for 26. */
export function columnLetter(index: number): string {
  const last = String.fromCharCode(65 + (index % 26));
  return index < 26 ? last : columnLetter(Math.floor(index / 26) - 1) + last;
}

/** The columns of the longest row. There may be more rows than a call takes arguments. */
export const widthOf = (rows: readonly Row[]): number =>
  rows.reduce((widest, { length }) => Math.max(widest, length), 0);
