export interface TgbDates {
  startDate: string | null;
  acceptanceDate: string | null;
  plannedEndDate: string | null;
  extendedEndDate: string | null;
  closeDate: string | null;
  exitDate: string | null;
  cancelDate: string | null;
}

export interface TgbWindow {
  from: string | null;
  to: string | null;
  exitDate: string | null;
}

export const plannedEndOf = ({
  extendedEndDate,
  plannedEndDate,
}: Pick<TgbDates, 'extendedEndDate' | 'plannedEndDate'>): string | null => extendedEndDate ?? plannedEndDate;

/** The days on which the project runs, both ends included. */
export function tgbWindow(dates: TgbDates): TgbWindow {
  const ends = [plannedEndOf(dates), dates.closeDate, dates.exitDate, dates.cancelDate];
  return {
    from: dates.startDate ?? dates.acceptanceDate,
    to: ends.filter((end) => end !== null).sort()[0] ?? null,
    exitDate: dates.exitDate,
  };
}

export const PERIOD_RELATIONS = [
  'proje_oncesi',
  'proje_icinde',
  'proje_sonrasi',
  'cikis_sonrasi',
  'bilinmiyor',
] as const;
export type PeriodRelation = (typeof PERIOD_RELATIONS)[number];
export const PERIOD_RELATION_LABELS: Readonly<Record<PeriodRelation, string>> = {
  proje_oncesi: 'Proje başlamadan önce',
  proje_icinde: 'Proje süresinde',
  proje_sonrasi: 'Proje bittikten sonra',
  cikis_sonrasi: 'Bölgeden çıktıktan sonra',
  bilinmiyor: 'Proje tarihleri eksik',
};

export function periodRelation(date: string, { from, to, exitDate }: TgbWindow): PeriodRelation {
  if (exitDate && date > exitDate) return 'cikis_sonrasi';
  if (!from) return 'bilinmiyor';
  if (date < from) return 'proje_oncesi';
  if (!to) return 'bilinmiyor';
  return date > to ? 'proje_sonrasi' : 'proje_icinde';
}
