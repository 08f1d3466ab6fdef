/*
 * Streams a backup from disk once, hashing it on the way, and checks or unpacks what lies inside.
 * The outer reader takes the head from the raw pieces; the opened body then feeds a second reader,
 * which expects the manifest, the database and the stored files in that order. Only when the
 * content has come to its end is the manifest compared with the head. With a folder the entries
 * are written out, without one they are merely drained, so both ways run the same checks.
 */
import { createHash } from 'node:crypto';
import { createReadStream, createWriteStream } from 'node:fs';
import { mkdir, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { pipeline } from 'node:stream/promises';
import { ZvError } from '#shared/errors/zv-error.ts';
import type { ReportProgress } from '../serve-task.ts';
import { ByteReader } from './format/byte-reader.ts';
import {
  type BackupManifest,
  backupManifest,
  DATABASE_ENTRY,
  type EntryLabel,
  FILES_ENTRY_FOLDER,
  MANIFEST_ENTRY,
  readLabel,
  STORED_FILE_NAME,
} from './format/content.ts';
import { type BackupHeader, readHead } from './format/head.ts';
import { BLOCK_BYTES, damagedBackup, openBody } from './format/sealed-body.ts';
import { watched } from './format/watched.ts';

export interface UnpackInput {
  path: string;
  key: Uint8Array;
  /** Where the database and the stored files are put; without it the backup is only read through. */
  folder?: string;
}

export interface UnpackedBackup {
  /** Of the whole file. */
  sha256: string;
  formatVersion: number;
  manifest: BackupManifest;
  fileCount: number;
}

/** Reads a backup to its end, which proves that all of it can be restored. */
export async function unpackBackup(
  { path, key, folder }: UnpackInput,
  report: ReportProgress,
): Promise<UnpackedBackup> {
  const { size } = await stat(path);
  const digest = createHash('sha256');
  let done = 0;
  // Sits below both readers, so the hash and the progress count the file's bytes as stored, not
  // the opened content.
  const pieces = watched(createReadStream(path, { highWaterMark: BLOCK_BYTES }), (piece) => {
    digest.update(piece);
    done += piece.length;
    report('dogrulama', done, size);
  });
  const file = new ByteReader(pieces);
  try {
    const head = await readHead(file);
    const { manifest, fileCount } = await readContent(new ByteReader(openBody(file, head, key)), folder);
    assertSameBackup(head.header, manifest);
    // The hash covers the pieces that have passed by now, so it may be taken only after the
    // content has been read.
    return { sha256: digest.digest('hex'), formatVersion: head.version, manifest, fileCount };
  } finally {
    await file.close();
  }
}

function assertSameBackup(header: BackupHeader, manifest: BackupManifest): void {
  const fields = ['backupId', 'createdAt', 'kind', 'appVersion'] as const;
  if (fields.some((field) => header[field] !== manifest[field]))
    throw new ZvError('DOGRULAMA', 'Yedeğin başlığı ile içeriği birbirini tutmuyor.');
}

async function readContent(content: ByteReader, folder: string | undefined) {
  // Creates the target folder as well as the one inside it, so the database can be written before
  // any stored file.
  if (folder) await mkdir(join(folder, FILES_ENTRY_FOLDER), { recursive: true });
  const first = await readLabel(content);
  // A first entry of another name leaves null for the schema, so one check below covers a
  // misplaced and a misshapen manifest.
  const json = first?.name === MANIFEST_ENTRY ? await content.take(first.size) : null;
  const manifest = backupManifest.safeParse(json && JSON.parse(json.toString()));
  const database = await readLabel(content);
  if (!manifest.success || database?.name !== DATABASE_ENTRY) throw damagedBackup();
  await readEntry(content, database, folder);
  let fileCount = 0;
  for (let label = await readLabel(content); label; label = await readLabel(content)) {
    const [parent, name = ''] = label.name.split('/');
    if (`${parent}/` !== FILES_ENTRY_FOLDER || !STORED_FILE_NAME.test(name)) throw damagedBackup();
    await readEntry(content, label, folder);
    fileCount++;
  }
  return { manifest: manifest.data, fileCount };
}

async function readEntry(content: ByteReader, { name, size }: EntryLabel, folder?: string): Promise<void> {
  let read = 0;
  const bytes = watched(content.pieces(size), (piece) => {
    read += piece.length;
  });
  // With `wx` an existing file makes the write fail instead of being replaced; two entries of one
  // name fail likewise.
  if (folder) await pipeline(bytes, createWriteStream(join(folder, name), { flags: 'wx' }));
  else for await (const _ of bytes);
  // A label that promises 1000 bytes followed by only 900 ends here, after the shorter file has
  // been written.
  if (read !== size) throw damagedBackup();
}
