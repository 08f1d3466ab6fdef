import type { AmountScale } from '#shared/analiz/trial-balance.ts';
import type { UploadSessionDto } from '#shared/contracts/belge/yukleme-oturumu.ts';
import type { FiscalPeriod } from '#shared/contracts/sirket/periods.ts';

const FULL_YEAR_MONTHS = 12;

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
}

type ListedPeriod = Pick<FiscalPeriod, 'id' | 'year' | 'interimMonths'>;

/** The whole year that the file speaks of, else the period of the top bar, else the company's first one. */
export const proposedPeriod = (
  periods: readonly ListedPeriod[],
  suggestedYear: number | null,
  selectedId: string | null,
): string | null =>
  periods.find(({ year, interimMonths }) => year === suggestedYear && interimMonths === FULL_YEAR_MONTHS)
    ?.id ??
  selectedId ??
  periods[0]?.id ??
  null;

/** The last period of a spread template that has amounts. */
export const proposedColumn = (
  columns: readonly Pick<UploadSessionDto['spreadPeriods'][number], 'column' | 'filledCount'>[],
): string | null => columns.findLast(({ filledCount }) => filledCount > 0)?.column ?? null;
