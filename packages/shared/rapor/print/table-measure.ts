import type { ReportColumn, TableSection } from '../document.ts';
import {
  type CellAlign,
  columnAlign,
  type FormattedCell,
  formatReportCell,
  isNumericType,
} from './cell-format.ts';

/** A table as the writers see it; widths are counted in characters. */
export interface PreparedTable {
  columns: readonly ReportColumn[];
  aligns: CellAlign[];
  rows: FormattedCell[][];
  totals: FormattedCell[] | null;
  /** What each column would like to have. */
  charWidths: number[];
  /** Below this a word or a number would be broken. */
  minChars: number[];
}

const LABEL_CAP = 24;
const TEXT_CAP = 48;
const UNIT_CAP = 24;
const LEAST_WIDTH = 4;
const LEAST_UNIT = 3;
/** Labels and totals are bold, which runs wider; in percent, since 10 × 1.1 is no whole number in binary. */
const LABEL_PERCENT = 110;
const TOTAL_PERCENT = 112;

const widened = (chars: number, percent: number) => Math.ceil((chars * percent) / 100);
/** "1.250,00 ₺", "−1,7 puan", "76 / 100" */
const QUANTITY = /^\W*\d[\d.,]*\S*(?: \/ \d+| \S{1,5})?$/u;

/** A number and its unit are read as one. */
export const isQuantity = (text: string): boolean => QUANTITY.test(text);

/** What must stay on one line. */
export const unbrokenParts = (text: string): string[] => (isQuantity(text) ? [text] : text.split(/\s+/));

const longestWord = (text: string) =>
  unbrokenParts(text).reduce((most, word) => Math.max(most, word.length), 0);

function measureColumn(column: ReportColumn, texts: readonly string[], total: string) {
  const numeric = isNumericType(column.type);
  const unit = (text: string) => Math.min(numeric ? text.length : longestWord(text), UNIT_CAP);
  let width = Math.max(
    LEAST_WIDTH,
    Math.min(column.label.length, LABEL_CAP),
    Math.min(total.length, TEXT_CAP),
  );
  let least = Math.max(
    LEAST_UNIT,
    widened(longestWord(column.label), LABEL_PERCENT),
    widened(unit(total), TOTAL_PERCENT),
  );
  for (const text of texts) {
    width = Math.max(width, Math.min(text.length, TEXT_CAP));
    if (text.length > least) least = Math.max(least, unit(text));
  }
  return { width: width * (column.weight ?? 1), least };
}

export function prepareTable(section: TableSection): PreparedTable {
  const { columns } = section;
  const format = (row: TableSection['rows'][number]) =>
    columns.map((column) => formatReportCell(row[column.key], column));
  const rows = section.rows.map(format);
  const totals = section.totals ? format(section.totals) : null;
  const measures = columns.map((column, index) =>
    measureColumn(
      column,
      rows.map((row) => row[index]?.text ?? ''),
      totals?.[index]?.text ?? '',
    ),
  );
  return {
    columns,
    aligns: columns.map(columnAlign),
    rows,
    totals,
    charWidths: measures.map(({ width }) => width),
    minChars: measures.map(({ least }) => least),
  };
}

const sum = (numbers: readonly number[]) => numbers.reduce((total, number) => total + number, 0);

/** Shares `total` in proportion to the preferred widths; no column falls below its minimum while all of them fit. */
export function distributeWidths(
  preferred: readonly number[],
  minimums: readonly number[],
  total: number,
): number[] {
  const least = sum(minimums);
  if (least >= total) return minimums.map((minimum) => (minimum * total) / (least || 1));
  const columns = preferred.map((wish, index) => ({ wish, minimum: minimums[index] ?? 0, width: 0 }));
  let open = columns;
  let pool = total;
  for (;;) {
    const weight = sum(open.map(({ wish }) => wish)) || 1;
    for (const column of open) column.width = (column.wish / weight) * pool;
    const short = open.filter(({ width, minimum }) => width < minimum);
    if (!short.length) return columns.map(({ width }) => width);
    for (const column of short) column.width = column.minimum;
    pool -= sum(short.map(({ minimum }) => minimum));
    open = open.filter((column) => !short.includes(column));
  }
}
