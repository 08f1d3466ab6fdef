import { addDays, isIsoDate } from '../dates/iso-date.ts';
import type { Decimal } from '../money/decimal.ts';
import { FOLDED_MONTH_NAMES } from '../text/dates.ts';
import { foldChars } from '../text/folding.ts';
import { type NumberCell, parseNumberTR } from '../text/number-cell.ts';
import { moneyCell } from './money-cell.ts';
import { type Cell, cellText } from './sheet.ts';

/** A long list is read column by column, again and again: all cells of some thousand rows are kept. */
const MOST_KEPT = 30_000;
const lastFolded = new Map<string, string>();
const lastRead = new Map<Cell, Readonly<NumberCell>>();

/** Folds headings, codes and document numbers: plain lower-case letters, digits and "%", words apart by one space. */
export function normalizeImportText(value: unknown): string {
  const text = cellText(value);
  const known = lastFolded.get(text);
  if (known !== undefined) return known;
  const folded = foldChars(text)
    // "m²" and "m³" are what a keyboard without them writes as "m2" and "m3".
    .replace(/[²³]/g, (power) => (power === '²' ? '2' : '3'))
    .replace(/[^a-z0-9%]+/g, ' ')
    .replace(/\bk d v\b/g, 'kdv')
    .trim();
  if (lastFolded.size >= MOST_KEPT) lastFolded.clear();
  lastFolded.set(text, folded);
  return folded;
}

/** The number in a list's cell, whichever currency it names: `foreignCurrencyIn` tells that. */
export function readNumber(cell: Cell): NumberCell {
  const known = lastRead.get(cell);
  if (known) return known;
  const read = parseNumberTR(typeof cell === 'boolean' ? String(cell) : moneyCell(cell).amount);
  if (lastRead.size >= MOST_KEPT) lastRead.clear();
  lastRead.set(cell, read);
  return read;
}

/** None where there is no readable one. */
export const amountIn = (cell: Cell): Decimal | null => readNumber(cell).value;

/** 1 January 1970 to 31 December 2099: a smaller number is rather a count or an amount. */
const [FIRST_DAY, LAST_DAY] = [25_569, 73_050];

/** The day that a spreadsheet's number stands for, where its cell isn't formatted as one. */
export const dayNumbered = (cell: Cell): string | null =>
  typeof cell === 'number' && cell >= FIRST_DAY && cell <= LAST_DAY
    ? addDays('1899-12-30', Math.floor(cell))
    : null;

/** As lists say yes without a word. */
export const isTicked = (cell: Cell): boolean => /^[✓✔√☑+]$/.test(cellText(cell));

/** "%20", "KDV 20", "yüzde 20": what is left can be read as a number. */
export const withoutRateWords = (cell: Cell): Cell =>
  typeof cell === 'string' ? cell.replace(/%|kdv|y[üÜuU]zde/gi, '').trim() : cell;

/** From these on, a year of two digits lies in the last century, as in spreadsheets. */
const LAST_CENTURY = 50;
export const wholeYear = (year: number): number => year + (year < LAST_CENTURY ? 2000 : 1900);

/** A year of two digits ends the date; what goes on is a code. */
const DAY_FIRST = /^(\d{1,2})[./-](\d{1,2})[./-](\d{4}(?!\d)|\d\d(?![\d./-]))/;
const YEAR_FIRST = /^(\d{4})([./-])(\d{1,2})\2(\d{1,2})(?!\d)|^((?:19|20)\d\d)(\d\d)(\d\d)$/;
/** Folded. */
const MONTH_NAMED = new RegExp(
  `^(\\d{1,2})[./ -]*(${FOLDED_MONTH_NAMES.map((name) => `${name.slice(0, 3)}(?:${name.slice(3)})?`).join('|')})[./ -]*(\\d{4}|\\d\\d)(?!\\d)`,
);

function partsOf(text: string): (string | number | undefined)[] {
  const [, day, month, year] = DAY_FIRST.exec(text) ?? [];
  if (day) return [year, month, day];
  const [, longYear, , yearsMonth, yearsDay, ...compact] = YEAR_FIRST.exec(text) ?? [];
  if (longYear) return [longYear, yearsMonth, yearsDay];
  if (compact[0]) return compact;
  // Long lists hold more amounts than days: only what names a month is folded.
  if (!/^\d{1,2}[./ -]*\p{L}/u.test(text)) return [];
  const [, ofMonth, name = '', named] = MONTH_NAMED.exec(foldChars(text)) ?? [];
  return [named, FOLDED_MONTH_NAMES.findIndex((full) => full.startsWith(name)) + 1, ofMonth];
}

/** The day in a cell, "2025-03-07", "7.3.25" or "7 Mart 2025", with or without a time behind it. */
export function readDate(cell: Cell): string | null {
  const text = cellText(cell);
  if (!/^\d/.test(text)) return null;
  const [year, month, day] = partsOf(text);
  if (!year) return null;
  const wholeDate = [String(year).length === 2 ? wholeYear(Number(year)) : year, month, day]
    .map((part) => String(part).padStart(2, '0'))
    .join('-');
  return isIsoDate(wholeDate) ? wholeDate : null;
}
