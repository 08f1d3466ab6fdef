// The tax calendar holds the deadlines of calendar years; a company may close its year in another month.
import { monthOf } from '../dates/months.ts';
import { TAKVIM_VERGI_TURLERI } from '../parametre/seeds/calendar.ts';
import { ofisTaxKey } from '../parametre/tax-deadline.ts';
import { yearlyReturnDue } from '../sirket/companies/return-due.ts';
import type { FiscalYears, PeriodDays } from '../sirket/periods/fiscal-year.ts';
import { FULL_YEAR_MONTHS } from '../sirket/periods/periods.ts';
import { formatDateTR } from '../text/dates.ts';

interface CalendarRow {
  taxType: string;
  periodLabel: string | null;
  dueDate: string;
}

const CORPORATE_TAX = ofisTaxKey(TAKVIM_VERGI_TURLERI.kurumlar);

/** Whether the deadlines of calendar years are the company's, too. */
export const closesWithCalendar = (years: FiscalYears, period: PeriodDays): boolean =>
  Number(years.fiscalYearOf(period).endDate.slice(5, 7)) === FULL_YEAR_MONTHS;

/** The company's day of a row: that of a corporate tax return counts from the end of the year that it declares. */
export function onOwnDay<Row extends CalendarRow>(row: Row, years: FiscalYears): Row {
  const [name] = /\b\d{4}\b/.exec(row.periodLabel ?? '') ?? [];
  if (!name || ofisTaxKey(row.taxType) !== CORPORATE_TAX) return row;
  const { endDate } = years.numberedFrom(Number(name)).yearOf(Number(name));
  if (monthOf(endDate) === `${name}-${FULL_YEAR_MONTHS}`) return row;
  return { ...row, dueDate: yearlyReturnDue(endDate, 'AS') };
}

export const onOwnDays = <Row extends CalendarRow>(rows: readonly Row[], years: FiscalYears): Row[] =>
  rows.map((row) => onOwnDay(row, years)).toSorted((a, b) => a.dueDate.localeCompare(b.dueDate));

/** What a company's calendar says of the days on which it differs from the others'; nothing when it doesn't. */
export function ownDaysNote(rows: readonly CalendarRow[], years: FiscalYears): string {
  const moved = rows.flatMap((row) => {
    const { dueDate } = onOwnDay(row, years);
    return dueDate === row.dueDate ? [] : `${row.periodLabel} için ${formatDateTR(dueDate)}`;
  });
  return moved.length
    ? ` Hesap dönemi takvim yılı olmadığından kurumlar vergisinin son günü dönemin kapandığı aydan sayıldı (KVK md. 14): ${[...new Set(moved)].join(', ')}.`
    : '';
}
