// Archives that users bring. No entry is trusted about its name, and none unpacks to more than its recorded size.
import { createWriteStream } from 'node:fs';
import { pipeline } from 'node:stream/promises';
import { promisify } from 'node:util';
import yauzl, { type Entry, type Options, type ZipFile } from 'yauzl';
import { decodeConsoleText, decodeTextBytes } from '#shared/text/decode-text.ts';

export type EntryContent = { bytes: Buffer } | { failure: 'exceeded' | 'encrypted' | 'damaged' };

export interface ArchiveEntry {
  name: string;
  /** What is wrong with the name, as a phrase; such an entry is not to be read. */
  unsafe: string | null;
  /** Unpacked, as the archive records it. */
  size: number;
  /** Streams it into a file of the caller's naming; raises when it is encrypted or damaged. */
  saveTo(path: string, signal?: AbortSignal): Promise<void>;
  /** Raises like `saveTo`. */
  stream(): Promise<AsyncIterable<string | Buffer>>;
  /** To be awaited before the next entry is asked for. */
  read(maxBytes: number): Promise<EntryContent>;
}

/** With decoding on, the first unsafe name would end the reading of the whole archive. */
const OPTIONS: Options = { lazyEntries: true, decodeStrings: false, autoClose: false };

/** A name is too short to tell its code page by letters that only one has; Windows packs in that of its console. */
function nameOf(raw: Buffer): string {
  const name = decodeTextBytes(raw);
  return /[ÇĞİÖŞÜçğıöşü]/.test(name) ? name : decodeConsoleText(raw);
}

function whyUnsafe(name: string): string | null {
  if (name.includes('\0')) return 'adında geçersiz karakter var';
  if (/^(\/|[a-z]:)/i.test(name)) return 'mutlak bir yol';
  return name.split('/').includes('..') ? 'üst klasöre çıkan bir yol (..)' : null;
}

const streamOf = (zip: ZipFile, entry: Entry) =>
  promisify<Entry, NodeJS.ReadableStream>(zip.openReadStream).call(zip, entry);

async function contentOf(zip: ZipFile, entry: Entry, maxBytes: number): Promise<EntryContent> {
  if (entry.isEncrypted()) return { failure: 'encrypted' };
  const chunks: Buffer[] = [];
  let size = 0;
  try {
    for await (const chunk of await streamOf(zip, entry)) {
      size += chunk.length;
      if (size > maxBytes) return { failure: 'exceeded' };
      chunks.push(Buffer.from(chunk));
    }
  } catch {
    return { failure: 'damaged' };
  }
  return { bytes: Buffer.concat(chunks) };
}

function nextEntry(zip: ZipFile): Promise<Entry | undefined> {
  const { promise, resolve, reject } = Promise.withResolvers<Entry | undefined>();
  zip.once('entry', resolve).once('end', resolve).once('error', reject).readEntry();
  return promise.finally(() => zip.off('entry', resolve).off('end', resolve).off('error', reject));
}

const openZip = (source: string | Buffer) =>
  typeof source === 'string'
    ? promisify<string, Options, ZipFile>(yauzl.open)(source, OPTIONS)
    : promisify<Buffer, Options, ZipFile>(yauzl.fromBuffer)(source, OPTIONS);

async function* filesOf(zip: ZipFile): AsyncGenerator<ArchiveEntry> {
  for (let entry = await nextEntry(zip); entry; entry = await nextEntry(zip)) {
    const name = nameOf(entry.fileNameRaw).replaceAll('\\', '/');
    const file = entry;
    if (!name.endsWith('/'))
      yield {
        name,
        unsafe: whyUnsafe(name),
        size: file.uncompressedSize,
        saveTo: async (path, signal) =>
          pipeline(await streamOf(zip, file), createWriteStream(path), { signal }),
        stream: () => streamOf(zip, file),
        read: (maxBytes) => contentOf(zip, file, maxBytes),
      };
  }
}

/** The files of an archive on disk or in memory; raises when its directory can't be read. */
export async function* archiveEntries(source: string | Buffer): AsyncGenerator<ArchiveEntry> {
  const zip = await openZip(source);
  try {
    yield* filesOf(zip);
  } finally {
    zip.close();
  }
}

export interface OpenArchive {
  /** They can be read in any order until the archive is closed. */
  entries: ArchiveEntry[];
  close(): void;
}

/** None when the directory can't be read or lists more entries. */
export async function openArchive(path: string, mostEntries: number): Promise<OpenArchive | null> {
  const zip = await openZip(path).catch(() => null);
  if (!zip) return null;
  const entries: ArchiveEntry[] = [];
  try {
    if (zip.entryCount > mostEntries) throw new RangeError('Arşivde çok fazla girdi var.');
    for await (const entry of filesOf(zip)) entries.push(entry);
    return { entries, close: () => zip.close() };
  } catch {
    zip.close();
    return null;
  }
}
