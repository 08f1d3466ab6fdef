import type { Option } from '#kit/form/option-select.tsx';
import { type FiscalYears, fiscalYears } from '#shared/sirket/periods/fiscal-year.ts';
import { monthNames } from '#shared/sirket/periods/quarter-names.ts';
import { periodDays, periodLabel } from '#shared/tesvik/yatirim/katki/periods.ts';
import { useAppContext } from '../../../app/context/app-context.ts';

/** A use may be entered late. */
const YEARS_BACK = 5;

/**
 * The periods that the ledger offers: the newest year first, in each the year itself after its quarters. Where they
 * aren't the calendar's, their months are told.
 */
export const periodOptions = (years: FiscalYears, today = new Date()): Option[] =>
  Array.from({ length: YEARS_BACK + 1 }, (_, index) => today.getFullYear() - index).flatMap((year) => {
    const { startDate, endDate } = periodDays(String(year), years);
    const monthsOf = (value: string) => {
      const days = periodDays(value, years);
      return ` (${monthNames(days)} ${days.endDate.slice(0, 4)})`;
    };
    const isCalendar = startDate.slice(0, 4) === endDate.slice(0, 4);
    return [`${year}-Q1`, `${year}-Q2`, `${year}-Q3`, `${year}-Q4`, String(year)].map((value) => ({
      value,
      label: `${periodLabel(value)}${isCalendar ? '' : monthsOf(value)}`,
    }));
  });

export const usePeriodOptions = (): Option[] => periodOptions(fiscalYears(useAppContext().periods));
