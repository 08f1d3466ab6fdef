import type { ReportCellRecord } from '#shared/rapor/document.ts';
import { notCalculableCell } from '#shared/rapor/figure-cell.ts';
import type { FigureDto } from '#shared/wire/figure-dto.ts';

const NOTE_LENGTH = 280;

/** A figure as text, for a column whose rows differ in their unit; only one that isn't exact keeps its note. */
export function textCell(
  { value, status, note, notCalculable }: FigureDto,
  write: (value: string) => string,
): ReportCellRecord {
  const shortened = note?.slice(0, NOTE_LENGTH);
  if (notCalculable) return notCalculableCell(shortened);
  const explained = shortened ? { note: shortened } : {};
  if (value === null) return { value, status: 'eksik', ...explained };
  return { value: write(value), status, ...(status !== 'kesin' && explained) };
}
