import type { JobStatus } from '../db/schema/index.ts';

/** Why a job runs: the program started, its time has come, or a user asked for it. */
export type JobTrigger = 'baslangic' | 'zamanli' | 'elle';

/** An outcome that a text alone doesn't tell. */
export interface JobStatusValue {
  status: 'basarili' | 'atlandi' | 'kismen';
  /** Shown to everybody. */
  message: string;
  /** Tells of single companies: shown to whom sees them all. */
  notes?: string;
  /** Minutes until the next try, in place of the job's own interval. */
  retryMinutes?: number;
}

/** A text is the message of a success. A job that fails throws. */
export type JobOutcome = string | null | undefined | JobStatusValue;

export interface JobDefinition {
  /** Words joined by dots: "backup.auto". */
  id: string;
  title: string;
  /** The wait from the start of one run to the next. */
  intervalMinutes: number;
  /** Runs once whenever the program starts, however short ago it ran. */
  runAtStartup?: boolean;
  /** Also due once a new day has begun, however short ago it ran. */
  everyNewDay?: boolean;
  /** The wait after a run that did only part of its work. */
  retryIntervalMinutes?: number;
  run(trigger: JobTrigger): JobOutcome | Promise<JobOutcome>;
}

/** The job chose not to do its work this time. */
export const jobSkipped = (message: string, retryMinutes?: number): JobStatusValue => ({
  status: 'atlandi',
  message,
  ...(retryMinutes !== undefined && { retryMinutes }),
});

/** Part of the work failed. */
export const jobPartial = (message: string): JobStatusValue => ({ status: 'kismen', message });

export const isJobStatusValue = (outcome: JobOutcome): outcome is JobStatusValue =>
  typeof outcome === 'object' && outcome !== null;

export interface JobRunResult {
  ok: boolean;
  message: string | null;
  notes?: string;
  status: JobStatus;
}

/** The message of a run as a user may read it. */
export const jobMessageFor = (
  scope: { all: boolean },
  { message, notes }: { message: string | null; notes?: string | null },
): string | null => (scope.all && notes ? `${message ?? ''} ${notes}`.trim() : message);
