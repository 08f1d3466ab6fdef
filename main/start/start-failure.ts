import type { Shell } from '#shell/types.ts';
import { MigrationError } from '../db/migrations/run.ts';
import type { DataPaths } from '../runtime/data-paths.ts';
import type { Logger } from '../runtime/log/logger.ts';
import { showMigrationFailure } from './migration-dialog.ts';

export function logStartFailure(error: unknown, logger: Logger): void {
  logger.error('Program başlatılamadı.', error);
  if (!(error instanceof MigrationError)) return;
  const { kind, detail, backupPath } = error;
  logger.error('Veri tabanı yükseltme ayrıntısı.', { kind, detail, backupPath });
}

/** Tells the user why the program doesn't open; completes when he closes the box. */
export async function showStartFailure(
  error: unknown,
  parts: { shell: Pick<Shell, 'dialogs' | 'openPath'>; paths: DataPaths; logger: Logger },
): Promise<void> {
  if (error instanceof MigrationError) return showMigrationFailure(error, parts);
  const reason = error instanceof Error ? error.message : String(error);
  await parts.shell.dialogs.messageBox({
    kind: 'error',
    title: 'Zevra başlatılamadı',
    message: `${reason}\n\nMevcut kayıtlar silinmedi. Ayrıntı günlük dosyasındadır.`,
    buttons: ['Kapat'],
  });
}
