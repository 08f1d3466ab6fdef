import type { TableSection } from '#shared/rapor/document.ts';
import type { FormattedCell } from '#shared/rapor/print/cell-format.ts';
import { distributeWidths, type PreparedTable, prepareTable } from '#shared/rapor/print/table-measure.ts';
import { EMPTY_VALUE } from '#shared/text/display.ts';
import { totalsLabelOf } from './wording.ts';

/** Measures are points. */
export const TABLE_CELL_PADDING = 4;
export const INDENT_STEP_PT = 9;
export const LABEL_COLUMN_SHARE = 0.34;
/** Below this, print can't be read. */
const SMALLEST_FONT = 5.5;
/** A table that has to be parted anyway is parted until it reads well. */
const PARTED_FONT = 7;
const INSET = 8;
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

function tableFontSize(columnCount: number): number {
  if (columnCount <= 4) return 8.5;
  if (columnCount <= 6) return 8;
  return columnCount <= 10 ? 7.5 : 7;
}

/** Columns that stand side by side on a page. */
export interface TablePart extends Pick<PreparedTable, 'columns' | 'aligns' | 'rows' | 'totals'> {
  fontSize: number;
  /** With their padding. */
  widths: number[];
  /** What a column keeps free on its left, so that its texts don't run into the amounts before them. */
  insets: number[];
}

/** `count` runs of nearly equal length, each led by the first column, which names the rows. */
function columnRuns(columnCount: number, count: number): number[][] {
  const others = Array.from({ length: columnCount - 1 }, (_, index) => index + 1);
  const edge = (run: number) => Math.ceil((run * others.length) / count);
  return Array.from({ length: count }, (_, run) => [0, ...others.slice(edge(run), edge(run + 1))]);
}

/**
 * Sets a table into `width`. `leastEms` is what each column needs, in font sizes, to keep its amounts and words
 * whole. Rather than break one, the print shrinks; where that isn't enough, the columns continue in a further part.
 */
export function fitTable(table: PreparedTable, leastEms: readonly number[], width: number): TablePart[] {
  const columnCount = table.columns.length;
  if (!columnCount) return [];
  const indents = table.columns.map(
    (_, index) =>
      table.rows.reduce((most, row) => Math.max(most, row[index]?.indent ?? 0), 0) * INDENT_STEP_PT,
  );
  const insets = table.aligns.map((align, index) =>
    align === 'left' && table.aligns[index - 1] === 'right' ? INSET : 0,
  );
  const textWidth = (run: readonly number[]) => width - run.length * 2 * TABLE_CELL_PADDING;
  const minimums = (run: readonly number[], size: number) =>
    run.map((index) => (leastEms[index] ?? 0) * size + (indents[index] ?? 0) + (insets[index] ?? 0));
  const allFit = (runs: readonly number[][], size: number) =>
    runs.every((run) => minimums(run, size).reduce((sum, least) => sum + least, 0) <= textWidth(run));

  let runs = columnRuns(columnCount, 1);
  if (!allFit(runs, SMALLEST_FONT))
    while (runs.length < columnCount - 1 && !allFit(runs, PARTED_FONT))
      runs = columnRuns(columnCount, runs.length + 1);
  let fontSize = tableFontSize(runs[0]?.length ?? columnCount);
  while (fontSize > SMALLEST_FONT && !allFit(runs, fontSize)) fontSize -= FONT_STEP;

  return runs.map((run) => {
    const pick = <Item>(items: readonly Item[]) => items.filter((_, index) => run.includes(index));
    const inner = distributeWidths(pick(table.charWidths), minimums(run, fontSize), textWidth(run));
    return {
      columns: pick(table.columns),
      aligns: pick(table.aligns),
      rows: table.rows.map(pick),
      totals: table.totals && pick(table.totals),
      fontSize,
      insets: pick(insets),
      widths: inner.map((text) => text + 2 * TABLE_CELL_PADDING),
    };
  });
}
