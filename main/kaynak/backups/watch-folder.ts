// A source may follow the folder into which its accounting program writes backups.
import { existsSync } from 'node:fs';
import { readdir, stat } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { teknikAyrinti } from '#shared/errors/user-message.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { appendAudit } from '../../db/audit/log.ts';
import { withTransaction } from '../../db/connection.ts';
import { type RepoContext, systemContext } from '../../db/history/save.ts';
import { type DataSourceRow, getDataSource } from '../../db/stores/kaynak/data-sources.ts';
import {
  findActiveBackupBySha,
  listOtherActiveBackups,
  type SourceBackupRow,
} from '../../db/stores/kaynak/source-backups.ts';
import type { KaynakRuntime } from '../runtime.ts';
import { backupOf, optionsOf } from '../sources/source.ts';
import { testConnection } from '../sql/read.ts';
import { discardCopy, dropCopy, localAdminTarget, localSpec } from './copies.ts';
import { inspectBackupFile, sha256File } from './inspect.ts';
import { markDropped, recordCopy, restoreAudit, type TestedCopy } from './record.ts';
import { OtherDatabaseError, restorableFormat, restoreLocalCopy } from './restore.ts';

const REASONS = {
  backup: 'Yedek klasöründen yeni yedek geri yüklendi',
  source: 'Yedek klasörü: kaynak yeni kopyaya bağlandı',
};

async function newestBackupIn(folder: string): Promise<string | null> {
  if (!existsSync(folder)) return null;
  let newest: { path: string; mtimeMs: number } | undefined;
  for (const entry of await readdir(folder, { withFileTypes: true })) {
    if (!entry.isFile() || !/\.(?:bak|zip|rar|7z)$/i.test(entry.name)) continue;
    const path = join(folder, entry.name);
    const { mtimeMs } = await stat(path);
    if (!newest || mtimeMs > newest.mtimeMs) newest = { path, mtimeMs };
  }
  return newest?.path ?? null;
}

function asSystem<Result>(
  { deps }: KaynakRuntime,
  clock: () => Date,
  write: (repo: RepoContext) => Result,
): Result {
  return withTransaction(deps.database, () => write(systemContext(deps.database.db, clock().toISOString())));
}

/** Gives the copies that the source read before. */
function bind(
  runtime: KaynakRuntime,
  repo: RepoContext,
  sourceId: string,
  copy: TestedCopy,
): SourceBackupRow[] {
  const source = getDataSource(repo.db, sourceId);
  if (!source || source.status === 'arsiv')
    throw new ZvError('DOGRULAMA', 'Veri kaynağı arşivde; işlem yapılamaz.');
  const { backup } = recordCopy(runtime, repo, source, copy, REASONS);
  appendAudit(repo.db, {
    at: repo.now,
    userId: null,
    username: 'zamanlayıcı',
    action: 'kaynak.yedekGeriYukle',
    ...restoreAudit(backup, { klasorIzleme: true }),
  });
  return listOtherActiveBackups(repo.db, sourceId, backup.id);
}

async function dropOlder(runtime: KaynakRuntime, clock: () => Date, copies: readonly SourceBackupRow[]) {
  for (const copy of copies.filter(({ mode }) => mode === 'yerel'))
    try {
      await dropCopy(runtime, localAdminTarget(runtime), copy.databaseName);
      asSystem(runtime, clock, (repo) => markDropped(repo, copy, 'Yedek klasörü: eski kopya silindi'));
    } catch (error) {
      runtime.deps.logger.warn(`Eski kopya ${copy.databaseName} silinemedi.`, teknikAyrinti(error));
    }
}

/** Says what happened; nothing when the folder holds nothing new. The source keeps its copy until a good one stands. */
export async function refreshFromWatchFolder(
  runtime: KaynakRuntime,
  source: DataSourceRow,
  clock: () => Date,
): Promise<string | null> {
  const { db } = runtime.deps.database;
  const { watchFolder } = optionsOf(source);
  const filePath =
    watchFolder && source.accessMode === 'yedek_yerel' ? await newestBackupIn(watchFolder) : null;
  if (!filePath) return null;
  const { format, sizeBytes } = await inspectBackupFile(filePath);
  if (!format.supported) return `Klasördeki en yeni dosya tanınmadı (${format.label}).`;
  const sha256 = await sha256File(filePath);
  if (findActiveBackupBySha(db, source.companyId, sha256)) return null;

  const file = { fileName: basename(filePath), sha256, sizeBytes, format: restorableFormat(format) };
  // One folder holds the backups of all firms.
  const onlyDatabase = backupOf(db, source)?.sourceDatabaseName;
  const request = { filePath, format, companionPath: null, label: source.name, stamp: clock().toISOString() };
  let made: string | undefined;
  let older: SourceBackupRow[];
  try {
    const restored = await restoreLocalCopy(runtime, { ...request, onlyDatabase });
    made = restored.databaseName;
    const spec = localSpec(made);
    const test = await testConnection({ runtime }, spec, clock().toISOString());
    if (!test.readOnly) throw new ZvError('DOGRULAMA', test.message);
    older = asSystem(runtime, clock, (repo) =>
      bind(runtime, repo, source.id, { file, restored, spec, test }),
    );
  } catch (error) {
    if (made) await discardCopy(runtime, localAdminTarget(runtime), made);
    if (!(error instanceof OtherDatabaseError)) throw error;
    return `Klasördeki en yeni yedek (${file.fileName}) başka bir veri tabanına ait (${error.message}; beklenen ${onlyDatabase}); geri yüklenmedi.`;
  }
  await dropOlder(runtime, clock, older);
  return `Yeni yedek geri yüklendi: ${file.fileName}.`;
}
