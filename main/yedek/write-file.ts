import { mkdir, rename, rm } from 'node:fs/promises';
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
import type { KeyProtector } from '../security/key-protector.ts';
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
  { kind, prefix, password, path }: BackupOrder,
  parts: WritingParts,
  report: ReportProgress,
): Promise<WrittenBackup> {
  const { handle, backupDir, filesDir, appVersion, keyProtector, clock } = parts;
  const now = clock();
  const identity = { backupId: newId(), createdAt: now.toISOString(), kind, appVersion };
  const target = path ?? freePath(join(backupDir, `${prefix}-${fileStamp(now)}.${BACKUP_EXTENSION}`));
  const partial = target + PARTIAL_SUFFIX;
  const folder = join(parts.tempDir, identity.backupId);
  const database = join(folder, 'anlik.sqlite');
  try {
    await mkdir(folder, { recursive: true });
    await mkdir(dirname(target), { recursive: true });
    await rm(partial, { force: true });
    const key = newKey();
    const { wraps, name: keyWrap } = await wrapFileKey(key, {
      db: handle.db,
      protector: keyProtector,
      password,
    });
    report('kopya', 0, 1);
    await snapshotDatabase(handle, database);
    const manifest = { ...identity, ...describeSnapshot(database) };
    const packed = await runBackupTask(
      'paketle',
      { target: partial, manifest, database, filesDir, key, wraps },
      report,
    );
    await rename(partial, target);
    return {
      ...packed,
      path: target,
      keyWrap,
      backupId: identity.backupId,
      createdAt: identity.createdAt,
      kind,
    };
  } finally {
    await rm(partial, { force: true });
    await rm(folder, { recursive: true, force: true });
  }
}

function describeSnapshot(path: string): Pick<BackupManifest, 'schema' | 'auditHead'> {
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
