// How a company's quarters of provisional tax are called.
import { MONTH_NAMES } from '../../text/dates.ts';
import type { Days, TaxQuarter } from './fiscal-year.ts';

const monthName = (day: string) => MONTH_NAMES[Number(day.slice(5, 7)) - 1] ?? '';

/** "Temmuz–Eylül" */
export const monthNames = ({ startDate, endDate }: Days): string =>
  [...new Set([startDate, endDate].map(monthName))].join('–');

/** "Temmuz–Eylül 2026 (1. dönem)" */
export const taxQuarterText = (quarter: TaxQuarter): string =>
  `${monthNames(quarter)} ${quarter.endDate.slice(0, 4)} (${quarter.number}. dönem)`;

/** The first quarter of a year from July is the calendar's third: its return is named in the company's own words. */
export const titleOfQuarter = (title: string, quarter: TaxQuarter): string =>
  quarter.number === Number(quarter.label.at(-1))
    ? title
    : `Geçici Vergi Beyannamesi ve ödemesi · ${taxQuarterText(quarter)}`;
