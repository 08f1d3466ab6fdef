import { and, asc, count, desc, eq, isNotNull, lt, sql } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { sgkUsage } from '../../schema/index.ts';
import { inList, same } from '../conditions.ts';

export type SgkUsageRow = typeof sgkUsage.$inferSelect;

export const listSgkUsage = (db: Db, workplaceId: string, periodKey?: string): SgkUsageRow[] =>
  db
    .select()
    .from(sgkUsage)
    .where(and(eq(sgkUsage.workplaceId, workplaceId), same(sgkUsage.periodKey, periodKey)))
    .orderBy(desc(sgkUsage.periodKey), asc(sgkUsage.employeeId))
    .all();

/** The incentive that an employee's declaration of a month used. */
export const declaredIncentive = (db: Db, employeeId: string, periodKey: string): string | null =>
  db
    .select({ usedKey: sgkUsage.usedKey })
    .from(sgkUsage)
    .where(
      and(
        eq(sgkUsage.employeeId, employeeId),
        eq(sgkUsage.periodKey, periodKey),
        eq(sgkUsage.status, 'aktif'),
      ),
    )
    .get()?.usedKey ?? null;

/** For each employee and declared incentive, or none: in how many months before this one, and the last of them. */
export const sumSgkUsageBefore = (db: Db, workplaceId: string, periodKey: string) =>
  db
    .select({
      employeeId: sgkUsage.employeeId,
      usedKey: sgkUsage.usedKey,
      months: count(),
      lastMonth: sql<string>`max(${sgkUsage.periodKey})`,
    })
    .from(sgkUsage)
    // The plus keeps the planner from the index by month, which would read every row's snapshot.
    .where(and(eq(sgkUsage.workplaceId, workplaceId), lt(sql`+${sgkUsage.periodKey}`, periodKey)))
    .groupBy(sgkUsage.employeeId, sgkUsage.usedKey)
    .all();

/** What each declared incentive brought each company in each month, the latest month first. */
export const sumSgkUsageByMonth = (db: Db, companyIds: readonly string[]) =>
  db
    .select({
      companyId: sgkUsage.companyId,
      periodKey: sgkUsage.periodKey,
      usedKey: sql<string>`${sgkUsage.usedKey}`,
      people: count(),
      supportMinor: sql<number | null>`sum(${sgkUsage.accruedSupportMinor})`,
      /** Of them, those without an amount. */
      unknown: sql<number>`sum(${sgkUsage.accruedSupportMinor} IS NULL)`,
    })
    .from(sgkUsage)
    .where(
      and(inList(sgkUsage.companyId, companyIds), isNotNull(sgkUsage.usedKey), eq(sgkUsage.status, 'aktif')),
    )
    .groupBy(sgkUsage.companyId, sgkUsage.periodKey, sgkUsage.usedKey)
    .orderBy(desc(sgkUsage.periodKey), asc(sgkUsage.companyId), asc(sgkUsage.usedKey))
    .all();
