import { and, asc, between, desc, eq, gte, lte, or, type SQL, sql } from 'drizzle-orm';
import {
  type Days,
  type FiscalYear,
  type FiscalYears,
  fiscalYears,
  type TaxQuarter,
} from '#shared/sirket/periods/fiscal-year.ts';
import { FULL_YEAR_MONTHS } from '#shared/sirket/periods/periods.ts';
import type { Db } from '../../connection.ts';
import { fiscalPeriods, periodLocks } from '../../schema/index.ts';
import { inList, ofCompanies, unlessArchived } from '../conditions.ts';
import { periodColumns, periodMonths } from './period-columns.ts';

export type FiscalPeriodRow = typeof fiscalPeriods.$inferSelect;
export type PeriodLockRow = typeof periodLocks.$inferSelect;

const monthOf = (monthOrDate: string) => monthOrDate.slice(0, 7);
const longestFirst = [desc(fiscalPeriods.year), desc(periodMonths)];

export const listFiscalPeriods = (
  db: Db,
  companyId: string,
  { includeArchived }: { includeArchived?: boolean } = {},
): FiscalPeriodRow[] =>
  db
    .select(periodColumns)
    .from(fiscalPeriods)
    .where(and(eq(fiscalPeriods.companyId, companyId), unlessArchived(fiscalPeriods.status, includeArchived)))
    .orderBy(...longestFirst)
    .all();

/** How many months the companies' periods have, each length once. */
export const periodLengths = (db: Db, companyIds?: readonly string[]): number[] =>
  db
    .selectDistinct({ months: periodMonths })
    .from(fiscalPeriods)
    .where(and(unlessArchived(fiscalPeriods.status), ofCompanies(fiscalPeriods.companyId, companyIds)))
    .all()
    .map(({ months }) => months);

/** Archived periods of the given companies; of all companies without a list. */
export const listArchivedPeriods = (db: Db, companyIds?: readonly string[]): FiscalPeriodRow[] =>
  db
    .select(periodColumns)
    .from(fiscalPeriods)
    .where(and(eq(fiscalPeriods.status, 'arsiv'), ofCompanies(fiscalPeriods.companyId, companyIds)))
    .orderBy(asc(fiscalPeriods.companyId), ...longestFirst)
    .all();

/** Every period of the given companies, archived ones too. */
export const listPeriodsOfCompanies = (db: Db, companyIds: readonly string[]): FiscalPeriodRow[] =>
  db
    .select(periodColumns)
    .from(fiscalPeriods)
    .where(inList(fiscalPeriods.companyId, companyIds))
    .orderBy(...longestFirst)
    .all();

export const findFiscalPeriods = (db: Db, ids: readonly string[]): FiscalPeriodRow[] =>
  db.select(periodColumns).from(fiscalPeriods).where(inList(fiscalPeriods.id, ids)).all();

export const getFiscalPeriod = (db: Db, id: string): FiscalPeriodRow | undefined =>
  db.select(periodColumns).from(fiscalPeriods).where(eq(fiscalPeriods.id, id)).get();

/** The company's fiscal years: which one a period or day lies in, what opens it, which quarters it has. */
export const companyYears = (db: Db, companyId: string | null): FiscalYears<FiscalPeriodRow> =>
  fiscalYears(companyId ? listFiscalPeriods(db, companyId) : []);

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

/** The company's period of exactly these days, an archived one only when there is no other. */
export const findPeriodOfDays = (
  db: Db,
  companyId: string,
  { startDate, endDate }: Days,
): FiscalPeriodRow | undefined =>
  db
    .select(periodColumns)
    .from(fiscalPeriods)
    .where(
      and(
        eq(fiscalPeriods.companyId, companyId),
        eq(fiscalPeriods.startDate, startDate),
        eq(fiscalPeriods.endDate, endDate),
      ),
    )
    .orderBy(eq(fiscalPeriods.status, 'arsiv'))
    .limit(1)
    .get();

/** The company's period of a year's name and a length, an archived one only when there is no other. */
export const findFiscalPeriod = (
  db: Db,
  companyId: string,
  year: number,
  interimMonths: number,
): FiscalPeriodRow | undefined =>
  db
    .select(periodColumns)
    .from(fiscalPeriods)
    .where(
      and(
        eq(fiscalPeriods.companyId, companyId),
        eq(fiscalPeriods.year, year),
        eq(periodMonths, interimMonths),
      ),
    )
    .orderBy(eq(fiscalPeriods.status, 'arsiv'), asc(fiscalPeriods.startDate))
    .limit(1)
    .get();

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

const longestPeriodId = (db: Db, companyId: string, within: SQL | undefined): string | undefined =>
  db
    .select({ id: fiscalPeriods.id })
    .from(fiscalPeriods)
    .where(and(eq(fiscalPeriods.companyId, companyId), within))
    .orderBy(desc(periodMonths))
    .limit(1)
    .get()?.id;

/** The company's period that contains the day: a full year before an interim period. */
export const tarihinDonemKimligi = (db: Db, companyId: string, date: string): string | undefined =>
  longestPeriodId(db, companyId, and(lte(fiscalPeriods.startDate, date), gte(fiscalPeriods.endDate, date)));

export const yilinDonemKimligi = (db: Db, companyId: string, year: number): string | undefined =>
  longestPeriodId(db, companyId, eq(fiscalPeriods.year, year));

/** Closed fiscal periods that touch the months, also those that were archived closed; the longest first. */
const closedBetween = (db: Db, firstMonth: string, lastMonth: string, ofCompany: SQL | undefined) =>
  db
    .select(periodColumns)
    .from(fiscalPeriods)
    .where(
      and(
        ofCompany,
        or(eq(fiscalPeriods.status, 'kapali'), eq(fiscalPeriods.archivedFrom, 'kapali')),
        sql`substr(${fiscalPeriods.startDate}, 1, 7) <= ${lastMonth}`,
        sql`substr(${fiscalPeriods.endDate}, 1, 7) >= ${firstMonth}`,
      ),
    )
    .orderBy(...longestFirst);

/** The closed fiscal period in which a month lies; the longest when several do. */
export function closedFiscalPeriodOf(
  db: Db,
  companyId: string,
  monthOrDate: string,
): FiscalPeriodRow | undefined {
  const month = monthOf(monthOrDate);
  return closedBetween(db, month, month, eq(fiscalPeriods.companyId, companyId)).limit(1).get();
}

export const listClosedPeriods = (db: Db, year: number, companyIds?: readonly string[]): FiscalPeriodRow[] =>
  closedBetween(db, `${year}-01`, `${year}-12`, ofCompanies(fiscalPeriods.companyId, companyIds)).all();

export const getPeriodLock = (db: Db, companyId: string, monthOrDate: string): PeriodLockRow | undefined =>
  db
    .select()
    .from(periodLocks)
    .where(and(eq(periodLocks.companyId, companyId), eq(periodLocks.month, monthOf(monthOrDate))))
    .get();

export const listPeriodLocks = (db: Db, year: number, companyIds?: readonly string[]): PeriodLockRow[] =>
  db
    .select()
    .from(periodLocks)
    .where(
      and(
        between(periodLocks.month, `${year}-01`, `${year}-12`),
        ofCompanies(periodLocks.companyId, companyIds),
      ),
    )
    .orderBy(asc(periodLocks.companyId), asc(periodLocks.month))
    .all();

/** The months that each company closed one by one, oldest first. */
export function closedMonthsOf(db: Db, companyIds: readonly string[]): Map<string, string[]> {
  const locks = db
    .select({ companyId: periodLocks.companyId, month: periodLocks.month })
    .from(periodLocks)
    .where(and(inList(periodLocks.companyId, companyIds), eq(periodLocks.closed, true)))
    .orderBy(asc(periodLocks.month))
    .all();
  const months = new Map(companyIds.map((id): [string, string[]] => [id, []]));
  for (const { companyId, month } of locks) months.get(companyId)?.push(month);
  return months;
}

/** Closed by its own lock, or because it lies in a closed fiscal period. */
export const isMonthClosed = (db: Db, companyId: string, monthOrDate: string): boolean =>
  getPeriodLock(db, companyId, monthOrDate)?.closed === true ||
  closedFiscalPeriodOf(db, companyId, monthOrDate) !== undefined;
