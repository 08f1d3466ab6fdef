// Apart from the periods themselves, which the program reads before its first screen.
import { lawDayWithin } from '#shared/parametre/tax-year.ts';
import {
  type FiscalYear,
  type FiscalYears,
  fiscalYears,
  type TaxQuarter,
} from '#shared/sirket/periods/fiscal-year.ts';
import { FULL_YEAR_MONTHS } from '#shared/sirket/periods/periods.ts';
import type { Db } from '../../connection.ts';
import { type FiscalPeriodRow, findFiscalPeriod, getFiscalPeriod, listFiscalPeriods } from './periods.ts';

/** The company's fiscal years: which one a period or day lies in, what opens it, which quarters it has. */
export const companyYears = (db: Db, companyId: string | null): FiscalYears<FiscalPeriodRow> =>
  fiscalYears(companyId ? listFiscalPeriods(db, companyId) : []);

/** The day whose legal values hold for a period's taxes. */
export const lawDayOfPeriod = (db: Db, period: FiscalPeriodRow): string =>
  lawDayWithin(companyYears(db, period.companyId).fiscalYearOf(period), period.endDate);

/** The same for a record with days of its own. Where those begin before the known fiscal year, they are the year's. */
export function lawDayOfDays(db: Db, companyId: string, { from, to }: { from: string; to: string }): string {
  const { startDate } = companyYears(db, companyId).fiscalYearAt(to);
  return lawDayWithin({ startDate: from < startDate ? from : startDate }, to);
}

/** The fiscal year that a user means by a name: the chosen period's, where that bears it. */
export function namedFiscalYear(
  db: Db,
  companyId: string | null,
  name: number,
  periodId?: string | null,
): FiscalYear {
  const years = companyYears(db, companyId);
  const period = periodId ? getFiscalPeriod(db, periodId) : undefined;
  return period?.companyId === companyId && period?.year === name
    ? years.fiscalYearOf(period)
    : years.numberedFrom(name).yearOf(name);
}

/**
 * The company's periods that are whole fiscal years of a name, however few months they have, in their order. There are
 * two when one that began in January ended early. Archived ones count only when there are no others.
 */
export function periodsOfFiscalYear(db: Db, companyId: string, year: number): FiscalPeriodRow[] {
  const periods = listFiscalPeriods(db, companyId, { includeArchived: true });
  const { closesYear } = fiscalYears(periods);
  const found = periods.filter((period) => period.year === year && closesYear(period));
  const live = found.filter(({ status }) => status !== 'arsiv');
  return (live.length ? live : found).toSorted((a, b) => a.startDate.localeCompare(b.startDate));
}

/** The longest of them. */
export const periodOfFiscalYear = (db: Db, companyId: string, year: number): FiscalPeriodRow | undefined =>
  periodsOfFiscalYear(db, companyId, year)
    .toSorted((a, b) => b.interimMonths - a.interimMonths)
    .at(0);

/** Twelve months ask for the whole fiscal year, which a company's first or last one ends sooner. */
export const findPeriodOfLength = (
  db: Db,
  companyId: string,
  year: number,
  months: number,
): FiscalPeriodRow | undefined =>
  months === FULL_YEAR_MONTHS
    ? periodOfFiscalYear(db, companyId, year)
    : findFiscalPeriod(db, companyId, year, months);

/** The quarters of the fiscal year that a user means by a name; without a company those of the calendar. */
export const taxQuartersOfYear = (
  db: Db,
  companyId: string | null,
  year: number,
  periodId?: string | null,
): TaxQuarter[] => companyYears(db, companyId).taxQuartersOf(namedFiscalYear(db, companyId, year, periodId));
