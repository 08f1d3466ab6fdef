// Where copies live, and how one comes and goes without leaving anything behind.
import { existsSync, readdirSync } from 'node:fs';
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { teknikAyrinti } from '#shared/errors/user-message.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { freeCopyName, LOCAL_COPY_PREFIX } from '#shared/kaynak/copy-names.ts';
import { SqlDriverError } from '#shared/kaynak/sql/errors.ts';
import { type AdminStep, QUERY_IDS, type SqlTarget } from '#shared/kaynak/sql/task.ts';
import { dropStatements } from '#shared/kaynak/yedek/statements.ts';
import { listSourceBackups, type SourceBackupRow } from '../../db/stores/kaynak/source-backups.ts';
import { removePath } from '../../files/held-files.ts';
import type { KaynakRuntime } from '../runtime.ts';
import { sendAdminTask, sqlError, TIMEOUTS } from '../sql/read.ts';
import { LOCALDB_SERVER, type SqlConnectionSpec, targetOf } from '../sql/target.ts';
import type { SqlRunOptions } from '../sql/worker-client.ts';

/** In the data folder. */
const SQL_COPY_DIR = 'SqlKopya';
/** A server's own limit. */
const MOST_DATABASES = 32_767;
const NEWER_BACKUP = /incompatible|uyumsuz|version|sürüm/i;

export const copyDir = ({ deps }: KaynakRuntime): string => join(deps.app.dataDir, SQL_COPY_DIR);

export const localSpec = (database: string | null): SqlConnectionSpec => ({
  accessMode: 'yedek_yerel',
  host: LOCALDB_SERVER,
  instance: null,
  port: null,
  database,
  auth: 'windows',
  username: null,
  password: null,
  encrypt: false,
  trustCert: true,
  allowExternal: false,
});

export const localAdminTarget = (runtime: KaynakRuntime): SqlTarget =>
  targetOf(localSpec(null), runtime.tools());

export const adminStep = (sql: string, label: string, id: string = QUERY_IDS.admin): AdminStep => ({
  id,
  sql,
  label,
});

export async function runAdmin(
  runtime: KaynakRuntime,
  target: SqlTarget,
  steps: readonly AdminStep[],
  { signal, onProgress }: SqlRunOptions = {},
) {
  try {
    return await sendAdminTask({ runtime, signal, onProgress }, target, steps);
  } catch (error) {
    // An instance that doesn't start may speak of versions too.
    if (
      !(error instanceof SqlDriverError) ||
      error.code === 'localdb_kapali' ||
      !NEWER_BACKUP.test(error.message)
    )
      throw sqlError(error);
    throw new ZvError(
      'DOGRULAMA',
      target.server === LOCALDB_SERVER
        ? 'Yedek, bu bilgisayardaki SQL Server LocalDB sürümünden daha yeni bir SQL Server ile alınmış; geri yüklenemez. Daha yeni bir LocalDB sürümü kurun.'
        : 'Yedek, bu sunucunun sürümünden daha yeni bir SQL Server ile alınmış; geri yüklenemez. Kip A’yı kullanın.',
    );
  }
}

const copyFiles = (runtime: KaynakRuntime) =>
  existsSync(copyDir(runtime)) ? readdirSync(copyDir(runtime)) : [];

/** Not those of a copy whose label begins with this name. */
const filesOfCopy = (files: readonly string[], name: string) =>
  name.startsWith(LOCAL_COPY_PREFIX)
    ? files.filter(
        (file) => file.startsWith(name) && /^(?:_\d{1,4}|_log)?\.[mnl]df$/i.test(file.slice(name.length)),
      )
    : [];

/** Stands beside a copy's files until a record names it. */
const UNRECORDED = '.yarim';
const markOf = (runtime: KaynakRuntime, name: string) => join(copyDir(runtime), name + UNRECORDED);

/** An archive's backup is unpacked there. */
export const WORK_FOLDER = 'gecici-';

/** From now on a record names the copy. */
export const keepCopy = (runtime: KaynakRuntime, name: string): Promise<void> =>
  removePath(markOf(runtime, name));

/** Drops what an earlier run was making or reading when it ended: nobody else would ever find it. */
export async function dropAbandonedCopies(runtime: KaynakRuntime): Promise<void> {
  const files = copyFiles(runtime);
  const recorded = new Set(
    listSourceBackups(runtime.deps.database.db, { statuses: ['geri_yuklendi'] }).map(
      ({ databaseName }) => databaseName,
    ),
  );
  for (const file of files.filter((name) => name.startsWith(WORK_FOLDER)))
    await removePath(join(copyDir(runtime), file));
  for (const file of files.filter((name) => name.endsWith(UNRECORDED))) {
    const name = file.slice(0, -UNRECORDED.length);
    await (recorded.has(name)
      ? keepCopy(runtime, name)
      : discardCopy(runtime, localAdminTarget(runtime), name));
  }
}

const FILES_MISSING = 'Kopyanın dosyaları bu bilgisayarda yok; kopyayı silip yedeği yeniden geri yükleyin.';

/** The program's own backups hold the records of copies, but not their files. */
export function withMissingNoted(
  runtime: KaynakRuntime,
  copies: readonly SourceBackupRow[],
): SourceBackupRow[] {
  const files = copyFiles(runtime);
  const isLost = ({ mode, status, databaseName }: SourceBackupRow) =>
    mode === 'yerel' && status === 'geri_yuklendi' && !filesOfCopy(files, databaseName).length;
  return copies.map((copy) => (isLost(copy) ? { ...copy, message: FILES_MISSING } : copy));
}

export async function dropCopy(
  runtime: KaynakRuntime,
  target: SqlTarget,
  name: string,
  options: SqlRunOptions = {},
): Promise<void> {
  const steps = dropStatements(name).map((sql) => adminStep(sql, 'Kopya siliniyor'));
  // A copy that was never finished, or whose files are lost, can't be altered but can be dropped.
  await runAdmin(runtime, target, steps, options).catch(() =>
    runAdmin(runtime, target, steps.slice(1), options),
  );
  for (const file of filesOfCopy(copyFiles(runtime), name)) await removePath(join(copyDir(runtime), file));
  await keepCopy(runtime, name);
}

/** Drops a copy that no record will name. It can't be cancelled, and its failure hides no earlier one. */
export const discardCopy = (runtime: KaynakRuntime, target: SqlTarget, name: string): Promise<void> =>
  dropCopy(runtime, target, name).catch((error) =>
    runtime.deps.logger.warn(`${name} kopyası silinemedi.`, teknikAyrinti(error)),
  );

export async function databasesOn(runtime: KaynakRuntime, target: SqlTarget, { signal }: SqlRunOptions) {
  const list = { id: QUERY_IDS.databases, sql: 'SELECT name FROM sys.databases', maxRows: MOST_DATABASES };
  const { results } = await runtime.sql
    .run({ kind: 'read', target, steps: [list], ...TIMEOUTS }, { signal })
    .catch((error) => Promise.reject(sqlError(error)));
  return (results[list.id] ?? []).map((row) => row.name);
}

/** Names that no server lists yet, because their restores are under way. */
const beingMade = new Set<string>();

interface Naming extends SqlRunOptions {
  label: string;
  /** An ISO time. */
  stamp: string;
}

/** Has a copy made under a free name, and drops what there is of it when that fails. */
export async function makeCopy(
  runtime: KaynakRuntime,
  target: SqlTarget,
  prefix: string,
  { label, stamp, signal }: Naming,
  make: (name: string) => Promise<unknown>,
): Promise<string> {
  const earlier = [...beingMade];
  const there = await databasesOn(runtime, target, { signal });
  const taken = new Set([...earlier, ...beingMade, ...there]);
  const name = freeCopyName(prefix, label, stamp, (one) => taken.has(one));
  beingMade.add(name);
  try {
    if (prefix === LOCAL_COPY_PREFIX) await writeFile(markOf(runtime, name), '');
    await make(name);
    return name;
  } catch (error) {
    await discardCopy(runtime, target, name);
    throw error;
  } finally {
    beingMade.delete(name);
  }
}
