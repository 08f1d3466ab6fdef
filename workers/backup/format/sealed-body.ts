// Version 2 seals the content in blocks, so that neither side ever holds more than a few of them and nothing is used
// before its seal was checked. Each block is its length (4 bytes, big-endian), then gzip data sealed with AES-256-GCM
// and its tag. The nonce counts the blocks and marks the last one, and every seal covers the file's head: no block can
// be changed, dropped, added or moved. Version 1 sealed one gzip stream as a whole: nonce, tag, ciphertext.
import { once } from 'node:events';
import { promisify } from 'node:util';
import { createGunzip, gunzip, gzip } from 'node:zlib';
import { ZvError } from '#shared/errors/zv-error.ts';
import { AEAD, createOpener, createSealer } from './aead.ts';
import type { ByteReader } from './byte-reader.ts';
import type { BackupHead } from './head.ts';
import { inParallel } from './in-parallel.ts';

export const BLOCK_BYTES = 1024 * 1024;
/** gzip makes what it can't compress a little longer. */
const LONGEST_SEALED_BLOCK = BLOCK_BYTES + 4096;
const LENGTH_BYTES = 4;

export const damagedBackup = () =>
  new ZvError(
    'DOGRULAMA',
    'Yedek dosyası bozulmuş ya da eksik; içindeki veri kullanılamaz. Başka bir yedek seçin.',
  );

const compress = promisify(gzip);
const decompress = promisify(gunzip);

function nonceOf(index: number, isLast: boolean): Buffer {
  const nonce = Buffer.alloc(AEAD.nonceBytes);
  nonce.writeUInt32BE(Number(isLast), 0);
  nonce.writeBigUInt64BE(BigInt(index), 4);
  return nonce;
}

/** Seals blocks of at most `BLOCK_BYTES`. */
export async function* sealBody(
  blocks: AsyncIterable<Buffer>,
  head: Buffer,
  key: Uint8Array,
): AsyncGenerator<Buffer> {
  let index = 0;
  const sealed = (block: Buffer, isLast: boolean) => {
    const cipher = createSealer(key, nonceOf(index++, isLast)).setAAD(head);
    const length = Buffer.alloc(LENGTH_BYTES);
    length.writeUInt32BE(block.length + AEAD.tagBytes);
    return Buffer.concat([length, cipher.update(block), cipher.final(), cipher.getAuthTag()]);
  };
  let waiting: Buffer | undefined;
  for await (const block of inParallel(blocks, (plain) => compress(plain))) {
    if (waiting) yield sealed(waiting, false);
    waiting = block;
  }
  if (waiting) yield sealed(waiting, true);
}

/** The content again. What is damaged raises an error; of version 1 that may come only after the last piece. */
export function openBody(
  reader: ByteReader,
  { version, bytes }: BackupHead,
  key: Uint8Array,
): AsyncIterable<Buffer> {
  return version === 1 ? openWhole(reader, key) : inParallel(openBlocks(reader, bytes, key), unpackBlock);
}

async function* openBlocks(reader: ByteReader, head: Buffer, key: Uint8Array): AsyncGenerator<Buffer> {
  for (let index = 0, isLast = false; !isLast; index++) {
    const length = (await reader.take(LENGTH_BYTES))?.readUInt32BE() ?? 0;
    const isPossible = length > AEAD.tagBytes && length <= LONGEST_SEALED_BLOCK;
    const sealed = isPossible ? await reader.take(length) : null;
    if (!sealed) throw damagedBackup();
    isLast = await reader.atEnd();
    yield openBlock(sealed, key, nonceOf(index, isLast), head);
  }
}

function openBlock(sealed: Buffer, key: Uint8Array, nonce: Buffer, head: Buffer): Buffer {
  const tagStart = sealed.length - AEAD.tagBytes;
  const decipher = createOpener(key, nonce, sealed.subarray(tagStart)).setAAD(head);
  try {
    return Buffer.concat([decipher.update(sealed.subarray(0, tagStart)), decipher.final()]);
  } catch {
    throw damagedBackup();
  }
}

const unpackBlock = (block: Buffer): Promise<Buffer> =>
  decompress(block, { maxOutputLength: BLOCK_BYTES }).catch(() => {
    throw damagedBackup();
  });

async function* openWhole(reader: ByteReader, key: Uint8Array): AsyncGenerator<Buffer> {
  const nonce = await reader.take(AEAD.nonceBytes);
  const tag = await reader.take(AEAD.tagBytes);
  if (!nonce || !tag) throw damagedBackup();
  const decipher = createOpener(key, nonce, tag);
  const unpacked = createGunzip();
  const feed = async () => {
    for await (const piece of reader.pieces())
      if (!unpacked.write(decipher.update(piece))) await once(unpacked, 'drain');
    unpacked.end(decipher.final());
  };
  feed().catch((error) => unpacked.destroy(error));
  try {
    yield* unpacked;
  } catch {
    throw damagedBackup();
  }
}
