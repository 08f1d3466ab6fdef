import { FULL_YEAR_MONTHS } from '../../sirket/periods/periods.ts';

/** The parts of a year for which a book is summed up; each begins in January, as provisional tax does. */
export const BOOK_SPANS = ['3ay', '6ay', '9ay', 'yil'] as const;
export type BookSpan = (typeof BOOK_SPANS)[number];

export interface BookSpanDef {
  label: string;
  /** Calendar months from 1 to 12. */
  fromMonth: number;
  toMonth: number;
  /** The provisional-tax period that ends with the span. */
  provisionalPeriod: number | null;
  note: string;
}

export const BOOK_SPAN_DEFS: Readonly<Record<BookSpan, BookSpanDef>> = {
  '3ay': {
    label: 'Ocak–Mart',
    fromMonth: 1,
    toMonth: 3,
    provisionalPeriod: 1,
    note: '1. geçici vergi dönemi',
  },
  '6ay': {
    label: 'Ocak–Haziran',
    fromMonth: 1,
    toMonth: 6,
    provisionalPeriod: 2,
    note: '2. geçici vergi dönemi (kümülatif)',
  },
  '9ay': {
    label: 'Ocak–Eylül',
    fromMonth: 1,
    toMonth: 9,
    provisionalPeriod: 3,
    note: '3. geçici vergi dönemi (kümülatif)',
  },
  yil: {
    label: 'Yıllık',
    fromMonth: 1,
    toMonth: FULL_YEAR_MONTHS,
    provisionalPeriod: 4,
    note: 'Yıllık beyannameye esas özet',
  },
};

/** A period shorter than a quarter is summed up in the first one: it has no part of its own. */
export function offeredSpans(interimMonths: number): readonly BookSpan[] {
  const whole = BOOK_SPANS.filter((span) => BOOK_SPAN_DEFS[span].toMonth <= interimMonths);
  return whole.length ? whole : ['3ay'];
}

/** The longest span of the period. */
export const defaultSpan = (interimMonths: number): BookSpan => offeredSpans(interimMonths).at(-1) ?? 'yil';

export const spanOf = (stored: unknown): BookSpan => BOOK_SPANS.find((span) => span === stored) ?? 'yil';

const monthKey = (year: number, month: number) => `${year}-${String(month).padStart(2, '0')}`;

/** The months of a span in a year, as "2025-03". */
export function spanMonths(year: number, span: BookSpan): { first: string; last: string; months: string[] } {
  const { fromMonth, toMonth } = BOOK_SPAN_DEFS[span];
  const months = Array.from({ length: toMonth - fromMonth + 1 }, (_, index) =>
    monthKey(year, fromMonth + index),
  );
  return { first: monthKey(year, fromMonth), last: monthKey(year, toMonth), months };
}
