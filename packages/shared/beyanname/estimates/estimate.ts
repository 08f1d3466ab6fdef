/*
 * Gives the estimates their common shape, either figures with notes or a reason why there are
 * none, and names the span they cover. The span's dates yield a label and a coverage, and the
 * coverage in turn picks the note that tells how far the amounts match a single return.
 */
import { addDays } from '../../dates/iso-date.ts';
import type { Figure } from '../../money/figure.ts';
import { granularityOf, labelOfMonths } from '../../sirket/periods/period-label.ts';
import type { DeclarationKind } from '../kinds.ts';

export interface EstimatePeriod {
  startDate: string;
  endDate: string;
}

/** One month, one calendar quarter, or any other span. */
export type Coverage = 'ay' | 'ceyrek' | 'donem_toplami';

export interface ComputedEstimate {
  durum: 'tamam';
  kind: DeclarationKind;
  periodLabel: string;
  /** In lira, by the kind's total fields. */
  tutarlar: Record<string, Figure>;
  ayrinti: { kapsam: Coverage } & Record<string, unknown>;
  notlar: string[];
}

/** "eksik": the books lack what it is computed from. */
export interface NoEstimate {
  durum: 'uygulanmaz' | 'eksik';
  neden: string;
}

export type Estimate = ComputedEstimate | NoEstimate;

export const doesNotApply = (neden: string): NoEstimate => ({ durum: 'uygulanmaz', neden });
export const lacksSource = (neden: string): NoEstimate => ({ durum: 'eksik', neden });

const monthOf = (date: string) => ({ year: Number(date.slice(0, 4)), month: Number(date.slice(5, 7)) });
/**
 * The day after a month's last day is a first: 2025-02-28 leads to 2025-03-01. Leap years need no
 * care here.
 */
export const endsMonth = (date: string): boolean => addDays(date, 1).endsWith('-01');

export function turetEtiketi({ startDate, endDate }: EstimatePeriod): { label: string; kapsam: Coverage } {
  const wholeMonths = startDate.endsWith('-01') && endsMonth(endDate);
  // A span that doesn't consist of whole months gets an empty label and so ends up under its year:
  // 1 January to 30 March 2025 becomes "2025".
  const label = (wholeMonths && labelOfMonths(monthOf(startDate), monthOf(endDate))) || '';
  const kapsam = granularityOf(label);
  return kapsam === 'ay' || kapsam === 'ceyrek'
    ? { label, kapsam }
    : // A fiscal year bears the name of the calendar year in which it begins.
      { label: startDate.slice(0, 4), kapsam: 'donem_toplami' };
}

const COVERAGE_NOTES: Readonly<Record<Coverage, readonly string[]>> = {
  ay: [],
  ceyrek: ['Tutarlar üç ayın toplamıdır; aylık verilen tek bir beyannameye karşılık gelmez.'],
  donem_toplami: [
    'Tutarlar mizanın kapsadığı bütün ayların toplamıdır; tek bir beyannameye karşılık gelmez.',
  ],
};

/**
 * A copy, so that a caller may add notes of its own without changing the table.
 */
export const kapsamNotu = (kapsam: Coverage): string[] => [...COVERAGE_NOTES[kapsam]];
