// A workbook is an archive of parts.
import { crc32 } from 'node:zlib';
import { Deflate } from 'fflate';

/** In characters: shorter texts wait for the next ones. */
const PIECE_LENGTH = 60_000;

/** Packs a part while it is written, so that a long sheet never lies in memory whole. */
export class PartWriter {
  readonly path: string;
  readonly packed: Uint8Array[] = [];
  readonly #deflate = new Deflate((piece) => this.packed.push(piece));
  size = 0;
  checksum = 0;
  #waiting = '';

  constructor(path: string) {
    this.path = path;
  }

  write(text: string): void {
    this.#waiting += text;
    if (this.#waiting.length >= PIECE_LENGTH) this.#pack(this.#taken(), false);
  }

  end(rest: string | Uint8Array = ''): void {
    if (typeof rest === 'string') this.#waiting += rest;
    this.#pack(typeof rest === 'string' ? this.#taken() : rest, true);
  }

  #taken(): Uint8Array {
    const text = this.#waiting;
    this.#waiting = '';
    return Buffer.from(text);
  }

  #pack(bytes: Uint8Array, isLast: boolean): void {
    this.size += bytes.length;
    this.checksum = crc32(bytes, this.checksum);
    this.#deflate.push(bytes, isLast);
  }
}

type Field = readonly [bytes: 2 | 4, value: number];

function record(fields: readonly Field[], text = ''): Buffer {
  const head = Buffer.alloc(fields.reduce((sum, [bytes]) => sum + bytes, 0));
  fields.reduce((at, [bytes, value]) => head.writeUIntLE(value, at, bytes), 0);
  return Buffer.concat([head, Buffer.from(text)]);
}

const NONE: Field = [2, 0];
const PACK_VERSION: Field = [2, 20];
/** 1 January 1980, the first day that an archive can name: the same report gives the same bytes whenever it is written. */
const PART_DATE: Field = [2, (1 << 5) | 1];

/** What an archive says of a part, both before its content and in the list at the end. */
const describe = ({ path, packed, size, checksum }: PartWriter): Field[] => [
  PACK_VERSION,
  NONE,
  [2, 8],
  NONE,
  PART_DATE,
  [4, checksum],
  [4, packed.reduce((sum, { length }) => sum + length, 0)],
  [4, size],
  [2, path.length],
  NONE,
];

/** The archive of these parts, in their order. */
export function packageOf(parts: readonly PartWriter[]): Buffer {
  const pieces: Uint8Array[] = [];
  const list: Uint8Array[] = [];
  let at = 0;
  for (const part of parts) {
    const about = describe(part);
    const attributes: Field[] = [NONE, NONE, NONE, [4, 0], [4, at]];
    list.push(record([[4, 0x02014b50], PACK_VERSION, ...about, ...attributes], part.path));
    const content = [record([[4, 0x04034b50], ...about], part.path), ...part.packed];
    pieces.push(...content);
    for (const { length } of content) at += length;
  }
  const listed = Buffer.concat(list);
  const count: Field = [2, parts.length];
  const end = record([[4, 0x06054b50], NONE, NONE, count, count, [4, listed.length], [4, at], NONE]);
  return Buffer.concat([...pieces, listed, end]);
}
