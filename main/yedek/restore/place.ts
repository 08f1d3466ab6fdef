import { join } from 'node:path';
import type { DatabaseSync } from 'node:sqlite';
import { ZvError } from '#shared/errors/zv-error.ts';
import { DATABASE_ENTRY, FILES_ENTRY_FOLDER } from '#workers/backup/format/content.ts';
import type { ReportProgress } from '#workers/serve-task.ts';
import { type AuditEntry, appendAudit } from '../../db/audit/log.ts';
import { type DatabaseHandle, runQuickCheck, withTransaction } from '../../db/connection.ts';
import { systemContext } from '../../db/history/save.ts';
import { initializeDatabase } from '../../db/initialize.ts';
import { nameSqliteError } from '../../db/sqlite-error.ts';
import { revokeActiveRememberTokens } from '../../db/stores/users/sign-in.ts';
import { removePath } from '../../files/held-files.ts';
import { clearDeviceSecret } from '../../users/remember/device-token.ts';
import { columnList } from './columns.ts';
import { KEPT_SETTINGS_SQL, KEPT_TABLES, keepRunsSql } from './kept-data.ts';
import { mergeAuditLog, mergeSalvagedAuditLog } from './merge-audit.ts';
import { mergeRecordHistory } from './merge-history.ts';
import { placeDatabase } from './place-database.ts';
import { placeFiles } from './place-files.ts';
import { salvageLiveData } from './salvage.ts';

/** Who restores and why, as the audit trail keeps it. */
export type RestoreOrder = Pick<AuditEntry, 'userId' | 'username' | 'action' | 'reason'>;

/** The file in the backups folder that holds the data as it was before. */
export interface FormerData {
  fileName: string;
  /** It is the damaged data file itself, not a backup. */
  damaged: boolean;
}

export interface PlaceInput {
  /** What came out of the backup; it is used up. */
  folder: string;
  /** The program's own database, to which nobody else writes meanwhile. */
  live: string;
  filesDir: string;
  restoreId: string;
  now: string;
  order: RestoreOrder;
  backupCreatedAt: string;
  former: FormerData;
}

/**
 * Makes of the restored database what the program is to go on with, then writes it over the live one in one
 * transaction: until that is committed, the live data stays what it was.
 */
export async function placeBackup(input: PlaceInput, report: ReportProgress): Promise<void> {
  const { folder, live, filesDir, now, former } = input;
  report('birlestirme', 0, 1);
  const { handle } = initializeDatabase(join(folder, DATABASE_ENTRY), { clock: () => new Date(now) });
  let addedFiles: string[] = [];
  try {
    // A copy that a power cut damages is thrown away.
    handle.sqlite.exec('PRAGMA synchronous = OFF');
    const readable = former.damaged ? join(folder, 'okunabilen.sqlite') : live;
    const incomplete = former.damaged ? salvageLiveData(live, readable, handle.sqlite) : [];
    handle.sqlite.prepare('ATTACH ? AS canli').run(readable);
    withTransaction(handle, () => mergeLiveData(handle, input, incomplete));
    handle.sqlite.exec('DETACH canli');
    if (runQuickCheck(handle.db).length)
      throw new ZvError(
        'IC_HATA',
        'Yedekteki veri bozuk olduğu için geri yüklenmedi. Başka bir yedek seçin.',
      );
    report('yerlestirme', 0, 1);
    addedFiles = await placeFiles(join(folder, FILES_ENTRY_FOLDER), filesDir, handle.db);
    await placeDatabase(handle.sqlite, live);
  } catch (error) {
    for (const path of addedFiles) await removePath(path);
    throw nameSqliteError(error);
  } finally {
    handle.close();
  }
}

const DAMAGE_NOTE =
  'Veri dosyası bozuk olduğu için doğrulanmış güvenlik kopyası alınamadı; dosya olduğu gibi saklandı. Kayıt geçmişi ve denetim izi okunabildiği kadar birleştirildi.';

/** Ends with the restore's own audit row, which so comes into place with the data or not at all. */
function mergeLiveData(handle: DatabaseHandle, input: PlaceInput, incomplete: readonly string[]): void {
  const { restoreId, now, order, former } = input;
  const { sqlite, db } = handle;
  const history = mergeRecordHistory(sqlite, restoreId);
  const mergeAudit = incomplete.includes('audit_log') ? mergeSalvagedAuditLog : mergeAuditLog;
  const audit = mergeAudit(handle, restoreId, now);
  for (const table of KEPT_TABLES) replaceRows(sqlite, table);
  sqlite.exec(keepRunsSql(now));
  replaceRows(sqlite, 'settings', `WHERE key IN (${KEPT_SETTINGS_SQL})`);
  // The backup may remember a user who has signed out since, or whose rights exceed those of who restores it.
  const repo = systemContext(db, now);
  revokeActiveRememberTokens(repo, {}, 'geri_yukleme');
  clearDeviceSecret(repo);
  appendAudit(db, {
    ...order,
    at: now,
    entityTable: 'backup_log',
    entityId: restoreId,
    after: {
      yedekTarihi: input.backupCreatedAt,
      guvenlikKopyasi: former.fileName,
      gecmis: history,
      denetimIzi: audit,
      ...(former.damaged && { bozukVeri: DAMAGE_NOTE, eksikOkunanlar: incomplete }),
    },
  });
}

function replaceRows(sqlite: DatabaseSync, table: string, where = ''): void {
  const columns = columnList(sqlite, table);
  sqlite.exec(`DELETE FROM main."${table}" ${where};
    INSERT INTO main."${table}" (${columns}) SELECT ${columns} FROM canli."${table}" ${where};`);
}
