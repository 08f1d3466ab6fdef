import type { FigureRecord } from '#kit/figures/format-figure.ts';
import type { ExportCell } from '#kit/table/columns.ts';
import { decimalToMinor } from '#shared/money/minor.ts';
import { readDecimal } from '#shared/text/display.ts';

/** What a cell of the report document holds of a note. */
const NOTE_LENGTH = 290;

const missingCell = ({ note, notCalculable }: FigureRecord): ExportCell => ({
  value: null,
  status: 'eksik',
  ...(notCalculable && ({ notCalculable: true } as const)),
  ...(note && { note: note.slice(0, NOTE_LENGTH) }),
});

/** An amount for the export of a table, in kuruş. */
export function moneyExport(figure: FigureRecord): ExportCell {
  const amount = readDecimal(figure.value);
  return amount ? { value: decimalToMinor(amount), status: figure.status } : missingCell(figure);
}

export function numberExport(figure: FigureRecord): ExportCell {
  const number = readDecimal(figure.value);
  return number ? { value: number.toNumber(), status: figure.status } : missingCell(figure);
}

/** For a figure whose value is already written with its unit. */
export const textExport = (figure: FigureRecord): ExportCell =>
  figure.value === null ? missingCell(figure) : { value: String(figure.value), status: figure.status };
