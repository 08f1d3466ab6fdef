import { and, asc, eq } from 'drizzle-orm';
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

export const listActiveScheduledReports = (db: Db): ScheduledReportRow[] =>
  listScheduledReports(db).filter(({ status }) => status === 'aktif');

/** A run is no change of the record: a form that is open meanwhile can still be saved. */
export const markScheduledReportRun = (
  db: Db,
  id: string,
  mark: Pick<ScheduledReportRow, 'lastRunAt' | 'lastResult' | 'lastMessage'>,
): void => {
  db.update(scheduledReports).set(mark).where(eq(scheduledReports.id, id)).run();
};
