import type { TableSection } from '#shared/reports/document.ts';
import type { FormattedCell } from '#shared/reports/print/cell-format.ts';
import { distributeWidths, type PreparedTable, prepareTable } from '#shared/reports/print/table-measure.ts';
import { EMPTY_VALUE } from '#shared/text/display.ts';
import { totalsLabelOf } from './wording.ts';

/** Measures are points. */
export const TABLE_CELL_PADDING = 4;
export const INDENT_STEP_PT = 9;
export const LABEL_COLUMN_SHARE = 0.34;
/** Below this, print can't be read. */
const SMALLEST_FONT = 5;
const FONT_STEP = 0.5;

/** The table as it is printed: totals only below rows, and named where their first cell is empty. */
export function printedTable(section: TableSection): PreparedTable {
  const table = prepareTable(section);
  if (!table.totals || !table.rows.length) return { ...table, totals: null };
  const totals = table.totals.map((cell, index) =>
    index === 0 && cell.text === EMPTY_VALUE ? { ...cell, text: totalsLabelOf(section) } : cell,
  );
  return { ...table, totals };
}

/** A value that isn't a record's own stands in italics. */
export const isSlanted = ({ missing, status }: FormattedCell): boolean => missing || status === 'tahmini';

export function tableFontSize(columnCount: number): number {
  if (columnCount <= 4) return 8.5;
  if (columnCount <= 6) return 8;
  return columnCount <= 10 ? 7.5 : 7;
}

/**
 * The font size of a table and the widths of its columns with their padding. `leastEms` is what each column needs,
 * in font sizes, to keep its amounts and words whole: the print shrinks before one of them is broken.
 */
export function fitTable(table: PreparedTable, leastEms: readonly number[], width: number) {
  const textWidth = Math.max(0, width - table.columns.length * 2 * TABLE_CELL_PADDING);
  const indents = table.columns.map(
    (_, index) =>
      table.rows.reduce((most, row) => Math.max(most, row[index]?.indent ?? 0), 0) * INDENT_STEP_PT,
  );
  const minimumsAt = (size: number) => leastEms.map((ems, index) => ems * size + (indents[index] ?? 0));
  const fits = (size: number) => minimumsAt(size).reduce((sum, least) => sum + least, 0) <= textWidth;
  let fontSize = tableFontSize(table.columns.length);
  while (fontSize > SMALLEST_FONT && !fits(fontSize)) fontSize -= FONT_STEP;
  const widths = distributeWidths(table.charWidths, minimumsAt(fontSize), textWidth);
  return { fontSize, widths: widths.map((inner) => inner + 2 * TABLE_CELL_PADDING) };
}
