import { desc, eq, lt } from 'drizzle-orm';
import type { Db } from '../connection.ts';
import { newId } from '../ids.ts';
import { type JobStatus, jobsLog } from '../schema/index.ts';

export type JobLogRow = typeof jobsLog.$inferSelect;

/** Notes the start of a run and gives the row's id. */
export function startJobLog(db: Db, jobId: string, startedAt: string): string {
  const id = newId();
  db.insert(jobsLog).values({ id, jobId, startedAt }).run();
  return id;
}

export function finishJobLog(
  db: Db,
  id: string,
  outcome: Pick<JobLogRow, 'finishedAt' | 'ok' | 'message' | 'notes'> & { status: JobStatus },
): void {
  db.update(jobsLog).set(outcome).where(eq(jobsLog.id, id)).run();
}

/** The newest runs first. */
export const listJobLogs = (db: Db, limit: number): JobLogRow[] =>
  db.select().from(jobsLog).orderBy(desc(jobsLog.startedAt), desc(jobsLog.id)).limit(limit).all();

/** A run without an end was cut off by the end of the program, or runs now. */
export const jobLogStatusOf = (row: JobLogRow): JobStatus | 'yarim' => row.status ?? 'yarim';

/** Removes the runs that started before the time and tells how many there were. */
export const pruneJobsLog = (db: Db, before: string): number =>
  Number(db.delete(jobsLog).where(lt(jobsLog.startedAt, before)).run().changes);
