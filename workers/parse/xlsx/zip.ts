/*
 * Gives access to the parts of a zip archive held in memory. The constructor walks the directory
 * and notes under a normalised name where the packed bytes of each part lie; nothing is unpacked
 * yet. A part is inflated chunk by chunk while its text is consumed, and the chunks of all parts
 * count against one limit. Offsets that lead outside the bytes and broken packed data both end in
 * the message for a damaged file.
 */
import { isAscii } from 'node:buffer';
import { Readable } from 'node:stream';
import { createInflateRaw } from 'node:zlib';
import {
  DAMAGED_MESSAGE,
  PASSWORD_MESSAGE,
  TOO_LARGE_MESSAGE,
  UnreadableFileError,
} from '../unreadable-file.ts';

interface ZipEntry {
  encrypted: boolean;
  deflated: boolean;
  /**
   * A view of the archive's own bytes, not a copy; still packed when `deflated` is set.
   */
  content: Uint8Array;
}

const END_OF_DIRECTORY = 0x06054b50;
const ZIP64_LOCATOR = 0x07064b50;
const DIRECTORY_ENTRY = 0x02014b50;
const ZIP64_FIELD = 1;
const UNKNOWN_32 = 0xffffffff;
const END_SIZE = 22;
const LONGEST_COMMENT = 0xffff;

/** A workbook of 20 MB holds a fifth of this; more is only packed to fill the memory. */
const MOST_BYTES = 1_000_000_000;
const CHUNK_BYTES = 2 * 1024 * 1024;

/** The parts of a workbook, unpacked while they are read. */
export class ZipFile {
  readonly #entries = new Map<string, ZipEntry>();
  /**
   * Runs on over all parts and is never reset, so a part that is read twice counts twice.
   */
  #unpacked = 0;

  constructor(bytes: Uint8Array) {
    try {
      this.#readDirectory(bytes);
    } catch (error) {
      // DataView raises it for reads outside the bytes, as in a file that was cut short.
      if (error instanceof RangeError) throw new UnreadableFileError(DAMAGED_MESSAGE);
      throw error;
    }
  }

  has(name: string): boolean {
    return this.#entries.has(nameKey(name));
  }

  /** The text of a part in pieces; none when there is no such part. */
  async *text(name: string): AsyncGenerator<string> {
    const entry = this.#entries.get(nameKey(name));
    if (!entry) return;
    if (entry.encrypted) throw new UnreadableFileError(PASSWORD_MESSAGE);
    // One decoder for the whole part, because a character may be split between two chunks.
    const decoder = new TextDecoder();
    try {
      for await (const chunk of unpacked(entry)) {
        this.#unpacked += chunk.length;
        if (this.#unpacked > MOST_BYTES) throw new UnreadableFileError(TOO_LARGE_MESSAGE);
        // The second half of a split character is never ASCII, so that chunk goes to the decoder,
        // which still holds the first half.
        yield isAscii(chunk) ? asciiText(chunk) : decoder.decode(chunk, { stream: true });
      }
    } catch (error) {
      // Errors of zlib have codes such as "Z_DATA_ERROR"; others pass unchanged.
      if (error instanceof Error && 'code' in error && String(error.code).startsWith('Z_'))
        throw new UnreadableFileError(DAMAGED_MESSAGE);
      throw error;
    }
  }

  #readDirectory(bytes: Uint8Array): void {
    const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
    // The number of entries isn't consulted: the walk ends at the first place without an entry's
    // signature.
    for (let at = directoryStart(view); view.getUint32(at, true) === DIRECTORY_ENTRY; ) {
      const flags = view.getUint16(at + 8, true);
      // 46 fixed bytes, then name, extra field and comment. An entry at 1000 with lengths 10, 20
      // and 0 has its name up to 1056, and the next one begins at 1076.
      const nameEnd = at + 46 + view.getUint16(at + 28, true);
      const next = nameEnd + view.getUint16(at + 30, true) + view.getUint16(at + 32, true);
      const name = new TextDecoder().decode(bytes.subarray(at + 46, nameEnd));
      const { size, offset } = placeOf(view, at, nameEnd);
      // The header in front of the content has its own lengths of name and extra field, which may
      // differ from those in the directory.
      const content = offset + 30 + view.getUint16(offset + 26, true) + view.getUint16(offset + 28, true);
      this.#entries.set(nameKey(name), {
        encrypted: (flags & 1) === 1,
        deflated: view.getUint16(at + 10, true) !== 0,
        content: bytes.subarray(content, content + size),
      });
      at = next;
    }
  }
}

/** Some writers use backslashes, and links within workbooks don't keep to the case of the names. */
const nameKey = (name: string) => name.replaceAll('\\', '/').replace(/^\//, '').toLowerCase();

/** Large sheets are mostly that, and it takes a fraction of the time. */
const asciiText = ({ buffer, byteOffset, length }: Uint8Array) =>
  Buffer.from(buffer, byteOffset, length).toString('latin1');

const unpacked = ({ deflated, content }: ZipEntry): AsyncIterable<Uint8Array> | Uint8Array[] =>
  deflated ? Readable.from([content]).pipe(createInflateRaw({ chunkSize: CHUNK_BYTES })) : [content];

function directoryStart(view: DataView): number {
  const last = view.byteLength - END_SIZE;
  let end = last;
  // A comment of up to 65,535 bytes may follow the end record, so the search goes backwards from
  // the last place where it fits. In a file of fewer than 22 bytes the first read already raises a
  // RangeError.
  while (view.getUint32(end, true) !== END_OF_DIRECTORY)
    if (--end < last - LONGEST_COMMENT) throw new UnreadableFileError(DAMAGED_MESSAGE);
  const start = view.getUint32(end + 16, true);
  const locator = end - 20;
  // The locator stands in the 20 bytes before the end record. It leads to the ZIP64 end record,
  // which holds the real start of the directory at 48.
  if (start !== UNKNOWN_32 || view.getUint32(locator, true) !== ZIP64_LOCATOR) return start;
  return Number(view.getBigUint64(Number(view.getBigUint64(locator + 8, true)) + 48, true));
}

/** Large-file writers put the real numbers into an extra field, also of small files. */
function placeOf(view: DataView, entry: number, extraStart: number): { size: number; offset: number } {
  let size = view.getUint32(entry + 20, true);
  let offset = view.getUint32(entry + 42, true);
  const extraEnd = extraStart + view.getUint16(entry + 30, true);
  for (let at = extraStart; at + 4 <= extraEnd; at += 4 + view.getUint16(at + 2, true)) {
    if (view.getUint16(at, true) !== ZIP64_FIELD) continue;
    // The extra field holds only the values whose 32-bit places are all ones, in the order
    // unpacked size, packed size, offset. The first isn't needed, but its eight bytes must be
    // stepped over: with all three present, size is read at `at + 12` and offset at `at + 20`.
    let field = at + 4 + (view.getUint32(entry + 24, true) === UNKNOWN_32 ? 8 : 0);
    if (size === UNKNOWN_32) {
      size = Number(view.getBigUint64(field, true));
      field += 8;
    }
    if (offset === UNKNOWN_32) offset = Number(view.getBigUint64(field, true));
  }
  return { size, offset };
}
