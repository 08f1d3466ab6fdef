import type { Cell, Fill, Font } from 'exceljs';
import type { ReportCell, ReportColumn, ValueFormat } from '#shared/rapor/document.ts';
import {
  type CellAlign,
  columnAlign,
  type FormattedCell,
  formatReportCell,
  isNumericType,
  type NormalizedCell,
  normalizeCell,
} from '#shared/rapor/print/cell-format.ts';
import { bareColor, COLORS } from '../layout/style.ts';
import { printableLines } from '../layout/wording.ts';
import { currencyOf, excelDate, excelNumber, numberFormatFor, withMark, withParens } from './values.ts';

/** In points. */
export const LINE_HEIGHT = 15;
export const MAX_ROW_HEIGHT = 409;

export const argb = (color: string): string => `FF${bareColor(color)}`;

const HEADER_TEXT = 'FF13213A';
const HEADER_FILL = argb(COLORS.headerFill);
const TOTAL_FILL = argb(COLORS.totalFill);
const BORDER = argb(COLORS.border);
export const GRAY = argb(COLORS.muted);

/** A font that names no family or size doesn't get the workbook's. */
export const font = (look: Partial<Font>): Partial<Font> => ({ name: 'Calibri', size: 11, ...look });
export const NOTE_FONT = font({ italic: true, size: 9, color: { argb: GRAY } });
const THIN_LINE = { style: 'thin', color: { argb: BORDER } } as const;

const solid = (color: string): Fill => ({ type: 'pattern', pattern: 'solid', fgColor: { argb: color } });

export function styleHeaderCell(cell: Cell, align: CellAlign): void {
  cell.font = font({ bold: true, color: { argb: HEADER_TEXT } });
  cell.fill = solid(HEADER_FILL);
  cell.alignment = { horizontal: align, vertical: 'middle', wrapText: true };
  cell.border = { bottom: THIN_LINE };
}

export function styleTotalCell(cell: Cell): void {
  cell.font = font({ ...cell.font, bold: true });
  cell.fill = solid(TOTAL_FILL);
  cell.border = { top: THIN_LINE };
}

export function styleMissing(cell: Cell): void {
  cell.font = font({ italic: true, color: { argb: GRAY } });
}

export const cellText = (text: string): string => printableLines(text).join('\n');

type CellColumn = ValueFormat & Pick<ReportColumn, 'align'>;

function typedValue(source: NormalizedCell, { type }: CellColumn): Date | number | null {
  if (source.value === null || source.status === 'eksik') return null;
  if (type === 'tarih' || type === 'tarihsaat') return excelDate(String(source.value), type === 'tarihsaat');
  return isNumericType(type) ? excelNumber(source, type) : null;
}

/** A text is stored as a text whatever it begins with, so it can never be taken for a formula. */
function writePlainValueCell(
  cell: Cell,
  source: NormalizedCell,
  shown: FormattedCell,
  column: CellColumn,
): void {
  const wrapText = (column.type ?? 'metin') === 'metin';
  cell.alignment = { horizontal: columnAlign(column), vertical: 'top', wrapText };
  const value = typedValue(source, column);
  cell.value = value ?? (cellText(shown.text) || null);
  if (shown.missing) styleMissing(cell);
  if (value === null) return;
  cell.numFmt = withMark(numberFormatFor(column, currencyOf(source, column)), shown.mark);
  if (typeof value === 'number' && source.status === 'tahmini')
    cell.font = font({ italic: true, color: { argb: argb(COLORS.estimate) } });
}

/** `shown` spares a long table from being formatted twice. */
export function writeValueCell(
  cell: Cell,
  raw: ReportCell,
  column: CellColumn,
  shown = formatReportCell(raw, column),
): void {
  const source = normalizeCell(raw);
  writePlainValueCell(cell, source, shown, column);
  if (source.bold) cell.font = font({ ...cell.font, bold: true });
  if (source.indent) cell.alignment = { ...cell.alignment, indent: source.indent };
  if (source.parens && column.type === 'para' && typeof cell.value === 'number')
    cell.numFmt = withParens(cell.numFmt);
}
