/*
 * Turns the results of scheduled jobs into badges and sentences. One table covers both the last
 * result of a job and the status of a single run, so screens word them alike.
 */
import type { Tone } from '#kit/page/tones.ts';
import type { OperationOutput } from '#shared/contracts/registry.ts';
import type { ScheduledJob } from '#shared/contracts/yonetim/system.ts';
import { formatDateTime } from '#shared/text/dates.ts';

/**
 * lastPruneText finds its job by this id; if the job is registered under another, the text says it
 * has not run yet.
 */
export const RETENTION_JOB_ID = 'retention.prune';

type JobRunStatus = ScheduledJob['lastResult'] | OperationOutput<'isler.list'>['runs'][number]['status'];

/**
 * Typed by the union above, so a new result or status needs an entry before the code compiles.
 */
const JOB_RESULT: Readonly<Record<JobRunStatus, { label: string; tone: Tone }>> = {
  basarili: { label: 'Başarılı', tone: 'success' },
  kismen: { label: 'Kısmen başarılı', tone: 'warning' },
  hata: { label: 'Hata', tone: 'danger' },
  atlandi: { label: 'Atlandı', tone: 'neutral' },
  calismadi: { label: 'Henüz çalışmadı', tone: 'neutral' },
  yarim: { label: 'Bitmedi', tone: 'neutral' },
};

export const jobResultBadge = (result: JobRunStatus) => JOB_RESULT[result];

/** When the daily pruning of old logs last ran, and how it ended. */
export function lastPruneText(jobs: readonly ScheduledJob[]): string {
  // A job that is not listed and one that never ran give the same text. The outcome serves only
  // when the job left no message.
  const job = jobs.find(({ id }) => id === RETENTION_JOB_ID);
  if (!job?.lastRunAt) return 'Henüz çalışmadı; günlük saklama budaması açılıştan sonra çalışır.';
  const outcome = job.lastResult === 'hata' ? 'Budama tamamlanamadı.' : 'Budama tamamlandı.';
  return `${formatDateTime(job.lastRunAt)} · ${job.lastMessage ?? outcome}`;
}
