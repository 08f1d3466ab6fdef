import { D, decimalText } from '../money/decimal.ts';
import type { Figure } from '../money/figure.ts';
import { toMinor } from '../money/minor.ts';
import type { FigureDto } from '../wire/figure-dto.ts';
import type { ReportCellRecord } from './document.ts';

/** Says of a value that isn't exact why; an exact one needs no words. */
export function figureNote({ status, note, missing }: Figure | FigureDto): { note?: string } {
  if (status === 'kesin') return {};
  const text = note ?? (missing?.length ? `Eksik kaynaklar: ${missing.join(', ')}.` : undefined);
  return text === undefined ? {} : { note: text };
}

/** "Hesaplanamaz", with its reason below the report. */
export const notCalculableCell = (note?: string | null): ReportCellRecord => ({
  value: null,
  notCalculable: true,
  ...(note && { note }),
});

/** A figure as a report shows it: money in kuruş, anything else as decimal text. */
export function figureCell(figure: Figure | FigureDto, currency?: string): ReportCellRecord {
  const { value, unit, status, note } = figure;
  const shared = { ...figureNote(figure), ...(currency !== undefined && { currency }) };
  if (figure.notCalculable) return notCalculableCell(note);
  if (value === null) return { value, status: 'eksik', ...shared };
  if (unit === 'metin') return { value: String(value), status };
  return { value: unit === 'para' ? toMinor(value) : decimalText(D(value)), status, ...shared };
}
