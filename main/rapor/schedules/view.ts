import type { ScheduledReport } from '#shared/contracts/rapor/schedules.ts';
import type { ReportParams } from '#shared/rapor/params.ts';
import { isScheduleDue, latestOccurrence, nextOccurrence } from '#shared/rapor/schedule.ts';
import { storedJson } from '#shared/wire/parse-json.ts';
import type { ScheduledReportRow } from '../../db/stores/rapor/scheduled-reports.ts';
import { reportRegistry } from '../definitions/registry.ts';

export const EMAIL_SEPARATOR = ',';

export const parseEmailTo = (stored: string | null): string[] =>
  stored?.split(EMAIL_SEPARATOR).filter(Boolean) ?? [];

export const paramsOf = ({ filtersJson }: ScheduledReportRow): ReportParams =>
  storedJson<ReportParams>(filtersJson) ?? {};

const MS_PER_DAY = 24 * 60 * 60_000;

export function isDue(row: ScheduledReportRow, now: Date): boolean {
  const baseline = new Date(row.lastRunAt ?? row.createdAt);
  // A run noted while the computer's clock was far ahead would keep the schedule waiting until that day.
  return baseline.getTime() - now.getTime() > MS_PER_DAY || isScheduleDue(row, baseline, now);
}

export function toScheduledReport(row: ScheduledReportRow, now: Date): ScheduledReport {
  const coming = isDue(row, now) ? latestOccurrence : nextOccurrence;
  return {
    ...row,
    reportTitle: reportRegistry.get(row.reportCode)?.title ?? null,
    params: paramsOf(row),
    emailTo: parseEmailTo(row.emailTo),
    nextRunAt: row.status === 'aktif' ? coming(row, now).toISOString() : null,
  };
}
