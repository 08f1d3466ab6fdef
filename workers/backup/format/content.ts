// The content is a row of entries: the length of a label (4 bytes, big-endian), the label (JSON with name and size),
// then that many bytes. The manifest comes first, then the database, then the stored files.
import { open } from 'node:fs/promises';
import { z } from 'zod';
import type { ByteReader } from './byte-reader.ts';
import { backupIdentity } from './head.ts';
import { BLOCK_BYTES, damagedBackup } from './sealed-body.ts';

export const MANIFEST_ENTRY = 'yedek.json';
export const DATABASE_ENTRY = 'zevra.sqlite';
export const FILES_ENTRY_FOLDER = 'Dosyalar/';

/** A stored file's name as the program gives it. Any other name in a backup could lead out of the folder. */
export const STORED_FILE_NAME = /^[0-9A-Z]{26}\.[a-z0-9]{2,5}$/;

const LENGTH_BYTES = 4;
const LONGEST_LABEL = 1000;

const entryLabel = z.object({ name: z.string(), size: z.int().min(0) });
export type EntryLabel = z.infer<typeof entryLabel>;

export const backupManifest = backupIdentity.extend({
  /** The schema steps of the database. */
  schema: z.array(z.object({ name: z.string(), sha256: z.string() })),
  /** The end of the audit trail. */
  auditHead: z.object({ count: z.int(), hash: z.string() }),
});
export type BackupManifest = z.infer<typeof backupManifest>;

export function labelBytes(label: EntryLabel): Buffer {
  const json = Buffer.from(JSON.stringify(label));
  const length = Buffer.alloc(LENGTH_BYTES);
  length.writeUInt32BE(json.length);
  return Buffer.concat([length, json]);
}

export async function* manifestBlocks(manifest: BackupManifest): AsyncGenerator<Buffer> {
  const json = Buffer.from(JSON.stringify(manifest));
  yield Buffer.concat([labelBytes({ name: MANIFEST_ENTRY, size: json.length }), json]);
}

/** A file as an entry; no entry for a stored file that was deleted meanwhile. */
export async function* fileBlocks(name: string, path: string): AsyncGenerator<Buffer> {
  const file = await open(path).catch((error: NodeJS.ErrnoException) => {
    if (error.code === 'ENOENT' && name !== DATABASE_ENTRY) return null;
    throw error;
  });
  if (!file) return;
  const { size } = await file.stat();
  yield labelBytes({ name, size });
  let read = 0;
  for await (const block of file.createReadStream({ highWaterMark: BLOCK_BYTES })) {
    read += block.length;
    yield block;
  }
  if (read !== size) throw new Error(`Dosya okunurken değişti: ${name}`);
}

/** The next entry's label, or null after the last one. Its bytes must be read before the next label. */
export async function readLabel(content: ByteReader): Promise<EntryLabel | null> {
  if (await content.atEnd()) return null;
  const length = (await content.take(LENGTH_BYTES))?.readUInt32BE() ?? 0;
  const json = length <= LONGEST_LABEL ? await content.take(length) : null;
  try {
    return entryLabel.parse(JSON.parse(String(json)));
  } catch {
    throw damagedBackup();
  }
}
