/*
 * Deals with an error that kept the program from starting: one function logs it, the other shows
 * the user a single box. The box goes from the special to the general: a failure of the data, then
 * a data folder that is missing, then the error's own text, and the first that fits ends the
 * function. The last box sends the user to the log, which holds the error only if logStartFailure
 * has been called too.
 */
import { existsSync } from 'node:fs';
import { hataKodu } from '#shared/errors/system-errors.ts';
import type { Shell } from '#shell/types.ts';
import { MigrationError } from '../db/migrations/run.ts';
import { openFolder } from '../files/open-folder.ts';
import type { DataPaths } from '../runtime/data-paths.ts';
import type { Logger } from '../runtime/log/logger.ts';
import { describeDataFailure } from './data-failure.ts';

export function logStartFailure(error: unknown, logger: Logger): void {
  logger.error('Program başlatılamadı.', error);
  // Only a migration error has the fields read below; any other is done with the one entry.
  if (!(error instanceof MigrationError)) return;
  const { kind, detail, backupPath } = error;
  logger.error('Veri tabanı yükseltme ayrıntısı.', { kind, detail, backupPath });
}

/** Tells the user why the program doesn't open; completes when he closes the box. */
export async function showStartFailure(
  error: unknown,
  { shell, paths, logger }: { shell: Pick<Shell, 'dialogs' | 'openPath'>; paths: DataPaths; logger: Logger },
): Promise<void> {
  const dataFailure = describeDataFailure(error, paths);
  if (dataFailure) {
    const buttons = ['Yedekler klasörünü aç', 'Günlük klasörünü aç', 'Kapat'];
    const chosen = await shell.dialogs.messageBox({
      ...dataFailure,
      kind: 'error',
      buttons,
      defaultButton: 0,
      cancelButton: 2,
    });
    // The button's index picks the folder: 0 the backups, 1 the logs. Closing gives 2, past the
    // end of the list, so folder is undefined and nothing opens. Buttons and folders must keep the
    // same order.
    const folder = [paths.backupDir, paths.logDir][chosen];
    if (folder) await openFolder(folder, { shell, logger });
    return;
  }
  // Nothing but a missing drive keeps a folder from being made for want of the one above it.
  if (hataKodu(error) === 'ENOENT' && !existsSync(paths.dataDir)) {
    await shell.dialogs.messageBox({
      kind: 'error',
      title: 'Veri klasörü bulunamadı',
      message: `Kayıtlarınızın durduğu klasöre ulaşılamıyor: ${paths.dataDir}`,
      detail:
        'Klasör çıkarılabilir bir diskteyse diski takın, ağdaysa bağlantıyı denetleyin ve programı yeniden açın. Kayıtlarınız silinmedi.',
      buttons: ['Kapat'],
    });
    return;
  }
  // Anything can be thrown in JavaScript, so a value that is no Error is turned into text.
  const reason = error instanceof Error ? error.message : String(error);
  await shell.dialogs.messageBox({
    kind: 'error',
    title: 'Zevra başlatılamadı',
    message: `${reason}\n\nMevcut kayıtlar silinmedi. Ayrıntı günlük dosyasındadır.`,
    buttons: ['Kapat'],
  });
}
