/*
 * Proves that the newest successful automatic backup can be used: it is opened without a password,
 * closed again, and its file is hashed and compared with the digest in the backup log. A missing
 * record or a failed opening comes back as a result with an error text.
 */
import { createHash } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import { basename } from 'node:path';
import { lastSuccessfulBackup } from '#main/db/stores/yedek/backup-log.ts';
import type { Core } from '#main/start/core.ts';
import { closeBackup } from '#main/yedek/restore/open.ts';

/** Opens the last automatic backup without a password. */
export async function verifyAutoBackup({ database, yonetim }: Core) {
  const row = lastSuccessfulBackup(database.db, { kinds: ['otomatik'] });
  if (!row?.path) return { verified: false, error: 'Otomatik yedek kaydı oluşmadı.' };
  const opened = await yonetim.backups.open(row.path);
  if (!opened) return { verified: false, error: 'Otomatik yedek parolasız açılamadı.' };
  await closeBackup(opened);
  const sha256 = createHash('sha256')
    .update(await readFile(row.path))
    .digest('hex');
  // Both must hold: the manifest names a backup, and the file on disk still has the logged digest.
  return {
    verified: opened.manifest.backupId !== '' && sha256 === row.sha256,
    fileName: basename(row.path),
    sizeBytes: row.sizeBytes,
    keyWrap: row.keyWrap,
    tables: opened.summary.tables.length,
    totalRows: opened.summary.totalRows,
    at: row.at,
  };
}
