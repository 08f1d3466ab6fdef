// The statements that make and drop the program's own copies.
import { assertOwned, LOCAL_COPY_PREFIX } from '../copy-names.ts';
import { adminStatement } from '../sql/admin-guard.ts';
import { UnsafeSqlError } from '../sql/errors.ts';
import { quoteIdent, quoteText } from '../sql/quoting.ts';
import { readerGrantStatements } from '../sql/reader-login.ts';

export interface FileMove {
  logicalName: string;
  targetPath: string;
}

/**
 * The result of assertOwned is not used, so it can keep a name out of a statement only by
 * throwing; it has to run before the quoting.
 */
function ownedName(name: string): string {
  assertOwned(name);
  return quoteIdent(name);
}

const fromDisk = (path: string) => `FROM DISK = ${quoteText(path)}`;

export const headerStatement = (path: string): string =>
  adminStatement(`RESTORE HEADERONLY ${fromDisk(path)}`);

/** One file can hold several backup sets, numbered from 1. */
export const fileListStatement = (path: string, set: number): string =>
  adminStatement(`RESTORE FILELISTONLY ${fromDisk(path)}${set > 1 ? ` WITH FILE = ${set}` : ''}`);

/**
 * FILE is left out for set 1, which SQL Server reads by default; set 2 with one move gives WITH
 * FILE = 2, MOVE … TO …, RECOVERY.
 */
export function restoreStatement(
  name: string,
  path: string,
  moves: readonly FileMove[],
  set: number,
): string {
  const copy = ownedName(name);
  // Without MOVE, SQL Server would write to the file paths recorded in the backup, so an empty
  // list stops here.
  if (!moves.length) throw new UnsafeSqlError('Yedekte geri yüklenecek dosya bulunamadı.');
  const options = [
    ...(set > 1 ? [`FILE = ${set}`] : []),
    ...moves.map(
      ({ logicalName, targetPath }) => `MOVE ${quoteText(logicalName)} TO ${quoteText(targetPath)}`,
    ),
    'RECOVERY',
  ];
  return adminStatement(`RESTORE DATABASE ${copy} ${fromDisk(path)} WITH ${options.join(', ')}`);
}

export function attachStatement(name: string, dataFile: string, logFile: string | null): string {
  const copy = ownedName(name);
  // A name that passes ownedName but has another prefix is refused here.
  if (!name.startsWith(LOCAL_COPY_PREFIX))
    throw new UnsafeSqlError('Veri dosyası bağlama yalnız Zevra yerel kopyasında yapılır.');
  // A null or empty log path leaves the data file alone in the list, and SQL Server is then told
  // to build a new log.
  const files = (logFile ? [dataFile, logFile] : [dataFile]).map((file) => `(FILENAME = ${quoteText(file)})`);
  return adminStatement(
    `CREATE DATABASE ${copy} ON ${files.join(', ')} FOR ${logFile ? 'ATTACH' : 'ATTACH_REBUILD_LOG'}`,
  );
}

export function copyReaderStatements(name: string, serverMajorVersion: number): string[] {
  assertOwned(name);
  // USE [master] comes last so that the session does not stay inside the copy and keep it in use.
  return [...readerGrantStatements([name], serverMajorVersion), adminStatement('USE [master]')];
}

export const keepOpenStatement = (name: string): string =>
  adminStatement(`ALTER DATABASE ${ownedName(name)} SET AUTO_CLOSE OFF`);

/**
 * Without ROLLBACK IMMEDIATE the change would wait for other sessions' open transactions.
 */
export const readOnlyStatement = (name: string): string =>
  adminStatement(`ALTER DATABASE ${ownedName(name)} SET READ_ONLY WITH ROLLBACK IMMEDIATE`);

/** Neither fails on a copy that is gone already. */
export function dropStatements(name: string): [disconnect: string, drop: string] {
  // The name is needed twice, as an identifier and as a text for DB_ID. The disconnect has to run
  // before the drop, because SQL Server refuses to drop a database that is in use.
  const [copy, ifThere] = [ownedName(name), `IF DB_ID(${quoteText(name)}) IS NOT NULL`];
  return [
    adminStatement(`${ifThere} ALTER DATABASE ${copy} SET SINGLE_USER WITH ROLLBACK IMMEDIATE`),
    adminStatement(`${ifThere} DROP DATABASE ${copy}`),
  ];
}
