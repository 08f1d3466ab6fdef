import { createHash } from 'node:crypto';
import { createWriteStream, existsSync, statSync } from 'node:fs';
import { readdir } from 'node:fs/promises';
import { basename, join } from 'node:path';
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
  const body = watched(sealBody(contentOf(input, report), head, key), (piece) => {
    digest.update(piece);
    sizeBytes += piece.length;
  });
  const file = createWriteStream(target, { flags: 'wx', flush: true });
  file.write(head);
  await pipeline(body, file);
  return { sha256: digest.digest('hex'), sizeBytes };
}

async function* contentOf(
  { manifest, database, filesDir }: PackInput,
  report: ReportProgress,
): AsyncGenerator<Buffer> {
  const files = await storedFilePaths(filesDir, database);
  const total = [database, ...files].reduce((sum, path) => sum + sizeOf(path), 0);
  let done = 0;
  const reported = (name: string, path: string) =>
    watched(fileBlocks(name, path), (block) => {
      done += block.length;
      report('paket', Math.min(done, total), total);
    });
  yield* manifestBlocks(manifest);
  yield* reported(DATABASE_ENTRY, database);
  for (const path of files) yield* reported(FILES_ENTRY_FOLDER + basename(path), path);
}

/** A stored file may be deleted while the backup runs. */
export const sizeOf = (path: string) => statSync(path, { throwIfNoEntry: false })?.size ?? 0;

/** The stored files that a record of the database names; a cut upload or a restore can leave others in the folder. */
export async function storedFilePaths(folder: string, database: string): Promise<string[]> {
  if (!existsSync(folder)) return []; // Nobody has stored a file yet.
  const named = storageKeysIn(database);
  return (await readdir(folder))
    .filter((name) => STORED_FILE_NAME.test(name) && named.has(name))
    .map((name) => join(folder, name));
}

function storageKeysIn(database: string): ReadonlySet<string> {
  const sqlite = new DatabaseSync(database, { readOnly: true });
  try {
    return new Set(
      sqlite
        .prepare('SELECT storage_key FROM uploaded_files')
        .all()
        .map(({ storage_key }) => String(storage_key)),
    );
  } finally {
    sqlite.close();
  }
}
