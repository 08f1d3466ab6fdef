import { mkdir } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { fileStamp } from '#shared/dates/iso-date.ts';
import type { BackupKind, KeyWrapName } from '#shared/yedek/kinds.ts';
import { newKey } from '#workers/backup/format/aead.ts';
import type { BackupManifest } from '#workers/backup/format/content.ts';
import type { ReportProgress } from '#workers/serve-task.ts';
import { auditChainHead } from '../db/audit/verify.ts';
import { type DatabaseHandle, openDatabase } from '../db/connection.ts';
import { newId } from '../db/ids.ts';
import { listAppliedMigrations } from '../db/migrations/run.ts';
import { freePath } from '../files/free-path.ts';
import { moveFile, removePath } from '../files/held-files.ts';
import { makeFolder } from '../files/make-folder.ts';
import type { KeyProtector } from '../security/key-protector.ts';
import { COUNTED_DATA } from './counted-data.ts';
import { wrapFileKey } from './keys.ts';
import { snapshotDatabase } from './snapshot.ts';
import { runBackupTask } from './worker-client.ts';

export const BACKUP_EXTENSION = 'zvyedek';
/** A file that is still being written; whatever of these an ended run left behind is worth nothing. */
export const PARTIAL_SUFFIX = '.parca';

export interface BackupOrder {
  kind: BackupKind;
  /** Begins the file's name. */
  prefix: string;
  /** Opens the file on any computer. */
  password?: string | undefined;
  /** The file to write in place of a new one in the backups folder. */
  path?: string | undefined;
}

export interface WrittenBackup {
  path: string;
  sizeBytes: number;
  sha256: string;
  keyWrap: KeyWrapName;
  backupId: string;
  createdAt: string;
  kind: BackupKind;
  dataDigest: string;
  /** Stored files that the backup can't bring back. */
  lostFiles: string[];
}

export interface WritingParts {
  handle: DatabaseHandle;
  backupDir: string;
  filesDir: string;
  tempDir: string;
  appVersion: string;
  keyProtector: KeyProtector;
  clock(): Date;
}

/** Writes one backup: the file appears under its name only once it is whole and verified. */
export async function writeBackupFile(
  order: BackupOrder,
  parts: WritingParts,
  report: ReportProgress,
): Promise<WrittenBackup> {
  const key = await newFileKey(order, parts);
  return withSnapshot(parts, report, (snapshot) => packSnapshot(snapshot, order, key, parts, report));
}

/** The same, unless the data is still that of the digest: then it gives null. */
export async function writeChangedBackup(
  order: BackupOrder,
  parts: WritingParts,
  report: ReportProgress,
  knownDigest: string | null,
): Promise<WrittenBackup | null> {
  const key = await newFileKey(order, parts);
  return withSnapshot(parts, report, async (snapshot) =>
    (await snapshot.dataDigest) === knownDigest ? null : packSnapshot(snapshot, order, key, parts, report),
  );
}

interface FileKey extends Awaited<ReturnType<typeof wrapFileKey>> {
  key: Uint8Array;
}

/** Before anything is copied: without a key store and a password there is no backup. */
async function newFileKey(
  { password }: BackupOrder,
  { handle: { db }, keyProtector: protector }: WritingParts,
): Promise<FileKey> {
  const key = newKey();
  return { key, ...(await wrapFileKey(key, { db, protector, password })) };
}

interface Snapshot {
  backupId: string;
  takenAt: Date;
  database: string;
  described: Pick<BackupManifest, 'schema' | 'auditHead'>;
  /** Read on a thread of its own, beside whatever is done with the copy. */
  dataDigest: Promise<string>;
}

/** Copies the data as it stands now, for as long as the work on the copy takes. */
async function withSnapshot<Result>(
  { handle, filesDir, tempDir, clock }: WritingParts,
  report: ReportProgress,
  work: (snapshot: Snapshot) => Promise<Result>,
): Promise<Result> {
  const backupId = newId();
  const takenAt = clock();
  const folder = join(tempDir, backupId);
  const database = join(folder, 'anlik.sqlite');
  let dataDigest: Promise<string> | undefined;
  try {
    await mkdir(folder, { recursive: true });
    report('kopya', 0, 1);
    await snapshotDatabase(handle, database);
    const described = describeSnapshot(database);
    dataDigest = runBackupTask('ozetle', { database, filesDir, counted: COUNTED_DATA });
    // Told to whoever waits for it, which may be later.
    dataDigest.catch(() => {});
    return await work({ backupId, takenAt, database, described, dataDigest });
  } finally {
    // Its thread has the copy open.
    await dataDigest?.catch(() => {});
    // What stays is removed at the next start.
    await removePath(folder).catch(() => {});
  }
}

async function packSnapshot(
  { backupId, takenAt, database, described, dataDigest }: Snapshot,
  { kind, prefix, path }: BackupOrder,
  { key, wraps, name: keyWrap }: FileKey,
  { backupDir, filesDir, appVersion }: WritingParts,
  report: ReportProgress,
): Promise<WrittenBackup> {
  const createdAt = takenAt.toISOString();
  const target = path ?? freePath(join(backupDir, `${prefix}-${fileStamp(takenAt)}.${BACKUP_EXTENSION}`));
  const partial = target + PARTIAL_SUFFIX;
  try {
    await makeFolder(dirname(target));
    await removePath(partial);
    const manifest = { backupId, createdAt, kind, appVersion, ...described };
    const packed = await runBackupTask(
      'paketle',
      { target: partial, manifest, database, filesDir, key, wraps },
      report,
    );
    const digest = await dataDigest;
    await moveFile(partial, target);
    return { ...packed, path: target, keyWrap, backupId, createdAt, kind, dataDigest: digest };
  } catch (error) {
    await removePath(partial).catch(() => {});
    throw error;
  }
}

function describeSnapshot(path: string): Snapshot['described'] {
  const snapshot = openDatabase(path);
  try {
    // The copy is to be one file, without a log beside it.
    snapshot.sqlite.exec('PRAGMA journal_mode = DELETE');
    const { count, hash } = auditChainHead(snapshot.db);
    return { schema: listAppliedMigrations(snapshot.sqlite), auditHead: { count, hash } };
  } finally {
    snapshot.close();
  }
}
