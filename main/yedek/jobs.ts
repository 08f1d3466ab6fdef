/*
 * Hands the scheduler two recurring jobs, an automatic backup every 120 minutes and a daily
 * cleanup under the retention rule, and passes on the manager's messages.
 */
import { jobSkipped } from '../jobs/job.ts';
import type { JobScheduler } from '../jobs/scheduler.ts';
import type { BackupManager } from './manager.ts';

export const AUTOMATIC_BACKUP_MINUTES = 120;
const MINUTES_PER_DAY = 24 * 60;

export function registerBackupJobs(scheduler: JobScheduler, backups: BackupManager): void {
  scheduler.register({
    id: 'backup.auto',
    title: 'Otomatik şifreli yedek',
    intervalMinutes: AUTOMATIC_BACKUP_MINUTES,
    async run() {
      const { row, message } = await backups.runAutomaticAsync('otomatik');
      // Without a new row no backup was made, so the run counts as skipped.
      return row ? message : jobSkipped(message);
    },
  });
  scheduler.register({
    id: 'backup.retention',
    title: 'Eski yedeklerin temizlenmesi',
    intervalMinutes: MINUTES_PER_DAY,
    run: () => backups.applyRetention().message,
  });
}
