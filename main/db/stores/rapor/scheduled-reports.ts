import { and, asc } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { scheduledReports } from '../../schema/index.ts';
import { ofCompaniesOrNone, unlessArchived } from '../conditions.ts';

export type ScheduledReportRow = typeof scheduledReports.$inferSelect;

interface ScheduleFilter {
  includeArchived?: boolean;
  /** Schedules of these companies and of none. */
  scope?: readonly string[] | null;
}

export const listScheduledReports = (
  db: Db,
  { includeArchived, scope }: ScheduleFilter = {},
): ScheduledReportRow[] =>
  db
    .select()
    .from(scheduledReports)
    .where(
      and(
        unlessArchived(scheduledReports.status, includeArchived),
        ofCompaniesOrNone(scheduledReports.companyId, scope),
      ),
    )
    .orderBy(asc(scheduledReports.name))
    .all();
