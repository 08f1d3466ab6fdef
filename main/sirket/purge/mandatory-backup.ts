/*
 * Writes a backup before a company is deleted and returns it only once the file is found on disk
 * at the reported size. Success and failure each leave a row in the backup log, and a failure is
 * also thrown, so a caller that awaits the result can't go on to delete without a backup. The
 * error the user sees depends on whether the backup service can work without a password.
 */
import { stat } from 'node:fs/promises';
import { ZvError } from '#shared/errors/zv-error.ts';
import { withTransaction } from '../../db/connection.ts';
import { insertBackupLog } from '../../db/stores/yedek/backup-log.ts';
import type { ServiceDeps } from '../../service-deps.ts';
import type { WrittenBackup } from '../../yedek/write-file.ts';

/** Not the prefix of automatic backups: the last copy of a deleted company must not go with the old ones. */
export const BACKUP_PREFIX = 'zevra-sirket-silme-oncesi';

const FAILED_MESSAGE =
  'Silmeden önce zorunlu yedek alınamadı ya da doğrulanamadı; hiçbir kayıt silinmedi. Yönetim > Yedekleme ekranından yedek klasörünü ve disk alanını kontrol edip yeniden deneyin.';

const NO_KEY_STORE_MESSAGE =
  'Silmeden önce zorunlu yedek alınamadı; hiçbir kayıt silinmedi. İşletim sisteminin anahtar deposu kullanılamadığı için yedek şifrelenemiyor; anahtar deposunu (anahtarlık) açıp yeniden deneyin.';

type Parts = Pick<ServiceDeps, 'database' | 'yonetim' | 'logger' | 'emit'>;

/** Backs everything up before the company is deleted; without a backup nothing may be deleted. */
export async function takeMandatoryBackup(
  code: string,
  now: string,
  { database, yonetim, logger, emit }: Parts,
): Promise<WrittenBackup> {
  const { backups } = yonetim;
  // Each row is written in a transaction of its own, apart from the deletion, so the failure row
  // is there even though the call then throws.
  const log = (row: Parameters<typeof insertBackupLog>[1]) =>
    withTransaction(database, () => insertBackupLog(database.db, row));
  let written: WrittenBackup;
  try {
    written = await backups.writeBackupFileAsync({ kind: 'otomatik', prefix: BACKUP_PREFIX });
    await assertOnDisk(written);
  } catch (error) {
    logger.error('Şirket silme öncesi yedek alınamadı.', error);
    log({
      at: now,
      kind: 'otomatik',
      path: backups.backupDir,
      status: 'hata',
      message: `Şirket (${code}) verileriyle birlikte silinmeden önce yedek alınamadı; silme yapılmadı.`,
    });
    throw new ZvError('DOGRULAMA', backups.worksWithoutPassword() ? FAILED_MESSAGE : NO_KEY_STORE_MESSAGE);
  }
  // The log takes the file's own fields without backupId; createdAt serves both as the time of the
  // row and as the time of verification.
  const { backupId: _, createdAt: at, ...file } = written;
  log({
    ...file,
    at,
    verifiedAt: at,
    status: 'tamam',
    message: `Şirket (${code}) verileriyle birlikte silinmeden önce alınan zorunlu yedek.`,
  });
  await backups.repinAuditAnchor();
  emit('backup.completed', { kind: file.kind, at });
  return written;
}

async function assertOnDisk({ path, sizeBytes }: WrittenBackup): Promise<void> {
  // A failed stat becomes null, whose size is undefined and can't equal sizeBytes, so a missing
  // file and a truncated one end in the same error. The caller's catch logs that error and throws
  // its own message instead.
  const found = await stat(path).catch(() => null);
  if (found?.size !== sizeBytes)
    throw new ZvError('DOGRULAMA', 'Yedek dosyası diskte bulunamadı ya da boyutu tutmuyor.');
}
