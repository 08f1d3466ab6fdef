/*
 * Turns a backup file into a folder with its database and files, ready to be put in place. The
 * head is read first, because the wrapped file key is in it; with that key one worker task unpacks
 * the file, and a second one examines the database. Once handed out, the folder is the caller's to
 * remove; if a step fails, it is removed here.
 */
import { createReadStream } from 'node:fs';
import { join } from 'node:path';
import { ZvError } from '#shared/errors/zv-error.ts';
import { ByteReader } from '#workers/backup/format/byte-reader.ts';
import { DATABASE_ENTRY } from '#workers/backup/format/content.ts';
import { type BackupHead, NEWER_BACKUP, readHead } from '#workers/backup/format/head.ts';
import type { UnpackedBackup } from '#workers/backup/unpack.ts';
import type { ReportProgress } from '#workers/serve-task.ts';
import { newId } from '../../db/ids.ts';
import { bundledMigrations } from '../../db/migrations/run.ts';
import { removePath } from '../../files/held-files.ts';
import type { KeyProtector } from '../../security/key-protector.ts';
import { unwrapFileKey } from '../keys.ts';
import { runBackupTask, runRestoreTask } from '../worker-client.ts';
import type { BackupSummary } from './describe.ts';

export interface OpenedBackup extends UnpackedBackup {
  /** Holds its database and files until they are put in place or `closeBackup` removes them. */
  folder: string;
  password: string | undefined;
  summary: BackupSummary;
}

async function headOf(path: string): Promise<BackupHead> {
  const reader = new ByteReader(createReadStream(path));
  try {
    return await readHead(reader);
  } finally {
    // Runs also when the head can't be read, so that no open handle stays on the backup.
    await reader.close();
  }
}

/** Unpacks a backup into a folder of its own and proves that all of it is sound; null when it needs a password. */
export async function openBackup(
  { path, password }: { path: string; password?: string | undefined },
  { keyProtector, tempDir }: { keyProtector: KeyProtector; tempDir: string },
  report: ReportProgress,
): Promise<OpenedBackup | null> {
  const { header } = await headOf(path);
  const key = await unwrapFileKey(header.keys, keyProtector, password);
  // Nothing has been unpacked yet, so there is no folder to remove and the caller can ask again
  // with a password.
  if (!key) return null;
  const folder = join(tempDir, newId());
  try {
    const unpacked = await runBackupTask('ac', { path, key, folder }, report);
    const { schema, auditHead } = unpacked.manifest;
    // One unknown step is enough to refuse: a backup with steps a, b and c fails where the program
    // has a and b, while one with a alone passes.
    if (schema.some(({ name }) => !bundledMigrations.some((step) => step.name === name)))
      throw new ZvError('DOGRULAMA', NEWER_BACKUP);
    const summary = await runRestoreTask('incele', { path: join(folder, DATABASE_ENTRY), auditHead });
    return { ...unpacked, folder, password, summary };
  } catch (error) {
    await closeBackup({ folder });
    throw error;
  }
}

/**
 * Asks for no more than the folder, so that a failed opening can use it before there is an
 * OpenedBackup.
 */
export const closeBackup = ({ folder }: Pick<OpenedBackup, 'folder'>): Promise<void> => removePath(folder);
