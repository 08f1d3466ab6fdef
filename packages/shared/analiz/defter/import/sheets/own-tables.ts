// Receipts and expenses may be two tables on one sheet, each with headings of its own.
import { type Cell, cellText, type Row, type SheetData, widthOf } from '../../../../sheets/sheet.ts';
import type { BookImportMapping } from '../headings/columns.ts';
import { BOOK_IMPORT_DETECTION, type BookImportLayout, layoutOf } from '../headings/layout.ts';
import { sectionsOf } from './sections.ts';
import { columnsInFirst } from './side-sheets.ts';

const MAYBE_HEADINGS = /tar[iİ]h/i;

/** The rows that name a day's and an amount's column. */
function headingRows(rows: readonly Row[]): BookImportLayout[] {
  return rows.flatMap((row, at) => {
    if (!row.some((cell) => typeof cell === 'string' && MAYBE_HEADINGS.test(cell))) return [];
    const layout = layoutOf(row, at);
    const { date, amount } = layout.mapping;
    const isList = date !== undefined && amount !== undefined;
    return isList && layout.matchedCount >= BOOK_IMPORT_DETECTION.minMatchedColumns ? [layout] : [];
  });
}

const isSame = (a: BookImportMapping, b: BookImportMapping) =>
  a.date === b.date && a.amount === b.amount && a.expenseAmount === b.expenseAmount && a.vat === b.vat;

/** The row at which another list begins whose columns aren't those that are read, from 0. */
export const otherListAt = (
  rows: readonly Row[],
  headerRow: number,
  mapping: BookImportMapping,
): number | undefined =>
  headingRows(rows).find((layout) => layout.headerRow !== headerRow && !isSame(layout.mapping, mapping))
    ?.headerRow;

/** Puts the columns of the later tables under those of the first; titles tell what each holds. */
export function withTablesAligned(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const tables = headingRows(rows);
  const [first, ...others] = tables;
  const { kindAt } = sectionsOf(rows, rows.length);
  if (!first || !others.length || tables.some(({ headerRow }) => !kindAt(headerRow))) return sheet;
  if (others.every(({ mapping }) => isSame(first.mapping, mapping))) return sheet;
  const own = tables.map((table, at) => ({ ...table, rows: rows.slice(0, tables[at + 1]?.headerRow) }));
  const [base] = own;
  if (!base) return sheet;
  const headings: Cell[] = [...(rows[first.headerRow] ?? [])];
  const placed = rows.map((row) => [...row]);
  for (const table of own.slice(1)) {
    const known = { ...base, rows: base.rows.with(first.headerRow, headings) };
    const columns = columnsInFirst(known, table);
    for (const [from, to] of columns) headings[to] ??= rows[table.headerRow]?.[from];
    const until = table.rows.length;
    for (let at = table.headerRow; at < until; at += 1) {
      const row = rows[at] ?? [];
      // A title stands alone in its row, whatever its column.
      if (row.filter(cellText).length < 2) continue;
      const cells = Array.from<Cell>({ length: widthOf([headings, row]) }).fill(null);
      if (at > table.headerRow) for (const [from, to] of columns) cells[to] = row[from];
      placed[at] = cells;
    }
  }
  placed[first.headerRow] = Array.from(headings, (heading) => heading ?? null);
  return { ...sheet, rows: placed };
}
