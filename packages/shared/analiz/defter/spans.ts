import type { Days, FiscalYears, PeriodDays } from '../../sirket/periods/fiscal-year.ts';
import { monthNames } from '../../sirket/periods/quarter-names.ts';

/** The parts of a fiscal year for which a book is summed up; each begins with the year, as provisional tax does. */
export const BOOK_SPANS = ['3ay', '6ay', '9ay', 'yil'] as const;
export type BookSpan = (typeof BOOK_SPANS)[number];

/** How a part is named where no period is known yet. */
export const BOOK_SPAN_LABELS: Readonly<Record<BookSpan, string>> = {
  '3ay': 'Ocak–Mart',
  '6ay': 'Ocak–Haziran',
  '9ay': 'Ocak–Eylül',
  yil: 'Yıllık',
};

/** One of them in a certain period. */
export interface BookPart extends Days {
  span: BookSpan;
  label: string;
  /** The provisional-tax period that ends with it. */
  provisionalPeriod: number | null;
  note: string;
}

const YEARLY = 'Yıllık beyannameye esas özet';

/**
 * The parts that end within a period, in their order. Each begins with the fiscal year, also where the period doesn't.
 * The last one always reaches the period's last day: what was earned after the last whole quarter is in no other.
 */
export function bookParts(years: FiscalYears, period: PeriodDays): BookPart[] {
  const year = years.fiscalYearOf(period);
  return years.taxQuartersOf(year).flatMap(({ number, ...quarter }) => {
    if (quarter.startDate > period.endDate || quarter.endDate < period.startDate) return [];
    const isWhole = quarter.endDate <= period.endDate;
    const days = { startDate: year.startDate, endDate: isWhole ? quarter.endDate : period.endDate };
    const isYear = days.endDate === year.endDate;
    const cumulative = number > 1 ? ' (kümülatif)' : '';
    const interim = isWhole ? `${number}. geçici vergi dönemi${cumulative}` : 'Dönemin sonuna kadar';
    return {
      ...days,
      span: BOOK_SPANS[number - 1] ?? 'yil',
      label: isYear ? BOOK_SPAN_LABELS.yil : monthNames(days),
      provisionalPeriod: isWhole ? number : null,
      note: isYear ? YEARLY : interim,
    };
  });
}

export const spanOf = (stored: unknown): BookSpan => BOOK_SPANS.find((span) => span === stored) ?? 'yil';
