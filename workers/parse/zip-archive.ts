// Archives that users bring. Nothing is unpacked to disk, and no entry is trusted about its name or its size.
import { promisify } from 'node:util';
import yauzl, { type Entry, type Options, type ZipFile } from 'yauzl';
import { decodeTextBytes } from './decode-text.ts';

export type EntryContent = { bytes: Buffer } | { failure: 'exceeded' | 'encrypted' | 'damaged' };

export interface ArchiveEntry {
  name: string;
  /** What is wrong with the name, as a phrase; such an entry is not to be read. */
  unsafe: string | null;
  /** To be awaited before the next entry is asked for. */
  read(maxBytes: number): Promise<EntryContent>;
}

/** With decoding on, the first unsafe name would end the reading of the whole archive. */
const OPTIONS: Options = { lazyEntries: true, decodeStrings: false, autoClose: false };

function whyUnsafe(name: string): string | null {
  if (name.includes('\0')) return 'adında geçersiz karakter var';
  if (/^(\/|[a-z]:)/i.test(name)) return 'mutlak bir yol';
  return name.split('/').includes('..') ? 'üst klasöre çıkan bir yol (..)' : null;
}

async function contentOf(zip: ZipFile, entry: Entry, maxBytes: number): Promise<EntryContent> {
  if (entry.isEncrypted()) return { failure: 'encrypted' };
  const chunks: Buffer[] = [];
  let size = 0;
  try {
    for await (const chunk of await promisify<Entry, NodeJS.ReadableStream>(zip.openReadStream).call(
      zip,
      entry,
    )) {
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

/** The files of an archive on disk or in memory; raises when its directory can't be read. */
export async function* archiveEntries(source: string | Buffer): AsyncGenerator<ArchiveEntry> {
  const zip = await (typeof source === 'string'
    ? promisify<string, Options, ZipFile>(yauzl.open)(source, OPTIONS)
    : promisify<Buffer, Options, ZipFile>(yauzl.fromBuffer)(source, OPTIONS));
  try {
    for (let entry = await nextEntry(zip); entry; entry = await nextEntry(zip)) {
      const name = decodeTextBytes(entry.fileNameRaw).replaceAll('\\', '/');
      const file = entry;
      if (!name.endsWith('/'))
        yield { name, unsafe: whyUnsafe(name), read: (maxBytes) => contentOf(zip, file, maxBytes) };
    }
  } finally {
    zip.close();
  }
}
