/*
 * Keeps the headings and the cells of a job's row together, so that the tables which list jobs
 * agree.
 */
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { ScheduledJob } from '#shared/contracts/yonetim/system.ts';
import { formatDateTime } from '#shared/text/dates.ts';
import { jobResultBadge } from './job-texts.ts';

/**
 * In the order of the cells below; change both together. A table with more columns appends its
 * own.
 */
export const JOB_HEADERS = ['İş', 'Son çalışma', 'Sonuç', 'Açıklama'] as const;

/** What a job's row tells under these headings. */
export const JobCells = ({ title, lastRunAt, lastResult, lastMessage }: ScheduledJob) => (
  <>
    <th scope="row">{title}</th>
    <td className="whitespace-nowrap tabular-nums">{formatDateTime(lastRunAt)}</td>
    <td>
      <StatusBadge {...jobResultBadge(lastResult)} />
    </td>
    <td className="text-muted">{lastMessage}</td>
  </>
);
