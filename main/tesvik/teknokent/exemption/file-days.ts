// Which days of a range the calculation files of a technopark's exemption hold.
import { addDays } from '#shared/dates/iso-date.ts';
import type { TgbCalculationRow } from '../../../db/stores/tesvik/teknokent/records.ts';

/** Both days belong to it. */
export interface DateRange {
  from: string;
  to: string;
}

type ZoneFile = Pick<TgbCalculationRow, 'id' | 'title' | 'periodFrom' | 'periodTo'>;

export const overlaps = (
  { from, to }: DateRange,
  period: Pick<ZoneFile, 'periodFrom' | 'periodTo'>,
): boolean => period.periodFrom <= to && period.periodTo >= from;

/** A quarter's file says again what the year's file already holds. */
export const outermost = <Period extends Pick<ZoneFile, 'id' | 'periodFrom' | 'periodTo'>>(
  files: readonly Period[],
): Period[] =>
  files.filter(
    (file, index) =>
      !files.some(
        (other, place) =>
          other.id !== file.id &&
          other.periodFrom <= file.periodFrom &&
          other.periodTo >= file.periodTo &&
          // Of two for the same days the first listed counts.
          (other.periodFrom < file.periodFrom || other.periodTo > file.periodTo || place < index),
      ),
  );

/** Why a file doesn't stand well beside the others: some of its days count elsewhere, too. */
export function countsTwice(file: ZoneFile, files: readonly ZoneFile[], range: DateRange): string | null {
  if (file.periodFrom < range.from || file.periodTo > range.to)
    return `“${file.title}” hesabı bu dosyanın hesap dönemini aşıyor; dönemi yıla göre düzeltin.`;
  const other = files.find(
    (each) => each.id !== file.id && overlaps({ from: file.periodFrom, to: file.periodTo }, each),
  );
  return other
    ? `“${file.title}” ve “${other.title}” hesaplarının günleri birbirine biniyor; şirketin ortak giderleri iki kez düşülür. Birini düzeltin ya da arşivleyin.`
    : null;
}

/** The days of a range that none of its files holds. */
export function daysWithoutFile(
  { from, to }: DateRange,
  files: readonly Pick<ZoneFile, 'periodFrom' | 'periodTo'>[],
): DateRange[] {
  const gaps: DateRange[] = [];
  let next = from;
  for (const { periodFrom, periodTo } of files.toSorted((a, b) => a.periodFrom.localeCompare(b.periodFrom))) {
    if (periodFrom > next) gaps.push({ from: next, to: addDays(periodFrom, -1) });
    if (periodTo >= next) next = addDays(periodTo, 1);
  }
  return next > to ? gaps : [...gaps, { from: next, to }];
}
