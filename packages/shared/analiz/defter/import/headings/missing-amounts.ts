// A cell among amounts that is empty or holds a word is a missing value, and says nothing against the others of its column.
import { type Decimal, ZERO } from '../../../../money/decimal.ts';
import { normalizeImportText, readDate, readNumber } from '../../../../sheets/list-cells.ts';
import { mayNameTotal, namesTotal } from '../../../../sheets/list-total.ts';
import { type Cell, cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import type { BookImportColumn } from './columns.ts';
import { datedHeadingsOf, matchColumn } from './layout.ts';

const AMOUNTS: readonly (BookImportColumn | undefined)[] = ['amount', 'vat', 'withholding', undefined];

/** "KAPALI", "Tatil", "izinli" */
const isWord = (cell: Cell = null): boolean => /\p{L}/u.test(cellText(cell)) && !/\d/.test(cellText(cell));

/** "2000+1655,25" */
const ADDED = /^\d[\d.,]*(?: ?\+ ?\d[\d.,]*)+$/;

function addedUp(cell: Cell): Cell {
  if (typeof cell !== 'string' || !ADDED.test(cell.trim())) return cell;
  const parts = cell.split('+').map((part) => readNumber(part.trim()).value);
  return parts.every((part) => part !== null)
    ? parts.reduce<Decimal>((sum, part) => sum.plus(part ?? ZERO), ZERO).toNumber()
    : cell;
}

/** Empties the words that stand in the place of a day's amounts, and adds up what was typed as a sum. */
export function withWordsEmptied(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = Array.from(rows[headerRow] ?? []);
  const isDay = (row: Row, at: number) =>
    at > headerRow &&
    row.some((cell) => readDate(cell)) &&
    !row.some((cell) => namesTotal(cell) || mayNameTotal(cell));
  const days = rows.filter(isDay);
  const isOfAmounts = (heading: Cell, column: number): boolean => {
    if (!AMOUNTS.includes(matchColumn(normalizeImportText(heading), true))) return false;
    const cells = days.map((row) => addedUp(row[column] ?? null));
    const isOdd = (cell: Cell, at: number) => isWord(cell) || cell !== days[at]?.[column];
    return (
      cells.some((cell, at) => cellText(cell) && isOdd(cell, at)) &&
      cells.filter((cell) => readNumber(cell).value && !readDate(cell)).length >= cells.filter(isWord).length
    );
  };
  const columns = headings.flatMap((heading, column) => (isOfAmounts(heading, column) ? [column] : []));
  if (headerRow < 0 || !columns.length) return sheet;
  const read = (row: Row): Row =>
    row.map((cell = null, column) => {
      if (!columns.includes(column)) return cell;
      return isWord(cell) ? null : addedUp(cell);
    });
  return { ...sheet, rows: rows.map((row, at) => (isDay(row, at) ? read(row) : row)) };
}
