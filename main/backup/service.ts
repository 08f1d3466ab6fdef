/*
 * Connects the backup manager to the scheduler and to two router calls, one for the state of
 * backups and one that takes a backup by hand. Both turn log rows into entries that carry a file
 * name instead of the full path.
 */
import { existsSync } from 'node:fs';
import { basename } from 'node:path';
import { type BackupEntry, yedekCreateNow, yedekStatus } from '#shared/contracts/yedek.ts';
import type { BackupLogRow } from '../db/stores/backup-log.ts';
import type { Router } from '../router/router.ts';
import type { ServiceDeps } from '../services.ts';
import { registerBackupJobs } from './jobs.ts';

export function registerYedekService(router: Router, { yonetim }: ServiceDeps): void {
  const { backups, scheduler } = yonetim;
  registerBackupJobs(scheduler, backups);
  router.handle(yedekStatus, () => {
    const last = backups.lastSuccessful();
    return {
      last: last ? entryOf(last) : null,
      autoEnabled: backups.settings().autoEnabled,
      reminderDue: backups.reminderDue(),
    };
  });
  // The backup is taken in `prepare`, and its log row reaches the handler as the third argument;
  // the handler itself only audits and answers.
  router.handle(
    yedekCreateNow,
    (_input, ctx, row: BackupLogRow) => {
      const entry = entryOf(row);
      ctx.audit({ entityTable: 'backup_log', entityId: row.id, after: { dosya: entry.fileName } });
      return { entry };
    },
    { prepare: () => backups.takeBackup({ kind: 'elle', prefix: 'zevra-yedek' }) },
  );
}

const entryOf = ({ path, fileRemovedAt, ...row }: BackupLogRow): BackupEntry => ({
  ...row,
  fileName: path && basename(path),
  available: path !== null && fileRemovedAt === null && existsSync(path),
});
