/*
 * Shows the error box for a data file that could not be upgraded or that a newer program wrote,
 * and then opens a folder if the user asks for one. The kind of the failure decides the title, the
 * message and the advice; the number of the pressed button decides the folder. The wording is the
 * same as in data-failure.ts, so a change to one of them leaves the other behind.
 */
import type { Shell } from '#shell/types.ts';
import type { MigrationError } from '../db/migrations/run.ts';
import { openFolder } from '../files/open-folder.ts';
import type { DataPaths } from '../runtime/data-paths.ts';
import type { Logger } from '../runtime/log/logger.ts';

interface DialogParts {
  shell: Pick<Shell, 'dialogs' | 'openPath'>;
  paths: DataPaths;
  logger: Logger;
}

/** Tells the user that the data file can't be opened and where his copies are; completes when he closes the box. */
export async function showMigrationFailure(
  failure: MigrationError,
  { shell, paths, logger }: DialogParts,
): Promise<void> {
  const newerFile = failure.kind === 'bilinmeyen';
  // In the order of the first two buttons, since the number of the button is the index here: 0
  // opens the backups, 1 the logs.
  const folders = [paths.backupDir, paths.logDir];
  const chosen = await shell.dialogs.messageBox({
    kind: 'error',
    title: newerFile ? 'Veri dosyası bu sürümle açılamıyor' : 'Veri tabanı yükseltilemedi',
    message: newerFile
      ? 'Veri dosyası programın daha yeni bir sürümüne ait; kayıtlarınız silinmedi.'
      : 'Veri tabanı yükseltilemedi; kayıtlarınız silinmedi.',
    detail: [
      failure.message,
      ...(failure.backupPath ? [`Yükseltme öncesi kopya: ${failure.backupPath}`] : []),
      newerFile ? adviceForNewerFile(paths) : adviceForFailedUpgrade(paths),
    ].join('\n\n'),
    buttons: ['Yedekler klasörünü aç', 'Günlük klasörünü aç', 'Kapat'],
    defaultButton: 0,
    cancelButton: 2,
  });
  // The close button is 2, past the end of the list, so it gives undefined and no folder is
  // opened.
  const folder = folders[chosen];
  if (folder) await openFolder(folder, { shell, logger });
}

const copyIntoPlace = ({ backupDir, dbPath }: DataPaths) =>
  `${backupDir} klasöründeki "oncesi-" ile başlayan en yeni kopyayı ${dbPath} dosyasının yerine "zevra.sqlite" adıyla koyun`;

const adviceForNewerFile = (paths: DataPaths) =>
  `Programın güncel sürümünü kurup yeniden açın. Bu sürümle çalışmanız gerekiyorsa programı kapatın, ${copyIntoPlace(paths)}. Sorun sürerse günlük dosyasıyla destek isteyin.`;

const adviceForFailedUpgrade = (paths: DataPaths) =>
  `Son yedeğe dönmek için programı kapatın, ${copyIntoPlace(paths)} ve programın önceki sürümünü açın; önceki sürümde Yönetim > Yedekleme ekranından son otomatik yedeğe de dönebilirsiniz. Sorun sürerse günlük dosyasıyla destek isteyin.`;
