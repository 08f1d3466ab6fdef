/*
 * Removes log rows of four kinds once their keeping time is over. A run derives one cut-off per
 * log from a single moment, hands each to the prune function of its store within one transaction,
 * and turns the row counts into a message for the user. Counts, cut-offs and message go back to
 * the caller together.
 */
import { formatInteger } from '#shared/text/display.ts';
import { type DatabaseHandle, withTransaction } from '../db/connection.ts';
import { pruneClosedAlerts } from '../db/stores/bildirim/alerts.ts';
import { pruneJobsLog } from '../db/stores/jobs-log.ts';
import { pruneLoginAttempts } from '../db/stores/users/sign-in.ts';
import { pruneBackupLog } from '../db/stores/yedek/backup-log.ts';

const DAY_MS = 86_400_000;

/** How long old log rows are kept. The audit trail and the record history are kept for good. */
export const RETENTION = {
  jobsLogDays: 90,
  loginAttemptsMonths: 12,
  closedAlertsMonths: 12,
  backupLogMonths: 24,
} as const;

/** The same time of day that many calendar months ago, on the month's last day when it is shorter. */
export function monthsBefore(now: Date, months: number): Date {
  const then = new Date(now);
  // The month may only change while the day is 1: 31 March set back by one month would name 31
  // February, which Date carries over into March.
  then.setUTCDate(1);
  // A negative month number rolls into earlier years: January (0) less 12 gives January of the
  // year before.
  then.setUTCMonth(then.getUTCMonth() - months);
  // Day 0 of the following month is the last day of this one. For 31 March 2026 and 1 month that
  // is 28, so the result is 28 February.
  const lastDay = new Date(Date.UTC(then.getUTCFullYear(), then.getUTCMonth() + 1, 0)).getUTCDate();
  then.setUTCDate(Math.min(now.getUTCDate(), lastDay));
  return then;
}

export interface RetentionCutoffs {
  jobsLog: string;
  loginAttempts: string;
  closedAlerts: string;
  backupLog: string;
}

export const retentionCutoffs = (now: Date): RetentionCutoffs => ({
  jobsLog: new Date(now.getTime() - RETENTION.jobsLogDays * DAY_MS).toISOString(),
  loginAttempts: monthsBefore(now, RETENTION.loginAttemptsMonths).toISOString(),
  closedAlerts: monthsBefore(now, RETENTION.closedAlertsMonths).toISOString(),
  backupLog: monthsBefore(now, RETENTION.backupLogMonths).toISOString(),
});

type Removed = Record<keyof RetentionCutoffs, number>;

/** Removes the log rows that are older than their cut-off, all or none. */
export function runRetentionPrune(
  handle: DatabaseHandle,
  now: Date,
): Removed & { cutoffs: RetentionCutoffs; message: string } {
  const { db } = handle;
  const cutoffs = retentionCutoffs(now);
  const removed = withTransaction(handle, () => ({
    jobsLog: pruneJobsLog(db, cutoffs.jobsLog),
    loginAttempts: pruneLoginAttempts(db, cutoffs.loginAttempts),
    closedAlerts: pruneClosedAlerts(db, cutoffs.closedAlerts),
    backupLog: pruneBackupLog(db, cutoffs.backupLog),
  }));
  return { ...removed, cutoffs, message: messageOf(removed) };
}

function messageOf({ jobsLog, loginAttempts, closedAlerts, backupLog }: Removed): string {
  const total = jobsLog + loginAttempts + closedAlerts + backupLog;
  // The periods come from RETENTION, so the text follows when a number there changes.
  if (!total)
    return `Budanacak eski kayıt yok (iş günlüğü ${RETENTION.jobsLogDays} gün, giriş denemeleri ${RETENTION.loginAttemptsMonths} ay, kapanmış uyarılar ${RETENTION.closedAlertsMonths} ay, yedek günlüğü ${RETENTION.backupLogMonths} ay saklanır; denetim izi ve sürüm geçmişi budanmaz).`;
  return `${formatInteger(total)} eski kayıt budandı: iş günlüğü ${formatInteger(jobsLog)}, giriş denemesi ${formatInteger(loginAttempts)}, kapanmış uyarı ${formatInteger(closedAlerts)}, yedek günlüğü ${formatInteger(backupLog)} satır. Denetim izi ve sürüm geçmişi budanmaz.`;
}
