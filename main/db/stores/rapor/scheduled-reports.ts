import { asc, eq } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { scheduledReports } from '../../schema/index.ts';
import { unlessArchived } from '../conditions.ts';

export type ScheduledReportRow = typeof scheduledReports.$inferSelect;

export const listScheduledReports = (
  db: Db,
  { includeArchived }: { includeArchived?: boolean } = {},
): ScheduledReportRow[] =>
  db
    .select()
    .from(scheduledReports)
    .where(unlessArchived(scheduledReports.status, includeArchived))
    .orderBy(asc(scheduledReports.name))
    .all();

export const listActiveScheduledReports = (db: Db): ScheduledReportRow[] =>
  listScheduledReports(db).filter(({ status }) => status === 'aktif');

/** From now on the schedule is this user's, and runs with his rights. */
export const takeOverSchedule = (db: Db, id: string, userId: string | null): void => {
  db.update(scheduledReports).set({ createdBy: userId }).where(eq(scheduledReports.id, id)).run();
};

/** What came due while the schedule rested is no longer produced. */
export const countScheduleFrom = (db: Db, id: string, countsFrom: string): void => {
  db.update(scheduledReports).set({ countsFrom }).where(eq(scheduledReports.id, id)).run();
};

/** A run is no change of the record: a form that is open meanwhile can still be saved. */
export const markScheduledReportRun = (
  db: Db,
  id: string,
  mark: Pick<ScheduledReportRow, 'lastRunAt' | 'lastResult' | 'lastMessage'>,
): void => {
  db.update(scheduledReports).set(mark).where(eq(scheduledReports.id, id)).run();
};
