import type { ScheduledReport } from '#shared/contracts/rapor/schedules.ts';
import { isScheduleDue, latestOccurrence, nextOccurrence } from '#shared/rapor/schedule.ts';
import type { ScheduledReportRow } from '../../db/stores/rapor/scheduled-reports.ts';
import type { HandlerContext } from '../../router/context.ts';
import { reportRegistry } from '../definitions/registry.ts';
import { paramsOf, restingReason } from './access.ts';

export const EMAIL_SEPARATOR = ',';

export const parseEmailTo = (stored: string | null): string[] =>
  stored?.split(EMAIL_SEPARATOR).filter(Boolean) ?? [];

const MS_PER_DAY = 24 * 60 * 60_000;

export function isDue(row: ScheduledReportRow, now: Date): boolean {
  const lastRun = row.lastRunAt ?? row.createdAt;
  const baseline = new Date(row.countsFrom && row.countsFrom > lastRun ? row.countsFrom : lastRun);
  // A run noted while the computer's clock was far ahead would keep the schedule waiting until that day.
  return baseline.getTime() - now.getTime() > MS_PER_DAY || isScheduleDue(row, baseline, now);
}

export function toScheduledReport(
  { db, nowDate: now }: Pick<HandlerContext, 'db' | 'nowDate'>,
  row: ScheduledReportRow,
): ScheduledReport {
  const resting = row.status === 'aktif' ? restingReason(db, row) : null;
  const coming = isDue(row, now) ? latestOccurrence : nextOccurrence;
  return {
    ...row,
    reportTitle: reportRegistry.get(row.reportCode)?.title ?? null,
    params: paramsOf(db, row),
    emailTo: parseEmailTo(row.emailTo),
    resting,
    nextRunAt: row.status === 'aktif' && !resting ? coming(row, now).toISOString() : null,
  };
}
