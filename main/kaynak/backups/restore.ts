// A backup becomes a read-only database: in the program's own LocalDB, or beside the accounting program's.
import { createReadStream, createWriteStream } from 'node:fs';
import { mkdir, mkdtemp, rm, stat } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { pipeline } from 'node:stream/promises';
import { ZvError } from '#shared/errors/zv-error.ts';
import { INSTANCE_COPY_PREFIX, LOCAL_COPY_PREFIX } from '#shared/kaynak/copy-names.ts';
import { numberOf, QUERY_IDS, type SqlRow, type SqlTarget, textOf } from '#shared/kaynak/sql/task.ts';
import {
  type BackupFormatInfo,
  RESTORABLE_FORMATS,
  type RestorableFormat,
} from '#shared/kaynak/yedek/formats.ts';
import {
  attachStatement,
  copyReaderStatements,
  fileListStatement,
  headerStatement,
  keepOpenStatement,
  readOnlyStatement,
  restoreStatement,
} from '#shared/kaynak/yedek/statements.ts';
import { LOCALDB_NOT_INSTALLED } from '#workers/sql/localdb/control.ts';
import { LocalDbKapaliError } from '#workers/sql/localdb/resolve.ts';
import type { KaynakRuntime } from '../runtime.ts';
import { LOCALDB_INSTANCE } from '../sql/target.ts';
import type { SqlRunOptions } from '../sql/worker-client.ts';
import { adminStep, copyDir, localAdminTarget, makeCopy, runAdmin, WORK_FOLDER } from './copies.ts';
import { extractArchive } from './extract.ts';
import { logFileBeside } from './inspect.ts';

/**
 * What both ways of restoring need. Signal and progress come along from `SqlRunOptions`, so the
 * whole request can be passed on as run options.
 */
interface RestoreRequest extends SqlRunOptions {
  /** As the server reads it. */
  filePath: string;
  format: BackupFormatInfo;
  label: string;
  /** An ISO time. */
  stamp: string;
}

export interface LocalRestoreRequest extends RestoreRequest {
  /** The log file beside a data file. */
  companionPath: string | null;
  /** The copy whose place this one is to take. What can't be its successor is refused with an `UnfitBackupError`. */
  successorOf?: BackupOrigin | undefined;
}

interface BackupOrigin {
  /** The name inside the backup; a data file tells none. */
  sourceDatabaseName: string | null;
  /** Of a data file that of its last change. */
  backupDate: string | null;
}

/**
 * The origin tells what was in the file, `databaseName` what the copy is called on the server. The
 * two names differ.
 */
export interface RestoreResult extends BackupOrigin {
  databaseName: string;
  warnings: string[];
}

/** As the server numbers the kinds of backups. */
const FULL_BACKUP = 1;

/** Its message follows the backup's name. */
export class UnfitBackupError extends Error {
  override readonly name = 'UnfitBackupError';
}

/**
 * Compares database names without regard to case. A backup whose name can't be read is refused
 * when one is expected, while an expected name that is itself unknown lets any pass.
 */
function assertSucceeds({ sourceDatabaseName: name, backupDate }: BackupOrigin, present: BackupOrigin): void {
  const { sourceDatabaseName: expected, backupDate: since } = present;
  if (expected && name?.toUpperCase() !== expected.toUpperCase())
    throw new UnfitBackupError(
      `başka bir veri tabanına ait (${name ?? 'adı okunamadı'}; beklenen ${expected})`,
    );
  // Both are ISO texts in UTC, so comparing them as text compares the times. An equal time passes,
  // and so does a missing one.
  if (since && backupDate && backupDate < since) throw new UnfitBackupError('okunan kopyadan eski');
}

/**
 * Shown before the restore by `sessionView`, and after it for a data file that came out of an
 * archive.
 */
export const NO_LOG_FILE =
  'Yanında günlük (.ldf) dosyası bulunamadı; kopya günlük dosyası yeniden oluşturularak bağlanacak.';

/**
 * Narrows the detected format to one that can be restored. Otherwise the format's own note becomes
 * the error's text.
 */
export function restorableFormat({ format, supported, note }: BackupFormatInfo): RestorableFormat {
  const known = RESTORABLE_FORMATS.find((one) => one === format);
  if (!known || !supported) throw new ZvError('DOGRULAMA', note);
  return known;
}

/** The server's clock bears no zone, though the network driver marks all dates as UTC. */
function isoTimeOf(text: string | null): string | null {
  // Without its Z the text is parsed as this computer's local time: 10:30 on a machine three hours
  // ahead of UTC becomes 07:30Z. Null or unreadable text gives null.
  const ms = Date.parse(text?.replace(' ', 'T').replace(/Z$/, '') ?? '');
  return Number.isNaN(ms) ? null : new Date(ms).toISOString();
}

/** Others hold only what has changed since a full one. */
const isFullBackup = ({ BackupType }: SqlRow) => (numberOf(BackupType) ?? FULL_BACKUP) === FULL_BACKUP;

/** What a file holds beside the backup that was taken of it. */
function leftInFile(sets: readonly SqlRow[], taken: SqlRow): string[] {
  // Take a file with a full backup of A, a full one of B and a differential one of B. The second
  // is taken; there are two names and a later set of B, so both warnings are given.
  const name = textOf(taken.DatabaseName);
  const names = new Set(sets.flatMap(({ DatabaseName }) => textOf(DatabaseName) ?? []));
  // `indexOf` compares by identity, so `taken` must be a row out of `sets` itself. As it is the
  // last full backup, whatever follows it under its name is of another kind.
  const later = sets.slice(sets.indexOf(taken) + 1).some(({ DatabaseName }) => textOf(DatabaseName) === name);
  return [
    names.size > 1 &&
      `Dosyada ${names.size} veri tabanının yedeği var (${[...names].join(', ')}); yalnız en son alınan ${name} geri yüklendi. Başka birinin kayıtlarını istiyorsanız onun yedeğini ayrı bir dosyaya alın.`,
    later &&
      'Dosyada tam yedekten sonra alınmış fark ya da günlük yedekleri de var; onlardaki kayıtlar kopyada yok. Güncel kayıtlar için yeni bir tam yedek alın.',
  ].filter((warning) => typeof warning === 'string');
}

/** The newest full backup of a file, with the database files that this very set holds. */
async function readBackupSet(runtime: KaynakRuntime, target: SqlTarget, request: RestoreRequest) {
  // Runs one statement as a task of its own and picks its rows by the step's id; no result counts
  // as no rows.
  const rowsOf = async (sql: string, label: string, id: string) =>
    (await runAdmin(runtime, target, [adminStep(sql, label, id)], request)).results[id] ?? [];
  const path = request.filePath;
  const sets = await rowsOf(headerStatement(path), 'Yedek başlığı okunuyor', QUERY_IDS.headerOnly);
  // The last full set wins: among full, differential, full and log it is the third. A row that
  // tells no type counts as full.
  const header = sets.findLast(isFullBackup);
  if (!header)
    throw new ZvError(
      'DOGRULAMA',
      sets.length
        ? 'Yedek dosyasında yalnız fark ya da günlük yedeği var; tek başına geri yüklenemez. Tam yedek alıp onu seçin.'
        : 'Yedek dosyasında geri yüklenebilir bir yedek kümesi bulunamadı.',
    );
  // The set's place in the file. The file list and the restore must both name it, or the files of
  // one set would be matched with the data of another.
  const set = Math.trunc(numberOf(header.Position) ?? 1);
  const files = await rowsOf(
    fileListStatement(path, set),
    'Yedek dosya listesi okunuyor',
    QUERY_IDS.fileList,
  );
  if (!files.length) throw new ZvError('DOGRULAMA', 'Yedekteki veri dosyaları okunamadı.');
  return {
    sourceDatabaseName: textOf(header.DatabaseName),
    backupDate: isoTimeOf(textOf(header.BackupFinishDate) ?? textOf(header.BackupStartDate)),
    warnings: leftInFile(sets, header),
    // A function, because the copy's name is chosen only later, in `makeCopy`. `place` decides the
    // folder: it gets the new file name and the path that the file had in the backup.
    statementFor: (name: string, place: (fileName: string, oldPath: string) => string) => {
      // The index makes the names unique: a data file, a log and a second data file become
      // X_0.mdf, X_1.ldf and X_2.ndf. `filesOfCopy` knows copies by this pattern, so a change here
      // must be made there too.
      const moves = files.map((file, index) => ({
        logicalName: textOf(file.LogicalName) ?? `dosya${index}`,
        targetPath: place(`${name}_${index}${extensionOf(file, index)}`, textOf(file.PhysicalName) ?? ''),
      }));
      return restoreStatement(name, path, moves, set);
    },
  };
}

/**
 * A log is told by its type, wherever it stands in the list. Of the rest, the file at index 0 is
 * taken as the primary one.
 */
function extensionOf(file: SqlRow, index: number): string {
  if (textOf(file.Type)?.toUpperCase() === 'L') return '.ldf';
  return index ? '.ndf' : '.mdf';
}

/**
 * Read-only comes last, after each step that writes into the copy, such as adding its reader.
 */
const lastSteps = (name: string) => [
  adminStep(keepOpenStatement(name), 'Kopya kendiliğinden kapanmaz yapılıyor'),
  adminStep(readOnlyStatement(name), 'Kopya salt okunur yapılıyor'),
];

/**
 * Asked twice: by `onInstance` before the user's job starts, and by `restoreInstanceCopy` for any
 * other caller. An archive is out because it is unpacked on this computer, while the instance
 * reads the file itself.
 */
export function assertInstanceFormat({ format }: BackupFormatInfo): void {
  if (format !== 'mtf_bak')
    throw new ZvError(
      'DOGRULAMA',
      'Programın SQL örneğinde ayrı kopya yalnız SQL Server .bak dosyasından yapılır. Arşivi açıp .bak dosyasını seçin veya Kip A’yı kullanın.',
    );
}

/** The copy's files go where the backed-up database kept its own. */
function besideOriginal(fileName: string, oldPath: string): string {
  // Cut by hand at the last backslash, because the path is the server's: D:\Veri\firma.mdf leads
  // to D:\Veri\X_0.mdf.
  const cut = oldPath.lastIndexOf('\\');
  return `${cut < 0 ? dirname(oldPath) : oldPath.slice(0, cut)}\\${fileName}`;
}

export async function restoreInstanceCopy(
  runtime: KaynakRuntime,
  request: RestoreRequest & { adminTarget: SqlTarget; serverMajorVersion: number },
): Promise<RestoreResult> {
  assertInstanceFormat(request.format);
  const { adminTarget, serverMajorVersion } = request;
  // The header is read before a name is taken, so an unfit file is refused with nothing to drop.
  const { statementFor, ...origin } = await readBackupSet(runtime, adminTarget, request);
  const databaseName = await makeCopy(runtime, adminTarget, INSTANCE_COPY_PREFIX, request, (name) => {
    // The order is fixed: the reader can be added only to a database that is already restored and
    // still writable.
    const steps = [
      adminStep(statementFor(name, besideOriginal), 'Ayrı kopya geri yükleniyor'),
      ...copyReaderStatements(name, serverMajorVersion).map((sql) =>
        adminStep(sql, 'Okuyucu kullanıcı kopyaya ekleniyor'),
      ),
      ...lastSteps(name),
    ];
    return runAdmin(runtime, adminTarget, steps, request);
  });
  return { databaseName, ...origin };
}

async function restoreBackup(runtime: KaynakRuntime, request: LocalRestoreRequest): Promise<RestoreResult> {
  const target = localAdminTarget(runtime);
  const { statementFor, ...origin } = await readBackupSet(runtime, target, request);
  // Checked between reading the header and making the copy, so a refused successor costs no
  // restore.
  if (request.successorOf) assertSucceeds(origin, request.successorOf);
  const databaseName = await makeCopy(runtime, target, LOCAL_COPY_PREFIX, request, (name) => {
    // The old path is ignored: all files of a local copy go into the one folder where `dropCopy`
    // looks for them.
    const restore = statementFor(name, (fileName) => join(copyDir(runtime), fileName));
    return runAdmin(
      runtime,
      target,
      [adminStep(restore, 'Yedek geri yükleniyor'), ...lastSteps(name)],
      request,
    );
  });
  return { databaseName, ...origin };
}

/** The server changes the files that it attaches, so it gets copies of the user's. */
async function attachDataFile(runtime: KaynakRuntime, request: LocalRestoreRequest): Promise<RestoreResult> {
  const { filePath, companionPath, signal, onProgress } = request;
  const target = localAdminTarget(runtime);
  // As a stream it can be cancelled, and doesn't take a read-only mark along.
  async function copied(from: string, fileName: string) {
    const to = join(copyDir(runtime), fileName);
    // An abort rejects here and leaves a partial file, which `makeCopy` then removes through
    // `discardCopy`.
    await pipeline(createReadStream(from), createWriteStream(to), { signal });
    return to;
  }
  const databaseName = await makeCopy(runtime, target, LOCAL_COPY_PREFIX, request, async (name) => {
    onProgress?.('Veri dosyası kopyalanıyor', null);
    // The names follow the pattern in `filesOfCopy`, X.mdf and X_log.ldf, so that a drop finds
    // both.
    const data = await copied(filePath, `${name}.mdf`);
    // Without a log beside the data file nothing is copied, and the attach statement is built for
    // a missing log.
    const log = companionPath && (await copied(companionPath, `${name}_log.ldf`));
    const attach = adminStep(attachStatement(name, data, log), 'Veri dosyası bağlanıyor');
    await runAdmin(runtime, target, [attach, ...lastSteps(name)], request);
  });
  // What was booked after its last change isn't in it.
  const { mtime } = await stat(filePath);
  // The time is that of the file passed in, not of its fresh copy. The missing log isn't mentioned
  // here, because the callers' side words that warning.
  return { databaseName, sourceDatabaseName: null, backupDate: mtime.toISOString(), warnings: [] };
}

/**
 * Makes sure that LocalDB is installed and its instance is there. Both failures are thrown as the
 * same error type inside the try, so one catch turns them into an answer with a code and the
 * tool's name.
 */
async function startLocalDb(runtime: KaynakRuntime): Promise<void> {
  const tools = runtime.tools();
  try {
    if (!(await tools.localDb()).installed) throw new LocalDbKapaliError(LOCALDB_NOT_INSTALLED);
    await tools.ensureLocalDbInstance(LOCALDB_INSTANCE);
  } catch (error) {
    if (!(error instanceof LocalDbKapaliError)) throw error;
    throw new ZvError('DOGRULAMA', error.message, { code: 'localdb_kapali', tool: 'localdb' });
  }
}

/**
 * Readies LocalDB and the folder, then takes one of three ways: a backup is restored where it
 * lies, a data file is copied and attached, and an archive is unpacked first and then goes one of
 * the other two ways.
 */
export async function restoreLocalCopy(
  runtime: KaynakRuntime,
  request: LocalRestoreRequest,
): Promise<RestoreResult> {
  // Refuses an unsupported format before LocalDB is touched.
  const format = restorableFormat(request.format);
  request.onProgress?.('LocalDB hazırlanıyor', null);
  await startLocalDb(runtime);
  // Must come before `makeCopy`, which writes its mark into this folder. An existing folder is
  // fine.
  await mkdir(copyDir(runtime), { recursive: true });
  if (format === 'mtf_bak') return restoreBackup(runtime, request);
  if (format === 'mdf') return attachDataFile(runtime, request);
  // Made inside the copy folder under this prefix, so that `dropAbandonedCopies` can find it if
  // the program ends halfway.
  const workDir = await mkdtemp(join(copyDir(runtime), WORK_FOLDER));
  try {
    request.onProgress?.('Arşiv açılıyor', null);
    const { path, warnings } = await extractArchive(
      runtime.tools(),
      request.filePath,
      format,
      workDir,
      request.signal,
    );
    const extracted = { ...request, filePath: path };
    // `format` still names the archive here, so the extracted file's ending decides.
    if (!/\.mdf$/i.test(path)) {
      // Awaited inside the try: returning the bare promise would let the finally block remove the
      // folder while the server still reads from it.
      const restored = await restoreBackup(runtime, extracted);
      return { ...restored, warnings: [...warnings, ...restored.warnings] };
    }
    // Looked up anew, because the request's companion belongs to the file that was picked, not to
    // the one taken out of it.
    const companionPath = logFileBeside(path);
    const attached = await attachDataFile(runtime, { ...extracted, companionPath });
    return { ...attached, warnings: companionPath ? warnings : [...warnings, NO_LOG_FILE] };
  } finally {
    // Runs after success and failure alike. A finished copy doesn't need the folder any more, as
    // its files lie beside it under the copy's own name.
    await rm(workDir, { recursive: true, force: true, maxRetries: 3 });
  }
}
