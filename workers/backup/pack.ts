import { createHash } from 'node:crypto';
import { createWriteStream, statSync } from 'node:fs';
import { join } from 'node:path';
import { DatabaseSync } from 'node:sqlite';
import { pipeline } from 'node:stream/promises';
import { ZvError } from '#shared/errors/zv-error.ts';
import type { ReportProgress } from '../serve-task.ts';
import {
  type BackupManifest,
  DATABASE_ENTRY,
  FILES_ENTRY_FOLDER,
  fileBlocks,
  manifestBlocks,
  STORED_FILE_NAME,
} from './format/content.ts';
import { type KeyWrap, writeHead } from './format/head.ts';
import { sealBody } from './format/sealed-body.ts';
import { watched } from './format/watched.ts';
import { unpackBackup } from './unpack.ts';

export interface PackInput {
  /** Must not exist yet. */
  target: string;
  manifest: BackupManifest;
  /** A copy that nobody writes to. */
  database: string;
  filesDir: string;
  key: Uint8Array;
  wraps: KeyWrap[];
}

export interface PackedBackup {
  sha256: string;
  sizeBytes: number;
  /** The names of stored files that are missing on the disk or differ from what was stored: the backup can't bring them back. */
  lostFiles: string[];
}

/** Writes a backup file and reads it back: it counts only when all of it can be opened again. */
export async function packBackup(input: PackInput, report: ReportProgress): Promise<PackedBackup> {
  assertSound(input.database);
  const written = await write(input, report);
  const read = await unpackBackup({ path: input.target, key: input.key }, report);
  if (read.sha256 !== written.sha256 || read.manifest.backupId !== input.manifest.backupId)
    throw new ZvError('IC_HATA', 'Yazılan yedek dosyası doğrulanamadı.');
  return written;
}

/** A damaged database must not push the last good backups out. */
export function assertSound(database: string): void {
  if (!isSound(database))
    throw new ZvError(
      'IC_HATA',
      'Veri dosyasında bozulma bulundu; bozuk veri yedeklenmedi. Yönetim > Yedekleme ekranından son doğrulanmış yedeği geri yükleyin.',
    );
}

export function isSound(database: string): boolean {
  const sqlite = new DatabaseSync(database, { readOnly: true });
  try {
    return sqlite.prepare('PRAGMA quick_check(1)').get()?.quick_check === 'ok';
  } catch {
    return false; // Too damaged to be checked.
  } finally {
    sqlite.close();
  }
}

async function write(input: PackInput, report: ReportProgress): Promise<PackedBackup> {
  const { target, manifest, key, wraps } = input;
  const { backupId, createdAt, kind, appVersion } = manifest;
  const head = writeHead({ backupId, createdAt, kind, appVersion, keys: wraps });
  const digest = createHash('sha256').update(head);
  let sizeBytes = head.length;
  const lostFiles: string[] = [];
  const body = watched(sealBody(contentOf(input, lostFiles, report), head, key), (piece) => {
    digest.update(piece);
    sizeBytes += piece.length;
  });
  const file = createWriteStream(target, { flags: 'wx', flush: true });
  file.write(head);
  await pipeline(body, file);
  return { sha256: digest.digest('hex'), sizeBytes, lostFiles };
}

async function* contentOf(
  { manifest, database, filesDir }: PackInput,
  lostFiles: string[],
  report: ReportProgress,
): AsyncGenerator<Buffer> {
  const files = storedFiles(filesDir, database);
  const total = [database, ...files.map(({ path }) => path)].reduce((sum, path) => sum + sizeOf(path), 0);
  let done = 0;
  const reported = (name: string, path: string) =>
    watched(fileBlocks(name, path), (block) => {
      done += block.length;
      report('paket', Math.min(done, total), total);
    });
  yield* manifestBlocks(manifest);
  yield* reported(DATABASE_ENTRY, database);
  for (const { name, path, sha256 } of files) {
    const digest = createHash('sha256');
    let read = false;
    yield* watched(reported(FILES_ENTRY_FOLDER + name, path), (block) => {
      // The entry's label comes first, in a block of its own.
      if (read) digest.update(block);
      read = true;
    });
    if (!read || digest.digest('hex') !== sha256) lostFiles.push(name);
  }
}

/** A stored file may be deleted while the backup runs. */
export const sizeOf = (path: string) => statSync(path, { throwIfNoEntry: false })?.size ?? 0;

interface StoredFile {
  name: string;
  path: string;
  sha256: string;
}

/** The stored files that a record of the database names; a cut upload or a restore can leave others in the folder. */
export function storedFiles(folder: string, database: string): StoredFile[] {
  const sqlite = new DatabaseSync(database, { readOnly: true });
  try {
    return sqlite
      .prepare('SELECT DISTINCT storage_key, sha256 FROM uploaded_files ORDER BY storage_key')
      .all()
      .map(({ storage_key: name, sha256 }) => ({ name: `${name}`, sha256: `${sha256}` }))
      .filter(({ name }) => STORED_FILE_NAME.test(name))
      .map(({ name, sha256 }) => ({ name, sha256, path: join(folder, name) }));
  } finally {
    sqlite.close();
  }
}
