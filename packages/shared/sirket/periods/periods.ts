export const FISCAL_PERIOD_STATUSES = ['acik', 'kapali', 'arsiv'] as const;
export type FiscalPeriodStatus = (typeof FISCAL_PERIOD_STATUSES)[number];

export const FISCAL_PERIOD_STATUS_LABELS: Readonly<Record<FiscalPeriodStatus, string>> = {
  acik: 'Açık',
  kapali: 'Kapalı',
  arsiv: 'Arşivde',
};

export const FULL_YEAR_MONTHS = 12;

export interface PeriodLength {
  year: number;
  interimMonths: number;
}

/** The standard label of a period: its year, with the length of an interim period. */
export function formatPeriod({ year, interimMonths }: PeriodLength): string {
  return interimMonths === FULL_YEAR_MONTHS ? String(year) : `${year} (${interimMonths} aylık)`;
}

/** The dates of a period that begins with its calendar year. */
export function periodRange({ year, interimMonths }: PeriodLength): { startDate: string; endDate: string } {
  const lastDay = new Date(Date.UTC(year, interimMonths, 0));
  return { startDate: `${year}-01-01`, endDate: lastDay.toISOString().slice(0, 10) };
}
