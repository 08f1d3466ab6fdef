import type { Cell, Workbook } from 'exceljs';
import type { ReportColumn, TableSection } from '#shared/rapor/document.ts';
import { columnAlign, type FormattedCell, normalizeCell } from '#shared/rapor/print/cell-format.ts';
import { prepareTable } from '#shared/rapor/print/table-measure.ts';
import { isWideTable } from '../layout/orientation.ts';
import { EMPTY_TABLE_TEXT, sourceLine, totalsLabelOf } from '../layout/wording.ts';
import type { ReportRenderContext } from '../render-context.ts';
import {
  LINE_HEIGHT,
  NOTE_FONT,
  styleHeaderCell,
  styleMissing,
  styleTotalCell,
  writeValueCell,
} from './cells.ts';
import { heightFor } from './cover-blocks.ts';
import { applyPageSetup, freezeFirstRow, headerLeft } from './page-setup.ts';
import { RATIO_UNIT } from './values.ts';

export interface TableSheetInfo {
  sheetName: string;
  heading: string;
  columns: readonly ReportColumn[];
  columnLetters: string[];
  /** The rows of data, without the totals. */
  firstRow: number;
  lastRow: number;
  section: TableSection;
}

const FIRST_ROW = 2;
const HEADER_HEIGHT = 22;
const INDENT_CHARS = 1.5;
const WIDTH = { least: 9, most: 60, spare: 3, unknown: 8 };

/** Excel shows a number that doesn't fit as "####", so the unit that only its format adds is counted too. */
function columnWidth({ weight, type }: ReportColumn, preferred: number | undefined): number {
  const chars = preferred ? preferred / (weight ?? 1) : WIDTH.unknown;
  const unit = type === 'oran' ? RATIO_UNIT.length : 0;
  return Math.min(WIDTH.most, Math.max(WIDTH.least, chars + unit + WIDTH.spare));
}

/** In characters: what a page holds when it is printed at no less than about 8 points. */
const PAGE_CHARS = { upright: 115, turned: 175 };
const NARROWEST_TEXT = 24;

const sumOf = (widths: readonly number[]) => widths.reduce((sum, width) => sum + width, 0);

/** Texts wrap before the whole print shrinks. */
function printableWidths(columns: readonly ReportColumn[], wanted: readonly number[]): number[] {
  const spare = wanted.map((width, index) =>
    (columns[index]?.type ?? 'metin') === 'metin' ? Math.max(0, width - NARROWEST_TEXT) : 0,
  );
  const excess = sumOf(wanted) - PAGE_CHARS.turned;
  const share = excess > 0 ? Math.min(1, excess / (sumOf(spare) || 1)) : 0;
  return wanted.map((width, index) => width - (spare[index] ?? 0) * share);
}

/** Excel fits rows to wrapped texts by itself; others show them over each other, or don't count the indentation. */
const rowHeight = (cells: readonly FormattedCell[], widths: readonly number[]): number =>
  Math.max(
    ...cells.map(({ text, indent = 0 }, index) =>
      heightFor(text, (widths[index] ?? WIDTH.least) - indent * INDENT_CHARS),
    ),
  );

export function writeTableSheet(
  workbook: Workbook,
  section: TableSection,
  sheetName: string,
  heading: string,
  rc: ReportRenderContext,
): TableSheetInfo {
  const { columns, rows } = section;
  const table = prepareTable(section);
  const sheet = workbook.addWorksheet(sheetName);

  const aligns = columns.map(columnAlign);
  /** An amount ends where its column does; a text that begins there would run into it. */
  const isSetOff = (index: number) => aligns[index] === 'left' && aligns[index - 1] === 'right';
  const widths = printableWidths(
    columns,
    columns.map(
      (column, index) => columnWidth(column, table.charWidths[index]) + (isSetOff(index) ? INDENT_CHARS : 0),
    ),
  );
  const setOff = (cell: Cell, index: number) => {
    if (isSetOff(index)) cell.alignment = { ...cell.alignment, indent: (cell.alignment?.indent ?? 0) + 1 };
  };
  let labelLines = 1;
  for (const [index, column] of columns.entries()) {
    const width = widths[index] ?? WIDTH.least;
    sheet.getColumn(index + 1).width = width;
    labelLines = Math.max(labelLines, Math.ceil(column.label.length / (width - WIDTH.spare)));
    const cell = sheet.getCell(1, index + 1);
    cell.value = column.label;
    styleHeaderCell(cell, columnAlign(column));
    setOff(cell, index);
  }
  sheet.getRow(1).height = HEADER_HEIGHT + (labelLines - 1) * LINE_HEIGHT;

  for (const [at, row] of rows.entries()) {
    const shown = table.rows[at] ?? [];
    const height = rowHeight(shown, widths);
    if (height > LINE_HEIGHT) sheet.getRow(FIRST_ROW + at).height = height;
    for (const [index, column] of columns.entries()) {
      const cell = sheet.getCell(FIRST_ROW + at, index + 1);
      writeValueCell(cell, row[column.key], column, shown[index]);
      setOff(cell, index);
    }
  }
  const lastRow = rows.length + 1;
  const totals = rows.length ? section.totals : undefined;
  if (totals)
    for (const [index, column] of columns.entries()) {
      const cell = sheet.getCell(lastRow + 1, index + 1);
      const { value, status } = normalizeCell(totals[column.key]);
      if (index === 0 && value === null && status !== 'eksik') {
        cell.value = totalsLabelOf(section);
        cell.alignment = { horizontal: 'left', vertical: 'top', wrapText: true };
      } else writeValueCell(cell, totals[column.key], column);
      setOff(cell, index);
      styleTotalCell(cell);
    }
  if (!rows.length) {
    const cell = sheet.getCell(FIRST_ROW, 1);
    cell.value = EMPTY_TABLE_TEXT;
    styleMissing(cell);
  }
  if (section.source) {
    // Unwrapped, the line would set the width of the printed page and shrink the table with it.
    const row = lastRow + (totals ? 1 : 0) + 2;
    const text = sourceLine(section.source);
    if (columns.length > 1) sheet.mergeCells(row, 1, row, columns.length);
    const cell = sheet.getCell(row, 1);
    cell.value = text;
    cell.font = NOTE_FONT;
    cell.alignment = { vertical: 'top', wrapText: true };
    sheet.getRow(row).height = heightFor(text, sumOf(widths) || WIDTH.least, NOTE_FONT.size);
  }

  freezeFirstRow(sheet);
  if (rows.length && columns.length)
    sheet.autoFilter = { from: { row: 1, column: 1 }, to: { row: 1, column: columns.length } };
  applyPageSetup(sheet, isWideTable(section) || sumOf(widths) > PAGE_CHARS.upright, rc);
  sheet.pageSetup.printTitlesRow = '1:1';
  sheet.headerFooter.oddHeader = headerLeft(section.heading || section.sheetName || heading);

  const columnLetters = columns.map((_, index) => sheet.getColumn(index + 1).letter);
  return { sheetName, heading, columns, columnLetters, firstRow: FIRST_ROW, lastRow, section };
}
