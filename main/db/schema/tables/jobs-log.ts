import { index, integer, text } from 'drizzle-orm/sqlite-core';
import { idColumn } from '../columns.ts';
import { removableTable } from '../table.ts';

/** How a run of a scheduled job ended. */
export type JobStatus = 'basarili' | 'atlandi' | 'kismen' | 'hata';

/** One row for each run; a run that the program's end cut off has no finish time. */
export const jobsLog = removableTable(
  'jobs_log',
  {
    id: idColumn(),
    jobId: text().notNull(),
    startedAt: text().notNull(),
    finishedAt: text(),
    ok: integer({ mode: 'boolean' }),
    message: text(),
    /** What the message leaves out: it tells of single companies. */
    notes: text(),
    status: text().$type<JobStatus>(),
  },
  (t) => [index('jobs_log_started_idx').on(t.startedAt)],
);
