/*
 * Reads a company's fiscal periods and month locks, and decides from both whether a month is
 * closed. Months are compared as yyyy-mm text, so callers may pass a month or a full date. The
 * period lists and the search for a closed period share one sort order, which also decides which
 * period wins when several cover a month.
 */
import { and, asc, desc, eq, inArray, ne, sql } from 'drizzle-orm';
import type { Db } from '../connection.ts';
import { fiscalPeriods, periodLocks } from '../schema/index.ts';

export type FiscalPeriodRow = typeof fiscalPeriods.$inferSelect;
export type PeriodLockRow = typeof periodLocks.$inferSelect;

/**
 * '2025-03-17' and '2025-03' both give '2025-03'.
 */
const monthOf = (monthOrDate: string) => monthOrDate.slice(0, 7);
const longestFirst = [desc(fiscalPeriods.year), desc(fiscalPeriods.interimMonths)];

export function listFiscalPeriods(
  db: Db,
  companyId: string,
  { includeArchived = false }: { includeArchived?: boolean } = {},
): FiscalPeriodRow[] {
  return db
    .select()
    .from(fiscalPeriods)
    .where(
      and(
        eq(fiscalPeriods.companyId, companyId),
        includeArchived ? undefined : ne(fiscalPeriods.status, 'arsiv'),
      ),
    )
    .orderBy(...longestFirst)
    .all();
}

/** Archived periods of the given companies; of all companies without a list. */
export function listArchivedPeriods(db: Db, companyIds?: readonly string[]): FiscalPeriodRow[] {
  // An empty list asks for no company and a missing one for all, so only undefined may drop the
  // condition below.
  if (companyIds?.length === 0) return [];
  return db
    .select()
    .from(fiscalPeriods)
    .where(
      and(eq(fiscalPeriods.status, 'arsiv'), companyIds && inArray(fiscalPeriods.companyId, [...companyIds])),
    )
    .orderBy(asc(fiscalPeriods.companyId), ...longestFirst)
    .all();
}

export function getFiscalPeriod(db: Db, id: string): FiscalPeriodRow | undefined {
  return db.select().from(fiscalPeriods).where(eq(fiscalPeriods.id, id)).get();
}

/** The company's period of a year and length, whatever its status: there is at most one. */
export function findFiscalPeriod(
  db: Db,
  companyId: string,
  year: number,
  interimMonths: number,
): FiscalPeriodRow | undefined {
  return db
    .select()
    .from(fiscalPeriods)
    .where(
      and(
        eq(fiscalPeriods.companyId, companyId),
        eq(fiscalPeriods.year, year),
        eq(fiscalPeriods.interimMonths, interimMonths),
      ),
    )
    .get();
}

/** The closed fiscal period in which a month lies; the longest when several do. */
export function closedFiscalPeriodOf(
  db: Db,
  companyId: string,
  monthOrDate: string,
): FiscalPeriodRow | undefined {
  const month = monthOf(monthOrDate);
  // Text in yyyy-mm form sorts by time, and both ends count: a period from 2025-01-01 to
  // 2025-06-30 contains '2025-06'. If a closed period of 12 months covers it too, the sort puts
  // that one first and get() takes it.
  return db
    .select()
    .from(fiscalPeriods)
    .where(
      and(
        eq(fiscalPeriods.companyId, companyId),
        eq(fiscalPeriods.status, 'kapali'),
        sql`substr(${fiscalPeriods.startDate}, 1, 7) <= ${month}`,
        sql`substr(${fiscalPeriods.endDate}, 1, 7) >= ${month}`,
      ),
    )
    .orderBy(...longestFirst)
    .get();
}

/**
 * A lock row can exist with closed false, so finding one doesn't yet mean that the month is
 * closed.
 */
export function getPeriodLock(db: Db, companyId: string, monthOrDate: string): PeriodLockRow | undefined {
  return db
    .select()
    .from(periodLocks)
    .where(and(eq(periodLocks.companyId, companyId), eq(periodLocks.month, monthOf(monthOrDate))))
    .get();
}

/** Closed by its own lock, or because it lies in a closed fiscal period. */
export function isMonthClosed(db: Db, companyId: string, monthOrDate: string): boolean {
  // The periods are queried only if the month has no closed lock. A lock that is open doesn't
  // reopen a month inside a closed period.
  return (
    getPeriodLock(db, companyId, monthOrDate)?.closed === true ||
    closedFiscalPeriodOf(db, companyId, monthOrDate) !== undefined
  );
}
