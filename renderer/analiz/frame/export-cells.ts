import type { FigureRecord } from '#kit/figures/format-figure.ts';
import type { ExportCell } from '#kit/table/columns.ts';
import { decimalToMinor } from '#shared/money/minor.ts';
import { readDecimal } from '#shared/text/display.ts';

/** What a cell of the report document holds of a note. */
const NOTE_LENGTH = 290;

const missingCell = (note?: string): ExportCell => ({
  value: null,
  status: 'eksik',
  ...(note && { note: note.slice(0, NOTE_LENGTH) }),
});

/** An amount for the export of a table, in kuruş. */
export function moneyExport({ value, status, note }: FigureRecord): ExportCell {
  const amount = readDecimal(value);
  return amount ? { value: decimalToMinor(amount), status } : missingCell(note);
}

export function numberExport({ value, status, note }: FigureRecord): ExportCell {
  const number = readDecimal(value);
  return number ? { value: number.toNumber(), status } : missingCell(note);
}

/** For a figure whose value is already written with its unit. */
export const textExport = ({ value, status, note }: FigureRecord): ExportCell =>
  value === null ? missingCell(note) : { value: String(value), status };
