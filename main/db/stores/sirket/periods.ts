import { and, asc, between, desc, eq, gte, lte, or, type SQL, sql } from 'drizzle-orm';
import type { Days } from '#shared/sirket/periods/fiscal-year.ts';
import type { Db } from '../../connection.ts';
import { fiscalPeriods, periodLocks } from '../../schema/index.ts';
import { inList, ofCompanies, unlessArchived } from '../conditions.ts';
import { readOnce } from '../known-until-written.ts';
import { periodColumns, periodMonths } from './period-columns.ts';

export type FiscalPeriodRow = typeof fiscalPeriods.$inferSelect;
export type PeriodLockRow = typeof periodLocks.$inferSelect;

const monthOf = (monthOrDate: string) => monthOrDate.slice(0, 7);
const longestFirst = [desc(fiscalPeriods.year), desc(periodMonths)];

const periodsOnce = readOnce(
  (db, { companyId, includeArchived }: { companyId: string; includeArchived?: boolean | undefined }) =>
    db
      .select(periodColumns)
      .from(fiscalPeriods)
      .where(
        and(eq(fiscalPeriods.companyId, companyId), unlessArchived(fiscalPeriods.status, includeArchived)),
      )
      .orderBy(...longestFirst)
      .all(),
);

export const listFiscalPeriods = (
  db: Db,
  companyId: string,
  { includeArchived }: { includeArchived?: boolean } = {},
): FiscalPeriodRow[] => [...periodsOnce(db, { companyId, includeArchived })];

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

const longestPeriodId = (db: Db, companyId: string, within: SQL | undefined): string | undefined =>
  db
    .select({ id: fiscalPeriods.id })
    .from(fiscalPeriods)
    .where(and(eq(fiscalPeriods.companyId, companyId), unlessArchived(fiscalPeriods.status), within))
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

/** The longest of the closed fiscal periods that keep a month, or a day, from being changed. */
export function closedFiscalPeriodOf(
  db: Db,
  companyId: string,
  monthOrDate: string,
): FiscalPeriodRow | undefined {
  const month = monthOf(monthOrDate);
  const touching = closedBetween(db, month, month, eq(fiscalPeriods.companyId, companyId)).all();
  if (!touching.length || monthOrDate === month) return touching[0];
  // A liquidation may split a month: its own days stay open when the period before it is closed (KVK md. 17).
  return (
    touching.find(contains(monthOrDate)) ??
    (isInOpenPeriod(db, companyId, monthOrDate) ? undefined : touching[0])
  );
}

const contains =
  (day: string) =>
  ({ startDate, endDate }: Days) =>
    startDate <= day && day <= endDate;

const isInOpenPeriod = (db: Db, companyId: string, day: string): boolean =>
  listFiscalPeriods(db, companyId).some((period) => period.status === 'acik' && contains(day)(period));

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
