// A month on one page: each thing that it brought or cost has a line of its own, and nothing but its name tells the side.
import { monthOf } from '../../../../dates/months.ts';
import { normalizeImportText, readDate, readNumber } from '../../../../sheets/list-cells.ts';
import { isTotalLabel } from '../../../../sheets/list-total.ts';
import { type Cell, cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { formatMonth } from '../../../../text/dates.ts';
import { BOOK_ENTRY_KIND_DEFS } from '../../entries.ts';
import { BOOK_IMPORT_COLUMN_LABELS } from '../headings/columns.ts';
import { BOOK_IMPORT_DETECTION, layoutOf } from '../headings/layout.ts';
import { withColumns } from '../kinds/kind-column.ts';
import { kindColumns } from '../kinds/kind-columns.ts';
import { kindOfTitle } from '../sheets/sections.ts';
import { monthsEnd, type PeriodDays } from './month-ends.ts';
import { monthNamed, monthOfFile } from './month-of-sheet.ts';
import { linesTurned } from './year-page.ts';

const isAmount = (cell: Cell = null): boolean => readNumber(cell).value !== null;

/** A page has no more things than that: longer lists are of customers or papers. */
const MOST_LINES = 60;

interface Line {
  name: string;
  amount: Cell;
}

/** A row's cells without its number in the list. */
function cellsOf(row: Row): Cell[] {
  const cells = row.filter(cellText);
  return cells.length > 2 && /^\d{1,2}\.?$/.test(cellText(cells[0])) ? cells.slice(1) : cells;
}

/** What a row says of one thing: its name, perhaps with a remark, and one amount. */
function lineOf(row: Row): Line | null {
  const cells = cellsOf(row);
  const [amount = null, another] = cells.filter(isAmount);
  const name = cells
    .filter((cell) => !isAmount(cell))
    .map(cellText)
    .join(' ');
  return name && amount !== null && another === undefined && !cells.some(readDate) ? { name, amount } : null;
}

/** "GİDERLER", alone or over "Tutar" */
const isTitle = (row: Row): boolean => {
  const [title = null, ...others] = row.filter(cellText);
  return !isAmount(title) && (!others.length || (!others.some(isAmount) && kindOfTitle(title) !== null));
};

/** Whether rows are lines of a thing each, with nothing but titles among them. */
function areLines(rows: readonly Row[]): boolean {
  const names = rows.flatMap((row) => lineOf(row)?.name ?? []).map(normalizeImportText);
  return (
    names.length > 1 &&
    new Set(names).size === names.length &&
    rows.every((row) => lineOf(row) !== null || isTitle(row))
  );
}

/** Where each line has its VAT as well, it stays and tells its side in a column of its own. */
function withLinesSided(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headings = rows.slice(0, BOOK_IMPORT_DETECTION.maxScanRows).map(layoutOf);
  const { headerRow = -1, mapping = {} } = headings.find((one) => one.mapping.vat !== undefined) ?? {};
  const { amount = -1, date, kind } = mapping;
  if (amount < 0 || date !== undefined || kind !== undefined) return sheet;
  const lines = rows.slice(headerRow + 1).filter((row) => cellText(row[amount]) && !row.some(isTotalLabel));
  const names = lines.map((row) => cellText(row.slice(0, amount).findLast(cellText)));
  const page = lines.map((row, at) => [names[at], row[amount] ?? null]);
  const turned = names.every(Boolean) ? linesTurned(page, [{ column: 1, name: null }]) : null;
  const kinds = new Map(
    (turned ? kindColumns(turned, 0) : []).map((one) => [lines[one.column - 1], one.kind]),
  );
  if (!turned || !lines.every((row) => kinds.get(row))) return sheet;
  return withColumns(sheet, headerRow, [
    {
      heading: BOOK_IMPORT_COLUMN_LABELS.kind,
      cellOf: (row) => {
        const told = kinds.get(row);
        return told ? BOOK_ENTRY_KIND_DEFS[told].label : undefined;
      },
    },
  ]);
}

/** Several months may stand below each other, each under its own title: “Kasım 2026” */
function monthsBelow(rows: readonly Row[]): Row[][] {
  const isMonth = (row: Row) =>
    row.filter(cellText).length < 3 && !lineOf(row) && monthNamed({ name: '', rows: [row] }, 1) !== null;
  const [, ...further] = rows.flatMap((row, at) => (isMonth(row) ? [at] : []));
  return [0, ...further].map((from, at) => rows.slice(from, further[at]));
}

interface Page {
  above: readonly Row[];
  month: Cell;
  lines: readonly Line[];
}

function pageOf(rows: readonly Row[], fileName: string, period: PeriodDays): Page | null {
  const first = rows.findIndex(lineOf);
  const above = rows.slice(0, first);
  const titles = [...above, ...above.flatMap((row) => row.map((cell) => [cell]))];
  const month = monthNamed({ name: '', rows: titles }, titles.length) ?? monthOfFile(fileName);
  const end = readDate((month && monthsEnd(month, period)) ?? null);
  const lines = rows
    .slice(Math.max(first - 1, 0))
    .map((row) => lineOf(row) ?? { name: cellText(row.find(cellText)), amount: null });
  return end ? { above: above.slice(0, -1), month: formatMonth(monthOf(end)), lines } : null;
}

/** All lines of some months, each where its own month has it, with what it came to in each. */
function linesOf(pages: readonly Page[]): Row[] {
  const names: string[] = [];
  for (const { lines } of pages)
    for (const [at, { name }] of lines.entries())
      if (!names.includes(name)) names.splice(names.indexOf(lines[at - 1]?.name ?? '') + 1, 0, name);
  return names.map((name) => [
    name,
    ...pages.map(({ lines }) => lines.find((line) => line.name === name)?.amount ?? null),
  ]);
}

/** Such pages as the lines of a table of months that they would be: each thing counts on its own side there. */
export function withLinesTurned(sheet: SheetData, fileName: string, period: PeriodDays): SheetData {
  // A total without a side tells nothing of one.
  const months = monthsBelow(sheet.rows.filter((row) => !row.some(isTotalLabel)));
  const below = months.map((rows) => rows.slice(rows.findIndex(lineOf)));
  if (below.some(({ length }) => length > MOST_LINES)) return sheet;
  if (!below.every(areLines)) return withLinesSided(sheet);
  const pages = months.flatMap((rows) => pageOf(rows, fileName, period) ?? []);
  const columns = pages.map(({ month }, at) => ({ column: at + 1, name: month }));
  const turned = pages.length === months.length ? linesTurned(linesOf(pages), columns) : null;
  return turned ? { name: sheet.name, rows: [...(pages[0]?.above ?? []), ...turned] } : sheet;
}
