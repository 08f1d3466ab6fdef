import { monthOf, monthRange } from '../../dates/months.ts';

export const FISCAL_PERIOD_STATUSES = ['acik', 'kapali', 'arsiv'] as const;
export type FiscalPeriodStatus = (typeof FISCAL_PERIOD_STATUSES)[number];

export const FISCAL_PERIOD_STATUS_LABELS: Readonly<Record<FiscalPeriodStatus, string>> = {
  acik: 'Açık',
  kapali: 'Kapalı',
  arsiv: 'Arşivde',
};

export const FULL_YEAR_MONTHS = 12;

/** As `donem` in an address: every period, whichever the top bar names. */
export const EVERY_PERIOD = 'hepsi';

export interface PeriodLength {
  /** Only a name: the days say which months they are. */
  year: number;
  interimMonths: number;
}

interface NamedPeriod extends PeriodLength {
  startDate?: string;
  endDate?: string;
}

const monthText = (day: string) => `${day.slice(5, 7)}/${day.slice(0, 4)}`;

/**
 * The standard label of a period: its year, with the length of an interim period. Other days than a calendar year's
 * first months are told: "07/2025–06/2026".
 */
export function formatPeriod({ year, interimMonths, startDate, endDate }: NamedPeriod): string {
  // A new company has earned in fewer months than its period is named for.
  const months =
    startDate && endDate ? monthRange(monthOf(startDate), monthOf(endDate)).length : interimMonths;
  const isWhole = months >= FULL_YEAR_MONTHS;
  const told =
    startDate && endDate && (startDate !== `${year}-01-01` || (isWhole && endDate !== `${year}-12-31`));
  if (told) return [...new Set([monthText(startDate), monthText(endDate)])].join('–');
  return isWhole ? String(year) : `${year} (${months} aylık)`;
}

/** The dates of a period that begins with its calendar year. */
export function periodRange({ year, interimMonths }: PeriodLength): { startDate: string; endDate: string } {
  const lastDay = new Date(Date.UTC(year, interimMonths, 0));
  return { startDate: `${year}-01-01`, endDate: lastDay.toISOString().slice(0, 10) };
}
