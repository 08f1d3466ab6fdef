import type { Cell, Row, SheetData } from './sheet.ts';

/** "8/31/2025", also with a time behind it; with points the day always comes first. */
const SLASHED = /^(\s*)(\d{1,2})\/(\d{1,2})(?=\/(?:\d{4}|\d\d)(?!\d))/;
const MONTHS = 12;

type Order = 'gun' | 'ay' | 'belirsiz';

/** A number above 12 is a day, and proves the order of all dates beside it. */
function orderOf(cells: Iterable<Cell>): Order | null {
  let order: Order | null = null;
  for (const cell of cells) {
    const [, , first, second] = (typeof cell === 'string' && SLASHED.exec(cell)) || [];
    const own = Number(first) > MONTHS ? 'gun' : Number(second) > MONTHS ? 'ay' : null;
    if (own && order && own !== order) return 'belirsiz';
    order ??= own;
  }
  return order;
}

const turned = <Value extends Cell>(cell: Value) =>
  typeof cell === 'string' ? cell.replace(SLASHED, '$1$3/$2') : cell;

/** The dates of one column with the day first, as all readers take them. */
export const withDaysFirst = (dates: readonly string[]): string[] =>
  orderOf(dates) === 'ay' ? dates.map((date) => String(turned(date))) : [...dates];

function* cellsOf(rows: readonly Row[], column?: number): Generator<Cell> {
  for (const row of rows)
    if (column === undefined) yield* row;
    else yield row[column];
}

/** A sheet with the day first in all its dates. A column that proves no order has that of the others. */
export function sheetWithDaysFirst(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const ofSheet = orderOf(cellsOf(rows));
  if (ofSheet !== 'ay' && ofSheet !== 'belirsiz') return sheet;
  const width = rows.reduce((most, row) => Math.max(most, row.length), 0);
  const orders = Array.from({ length: width }, (_, column) => orderOf(cellsOf(rows, column)) ?? ofSheet);
  return {
    ...sheet,
    rows: rows.map((row) => row.map((cell, column) => (orders[column] === 'ay' ? turned(cell) : cell))),
  };
}
