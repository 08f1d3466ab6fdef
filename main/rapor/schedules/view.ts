import type { ScheduledReport } from '#shared/contracts/rapor/schedules.ts';
import { isScheduleDue, latestOccurrence, nextOccurrence } from '#shared/rapor/schedule.ts';
import type { Db } from '../../db/connection.ts';
import { lastReportOfSchedule } from '../../db/stores/rapor/generated-reports.ts';
import type { ScheduledReportRow } from '../../db/stores/rapor/scheduled-reports.ts';
import type { HandlerContext } from '../../router/context.ts';
import { reportRegistry } from '../definitions/registry.ts';
import { paramsOf, restingReason } from './access.ts';

export const EMAIL_SEPARATOR = ',';

export const parseEmailTo = (stored: string | null): string[] =>
  stored?.split(EMAIL_SEPARATOR).filter(Boolean) ?? [];

const MS_PER_DAY = 24 * 60 * 60_000;

/**
 * Whether something came due since the last run. What is dated far ahead was noted under a wrong clock, or today's clock
 * was set back: then the reports that were made up to now tell of the last run, so that none is sent twice.
 */
export function isDue(db: Db, row: ScheduledReportRow, now: Date): boolean {
  const latest = new Date(now.getTime() + MS_PER_DAY).toISOString();
  const known = [row.createdAt, row.countsFrom, row.lastRunAt, lastReportOfSchedule(db, row.id, latest)];
  const baseline = known
    .filter((at) => at !== null && at <= latest)
    .sort()
    .at(-1);
  return !baseline || isScheduleDue(row, new Date(baseline), now);
}

export function toScheduledReport(
  { db, nowDate: now }: Pick<HandlerContext, 'db' | 'nowDate'>,
  row: ScheduledReportRow,
): ScheduledReport {
  const resting = row.status === 'aktif' ? restingReason(db, row) : null;
  const coming = isDue(db, row, now) ? latestOccurrence : nextOccurrence;
  return {
    ...row,
    reportTitle: reportRegistry.get(row.reportCode)?.title ?? null,
    params: paramsOf(db, row),
    emailTo: parseEmailTo(row.emailTo),
    resting,
    nextRunAt: row.status === 'aktif' && !resting ? coming(row, now).toISOString() : null,
  };
}
