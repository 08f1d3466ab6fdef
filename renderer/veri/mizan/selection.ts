import type { AmountScale } from '#shared/analiz/trial-balance.ts';
import { interimEnd } from '#shared/belge/taninma/spread/cells.ts';
import type { UploadSessionDto } from '#shared/contracts/belge/yukleme-oturumu.ts';
import type { FiscalPeriod } from '#shared/contracts/sirket/periods.ts';
import { fiscalYears } from '#shared/sirket/periods/fiscal-year.ts';

export const SCALE_LABELS: Readonly<Record<AmountScale, string>> = {
  '1': 'Tam tutar (TL)',
  '1000': 'Bin TL',
  '1000000': 'Milyon TL',
};

/** Where the amounts of a source go, and how they are read. */
export interface DraftSelection {
  periodId: string | null;
  scale: AmountScale;
  /** The period of a spread template that is read. */
  spreadColumn: string | null;
  /** To the questions that the file's figures leave open. */
  answers: Readonly<Record<string, string>>;
}

export type BooksOfFile = Pick<UploadSessionDto, 'suggestedYear' | 'titleDates'>;

/** When the amounts of a file end; those of a template in the column that is read. */
export function booksOfFile(
  { spreadPeriods, ...file }: BooksOfFile & Pick<UploadSessionDto, 'spreadPeriods'>,
  spreadColumn: string | null,
): BooksOfFile {
  const read = spreadPeriods.find(({ column }) => column === spreadColumn);
  if (!read) return file;
  const lastDay = interimEnd(read);
  return { suggestedYear: read.year, titleDates: lastDay ? { from: lastDay, to: lastDay } : null };
}

type ListedPeriod = Pick<FiscalPeriod, 'id' | 'year' | 'startDate' | 'endDate'>;

/** The days or the year that the file names don't lie in the period; a year alone may begin in any of its months. */
export function isOutside(
  { titleDates, suggestedYear }: BooksOfFile,
  { startDate, endDate }: Pick<FiscalPeriod, 'startDate' | 'endDate'>,
): boolean {
  if (titleDates) return titleDates.from < startDate || titleDates.to > endDate;
  const year = suggestedYear && String(suggestedYear);
  return Boolean(year) && (startDate.slice(0, 4) > String(year) || endDate.slice(0, 4) < String(year));
}

/**
 * The period of the days that a file names, or the one that holds them; else the whole year that it speaks of, the
 * period of the top bar, the company's first one. None that the file contradicts: its books would replace others.
 */
export function proposedPeriod(
  periods: readonly ListedPeriod[],
  file: BooksOfFile | null,
  selectedId: string | null,
): string | null {
  const { from = '', to = '' } = file?.titleDates ?? {};
  const { closesYear } = fiscalYears(periods);
  const found =
    periods.find(({ startDate, endDate }) => startDate === from && endDate === to) ??
    periods.find(({ endDate }) => endDate === to) ??
    periods.find(({ startDate, endDate }) => startDate <= from && to <= endDate) ??
    periods.find((period) => period.year === file?.suggestedYear && closesYear(period));
  if (found) return found.id;
  const usual = periods.find(({ id }) => id === selectedId) ?? periods[0];
  return usual && !(file && isOutside(file, usual)) ? usual.id : null;
}

/** The last period of a spread template that has amounts. */
export const proposedColumn = (
  columns: readonly Pick<UploadSessionDto['spreadPeriods'][number], 'column' | 'filledCount'>[],
): string | null => columns.findLast(({ filledCount }) => filledCount > 0)?.column ?? null;
