/*
 * Turns the values of a report into cells with a value and a look. valueCell normalizes the raw
 * value, tries to read a number out of a text column and hands over to cellOf, which writes a real
 * number or date with its format or else the text as shown in print. The header and total cells
 * get fixed looks on top, while setOff works on a finished row, because it has to compare the
 * alignment of neighbours.
 */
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
import type { Cell } from './book/sheet.ts';
import type { Look } from './book/styles.ts';
import {
  currencyOf,
  excelDate,
  excelNumber,
  numberFormatFor,
  withMark,
  withParens,
  writtenNumber,
} from './values.ts';

export const argb = (color: string): string => `FF${bareColor(color)}`;

const BORDER = argb(COLORS.border);
export const GRAY = argb(COLORS.muted);

export const WRAPPED: Look = { vertical: 'top', wrap: true };
export const NOTE_LOOK = { ...WRAPPED, italic: true, size: 9, color: GRAY };
export const MISSING_LOOK: Look = { italic: true, color: GRAY };

export const headerCell = (label: string, align: CellAlign): Cell => ({
  value: label,
  look: {
    bold: true,
    color: 'FF13213A',
    fill: argb(COLORS.headerFill),
    line: { side: 'bottom', style: 'thin', color: BORDER },
    horizontal: align,
    vertical: 'center',
    wrap: true,
  },
});

/** An amount ends where its column does; a text that begins there would run into it. */
export const isSetOff = (aligns: readonly CellAlign[], index: number): boolean =>
  aligns[index] === 'left' && aligns[index - 1] === 'right';

/**
 * Gives a new row and leaves the old cells unchanged. With the alignments right and left, a second
 * cell indented by 2 comes out at 3. Null cells pass through, and the first column stays as it is,
 * having no neighbour on its left.
 */
export const setOff = <Given extends Cell | null>(
  cells: readonly Given[],
  aligns: readonly CellAlign[],
): (Given | Cell)[] =>
  cells.map((cell, index) =>
    cell && isSetOff(aligns, index)
      ? { ...cell, look: { ...cell.look, horizontal: 'left', indent: (cell.look.indent ?? 0) + 1 } }
      : cell,
  );

/**
 * The cell's own look is spread first, so bold, fill and line win over it while its format and
 * alignment remain.
 */
export const totalCell = ({ value, look }: Cell): Cell => ({
  value,
  look: {
    ...look,
    bold: true,
    fill: argb(COLORS.totalFill),
    line: { side: 'top', style: 'thin', color: BORDER },
  },
});

type CellColumn = ValueFormat & Pick<ReportColumn, 'align'>;

/**
 * A null makes cellOf write the shown text instead. That is the way of missing values and of types
 * that are neither date nor number.
 */
function typedValue(source: NormalizedCell, { type }: CellColumn): number | null {
  if (source.value === null || source.status === 'eksik') return null;
  if (type === 'tarih' || type === 'tarihsaat') return excelDate(String(source.value), type === 'tarihsaat');
  return isNumericType(type) ? excelNumber(source, type) : null;
}

/** `shown` spares a long table from being formatted twice. */
export function valueCell(raw: ReportCell, column: CellColumn, shown = formatReportCell(raw, column)): Cell {
  const source = normalizeCell(raw);
  const { type = 'metin' } = column;
  const align = columnAlign(column);
  // Only a string in a text column is tried. If it holds a number, the settings found with it
  // replace the column's, except for the alignment, so the cell still lines up with the texts
  // around it.
  const written =
    type === 'metin' && typeof source.value === 'string' ? writtenNumber(source.value, align) : null;
  return written
    ? cellOf({ ...source, value: written.value }, { ...written, align }, shown)
    : cellOf(source, column, shown);
}

function cellOf(source: NormalizedCell, column: CellColumn, shown: FormattedCell): Cell {
  const value = typedValue(source, column);
  const look: Look = { horizontal: columnAlign(column), vertical: 'top' };
  if ((column.type ?? 'metin') === 'metin') look.wrap = true;
  if (shown.missing) Object.assign(look, MISSING_LOOK);
  if (source.bold) look.bold = true;
  if (source.indent) look.indent = source.indent;
  // Past this point the value is a number, to which a number format applies.
  if (value === null) return { value: shown.text, look };

  const format = withMark(numberFormatFor(column, currencyOf(source, column)), shown.mark);
  // The mark goes in first, so the parentheses are put on a format that already has it.
  look.format = source.parens && column.type === 'para' ? withParens(format) : format;
  if (source.status === 'tahmini' && isNumericType(column.type))
    Object.assign(look, { italic: true, color: argb(COLORS.estimate) });
  return { value, look };
}
