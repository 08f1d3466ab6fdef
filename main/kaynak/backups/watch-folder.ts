// A source may follow the folder into which its accounting program writes backups.
import { existsSync } from 'node:fs';
import { readdir, stat } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { teknikAyrinti } from '#shared/errors/user-message.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { foldName } from '#shared/kaynak/company-code.ts';
import { yedekAdiCoz } from '#shared/kaynak/kunye/yedek-adlari.ts';
import { appendAudit } from '../../db/audit/log.ts';
import { withTransaction } from '../../db/connection.ts';
import { findById, type RepoContext, systemContext } from '../../db/history/save.ts';
import { dataSources } from '../../db/schema/index.ts';
import type { DataSourceRow } from '../../db/stores/kaynak/data-sources.ts';
import {
  findActiveBackupBySha,
  listOtherActiveBackups,
  type SourceBackupRow,
} from '../../db/stores/kaynak/source-backups.ts';
import type { KaynakRuntime } from '../runtime.ts';
import { backupOf, optionsOf } from '../sources/source.ts';
import { testConnection } from '../sql/read.ts';
import { discardCopy, dropCopy, keepCopy, localAdminTarget, localSpec } from './copies.ts';
import { inspectBackupFile, sha256File } from './inspect.ts';
import { markDropped, recordCopy, restoreAudit, type TestedCopy } from './record.ts';
import { restorableFormat, restoreLocalCopy, UnfitBackupError } from './restore.ts';

const REASONS = {
  backup: 'Yedek klasöründen yeni yedek geri yüklendi',
  source: 'Yedek klasörü: kaynak yeni kopyaya bağlandı',
};

const WATCHED = /\.(?:bak|zip|rar|7z)$/i;
/** Some hold a backup of the server, others one that only their program reads. */
const PROGRAMS_OWN = /\.yed$/i;

/** The newest first. */
async function backupsIn(folder: string, present: SourceBackupRow | undefined): Promise<string[]> {
  const readsOwn = PROGRAMS_OWN.test(present?.fileName ?? '');
  const found: { path: string; mtimeMs: number }[] = [];
  for (const entry of await readdir(folder, { withFileTypes: true })) {
    const isWatched = WATCHED.test(entry.name) || (readsOwn && PROGRAMS_OWN.test(entry.name));
    if (!entry.isFile() || !isWatched) continue;
    const path = join(folder, entry.name);
    found.push({ path, mtimeMs: (await stat(path)).mtimeMs });
  }
  return found.sort((a, b) => b.mtimeMs - a.mtimeMs).map(({ path }) => path);
}

/** Backups of one database bear one name, but for the time and their number. */
function seriesOf(path: string): string {
  const fileName = basename(path);
  const known = yedekAdiCoz(fileName);
  return known ? `${foldName(known.firmaAdi)} ${known.yil}` : fileName.toLowerCase().replace(/\d+/g, '#');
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
  const source = findById(repo, dataSources, sourceId);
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
  const { watchFolder } = optionsOf(source);
  if (!watchFolder || source.accessMode !== 'yedek_yerel') return null;
  // Without a word the old copy would pass for today's books.
  if (!existsSync(watchFolder))
    return `İzlenen yedek klasörüne ulaşılamadı (${watchFolder}); eldeki kopya okundu.`;
  const present = backupOf(runtime.deps.database.db, source);
  const paths = await backupsIn(watchFolder, present);
  const [newest] = paths;
  if (!newest) return null;
  // One folder holds the backups of all firms, so the newest may well be another's.
  const series = present ? paths.filter((path) => seriesOf(path) === seriesOf(present.fileName)) : [];
  // Beside a year's database that of the next is backed up: their names differ in a number, as two days' do.
  const database = present?.sourceDatabaseName?.toUpperCase();
  const named = series.find((path) => database && basename(path).toUpperCase().includes(database));
  const own = named ?? series[0];
  if (!present?.sourceDatabaseName && !own && new Set(paths.map(seriesOf)).size > 1)
    return 'Klasörde birden çok veri tabanının yedeği var ve kaynağınki ayırt edilemedi; yeni yedeği bir kez elle geri yükleyin.';
  const taken = own ? await takeOver(runtime, source, clock, own) : null;
  // A name that tells its firm and year needs no second look.
  const isKnown =
    own === newest || (named && series.includes(newest)) || (own && yedekAdiCoz(basename(newest)));
  if (taken || isKnown) return taken;
  const { format } = await inspectBackupFile(newest);
  return format.supported
    ? takeOver(runtime, source, clock, newest)
    : `Klasördeki en yeni dosya tanınmadı (${format.label}).`;
}

/** Nothing when the file is restored already. */
async function takeOver(
  runtime: KaynakRuntime,
  source: DataSourceRow,
  clock: () => Date,
  filePath: string,
): Promise<string | null> {
  const { db } = runtime.deps.database;
  const { format, sizeBytes } = await inspectBackupFile(filePath);
  const sha256 = await sha256File(filePath);
  if (findActiveBackupBySha(db, source.companyId, sha256)) return null;

  const file = { fileName: basename(filePath), sha256, sizeBytes, format: restorableFormat(format) };
  const request = { filePath, format, companionPath: null, label: source.name, stamp: clock().toISOString() };
  let made: string | undefined;
  let older: SourceBackupRow[];
  try {
    const restored = await restoreLocalCopy(runtime, { ...request, successorOf: backupOf(db, source) });
    made = restored.databaseName;
    const spec = localSpec(made);
    const test = await testConnection({ runtime }, spec, clock().toISOString());
    if (!test.readOnly) throw new ZvError('DOGRULAMA', test.message);
    older = asSystem(runtime, clock, (repo) =>
      bind(runtime, repo, source.id, { file, restored, spec, test }),
    );
  } catch (error) {
    if (made) await discardCopy(runtime, localAdminTarget(runtime), made);
    if (!(error instanceof UnfitBackupError)) throw error;
    return `Klasördeki en yeni yedek (${file.fileName}) ${error.message}; geri yüklenmedi.`;
  }
  await keepCopy(runtime, made);
  await dropOlder(runtime, clock, older);
  return `Yeni yedek geri yüklendi: ${file.fileName}.`;
}
