/*
 * Packs a small database and a folder of stored files once, then checks what unpacking accepts and
 * refuses. The tests share the temporary folder, the key and the packed file `tam`, whose bytes
 * stay in `whole`; damaged variants go to files of their own. The first format has no writer in
 * the program's packing path, so a helper here builds such files by hand.
 */
import { createHash, randomBytes } from 'node:crypto';
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { DatabaseSync } from 'node:sqlite';
import { gzipSync } from 'node:zlib';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { newKey, seal } from './format/aead.ts';
import { type BackupManifest, DATABASE_ENTRY, labelBytes, MANIFEST_ENTRY } from './format/content.ts';
import { type KeyWrap, writeHead } from './format/head.ts';
import { BLOCK_BYTES } from './format/sealed-body.ts';
import { packBackup } from './pack.ts';
import { unpackBackup } from './unpack.ts';

const folder = mkdtempSync(join(tmpdir(), 'zevra-yedek-'));
afterAll(() => rmSync(folder, { recursive: true }));

const key = newKey();
const wraps: KeyWrap[] = [{ type: 'anahtarlik', blob: 'AAAA' }];
const identity = {
  backupId: 'y1',
  createdAt: '2026-01-15T09:00:00.000Z',
  kind: 'elle',
  appVersion: '1.0.0',
} as const;
/**
 * Repeats the header's identity, because unpacking compares the two.
 */
const manifest: BackupManifest = { ...identity, schema: [], auditHead: { count: 0, hash: '' } };
const ignore = () => {};
const at = (name: string) => join(folder, name);

/** Longer than a block and hard to compress, so that the file has several. */
const document = randomBytes(BLOCK_BYTES + 100);
/**
 * Fits STORED_FILE_NAME; storedFiles would skip a record with any other name.
 */
const documentName = '01JAAAAAAAAAAAAAAAAAAAAAAA.pdf';
let whole: Buffer;

beforeAll(async () => {
  const database = new DatabaseSync(at('veri.sqlite'));
  const sha256 = createHash('sha256').update(document).digest('hex');
  // Both records carry the document's hash, but the second file is written empty below. Its digest
  // can't match, so it must turn up in lostFiles.
  database.exec(`CREATE TABLE uploaded_files (storage_key, sha256);
    INSERT INTO uploaded_files VALUES ('${documentName}', '${sha256}'), ('01JAAAAAAAAAAAAAAAAAAAAAAB.txt', '${sha256}')`);
  database.close();
  mkdirSync(at('dosyalar'));
  writeFileSync(at(`dosyalar/${documentName}`), document);
  writeFileSync(at('dosyalar/01JAAAAAAAAAAAAAAAAAAAAAAB.txt'), '');
  // Nothing leads to a file without a record.
  writeFileSync(at('dosyalar/01JAAAAAAAAAAAAAAAAAAAAAAC.txt'), 'x');
  writeFileSync(at('dosyalar/baska.tmp'), 'x');
  const files = { database: at('veri.sqlite'), filesDir: at('dosyalar') };
  const packed = await packBackup({ ...files, target: at('tam'), manifest, key, wraps }, ignore);
  expect(packed.lostFiles).toEqual(['01JAAAAAAAAAAAAAAAAAAAAAAB.txt']);
  whole = readFileSync(at('tam'));
});

test('a backup gives back the database and every stored file', async () => {
  const opened = await unpackBackup({ path: at('tam'), key, folder: at('acik') }, ignore);
  // The empty file counts too: a lost file that still exists on the disk keeps its entry.
  expect(opened).toMatchObject({ formatVersion: 2, manifest, fileCount: 2 });
  expect(readFileSync(at('acik/zevra.sqlite'))).toEqual(readFileSync(at('veri.sqlite')));
  expect(readFileSync(at(`acik/Dosyalar/${documentName}`)).equals(document)).toBe(true);
});

test('a changed, cut, extended or reordered file never passes as a backup', async () => {
  const flipped = (position: number) => {
    const bytes = Buffer.from(whole);
    bytes.writeUInt8(bytes.readUInt8(position) ^ 1, position);
    return bytes;
  };
  // Evenly spread from byte 0, so the first flip hits the magic bytes and the first cut leaves an
  // empty file.
  const positions = Array.from({ length: 30 }, (_, index) => Math.floor((index * whole.length) / 30));
  const headLength = 14 + whole.readUInt32BE(10);
  const blocks: Buffer[] = [];
  // The step runs after the body, so it adds the length of the block just pushed; `whole` only
  // satisfies the type.
  for (let start = headLength; start < whole.length; start += (blocks.at(-1) ?? whole).length)
    blocks.push(whole.subarray(start, start + 4 + whole.readUInt32BE(start)));
  const [first = whole, second = whole, ...others] = blocks;
  // Cutting off the last block makes the one before it the last, but its nonce was sealed without
  // that mark. An added byte does the reverse to the true last block. Swapped blocks get each
  // other's index in the nonce.
  const damaged = [
    ...positions.map(flipped),
    ...positions.map((length) => whole.subarray(0, length)),
    // Cut exactly between two blocks.
    whole.subarray(0, whole.length - (blocks.at(-1)?.length ?? 0)),
    Buffer.concat([whole, Buffer.from([0])]),
    Buffer.concat([whole.subarray(0, headLength), second, first, ...others]),
  ];
  for (const bytes of damaged) {
    writeFileSync(at('bozuk'), bytes);
    await expect(unpackBackup({ path: at('bozuk'), key }, ignore)).rejects.toMatchObject({
      code: 'DOGRULAMA',
    });
  }
  await expect(unpackBackup({ path: at('tam'), key: newKey() }, ignore)).rejects.toThrow('bozulmuş');
});

/**
 * Builds a version 1 file: the head, then one gzip stream sealed as nonce, tag and ciphertext.
 * Fields in `header` override the head alone, so it can be made to disagree with the manifest.
 */
function firstFormat(entries: [name: string, bytes: Buffer][], header: object = {}): string {
  const content = entries.map(([name, bytes]) => [labelBytes({ name, size: bytes.length }), bytes]);
  const head = writeHead({ ...identity, ...header, keys: wraps }, 1);
  writeFileSync(at('ilk'), Buffer.concat([head, seal(key, gzipSync(Buffer.concat(content.flat())))]));
  return at('ilk');
}

test('a file of the first format is read too', async () => {
  const entries: [string, Buffer][] = [
    [MANIFEST_ENTRY, Buffer.from(JSON.stringify(manifest))],
    [DATABASE_ENTRY, document],
  ];
  // Without a folder nothing is unpacked to disk, so random bytes can stand in the database entry.
  const read = (path: string) => unpackBackup({ path, key }, ignore);
  await expect(read(firstFormat(entries))).resolves.toMatchObject({ formatVersion: 1, manifest });
  // This seal doesn't cover the head, so the file still opens; comparing the ids is what rejects
  // it.
  await expect(read(firstFormat(entries, { backupId: 'y2' }))).rejects.toThrow(
    'Yedeğin başlığı ile içeriği birbirini tutmuyor.',
  );
  const outside: [string, Buffer] = ['Dosyalar/../../disari.txt', Buffer.from('x')];
  await expect(read(firstFormat([...entries, outside]))).rejects.toThrow('bozulmuş');
  const path = firstFormat(entries);
  // One missing byte of ciphertext is enough for the tag check to fail at the very end.
  writeFileSync(path, readFileSync(path).subarray(0, -1));
  await expect(read(path)).rejects.toThrow('bozulmuş');
});

test('a damaged database is not backed up', async () => {
  const bytes = readFileSync(at('veri.sqlite'));
  // Keeps the first 4096 bytes, SQLite's default page size, so the file still begins like a
  // database while the rest is overwritten.
  writeFileSync(at('hasarli.sqlite'), bytes.fill(7, 4096));
  const files = { database: at('hasarli.sqlite'), filesDir: at('yok') };
  await expect(packBackup({ ...files, target: at('x'), manifest, key, wraps }, ignore)).rejects.toThrow(
    'bozulma',
  );
});
