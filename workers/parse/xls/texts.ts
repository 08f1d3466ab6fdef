import { XlsFormatError } from './xls-format-error.ts';

const TWO_BYTE_CHARACTERS = 0x01;
const HAS_EXTENSION = 0x04;
const HAS_FORMATTING = 0x08;

/** What old workbooks of Turkish programs are written in when they don't say it. */
const DEFAULT_CODE_PAGE = 1254;
/** New workbooks name it: one byte stands for the character of the same number. */
const UNICODE_CODE_PAGE = 1200;

export const decodeUtf16le = (bytes: Buffer): string => bytes.toString('utf16le');

export function decode8bit(bytes: Buffer, codePage: number | undefined): string {
  if (codePage === UNICODE_CODE_PAGE) return bytes.toString('latin1');
  const windows = codePage && codePage >= 1250 && codePage <= 1258 ? codePage : DEFAULT_CODE_PAGE;
  return new TextDecoder(`windows-${windows}`).decode(bytes);
}

/** A text that stands whole in its record, after its length of one or two bytes. */
export function shortString(
  data: Buffer,
  offset: number,
  lengthBytes: 1 | 2,
  isBiff8: boolean,
  codePage: number | undefined,
): string {
  const length = data.readUIntLE(offset, lengthBytes);
  const start = offset + lengthBytes;
  if (!isBiff8) return decode8bit(data.subarray(start, start + length), codePage);
  const characters = data.subarray(start + 1);
  return data.readUInt8(start) & TWO_BYTE_CHARACTERS
    ? decodeUtf16le(characters.subarray(0, length * 2))
    : decode8bit(characters.subarray(0, length), codePage);
}

/** Bytes that go on from one record to the next. */
class Blocks {
  readonly #blocks: readonly Buffer[];
  #index = 0;
  #at = 0;

  constructor(blocks: readonly Buffer[]) {
    this.#blocks = blocks;
  }

  get #block(): Buffer | undefined {
    return this.#blocks[this.#index];
  }

  get left(): number {
    return (this.#block?.length ?? 0) - this.#at;
  }

  next(): boolean {
    this.#index++;
    this.#at = 0;
    return this.#block !== undefined;
  }

  /** Fields of a header are never cut in two. */
  field(size: 1 | 2 | 4): number {
    while (this.left < size) if (!this.next()) throw new XlsFormatError('Dize tablosu beklenenden kısa.');
    return this.take(size).readUIntLE(0, size);
  }

  take(size: number): Buffer {
    const taken = this.#block?.subarray(this.#at, this.#at + size) ?? Buffer.alloc(0);
    this.#at += taken.length;
    return taken;
  }

  skip(size: number): void {
    let rest = size;
    while (rest > this.left) {
      rest -= this.left;
      if (!this.next()) return;
    }
    this.#at += rest;
  }

  get ended(): boolean {
    return this.left === 0 && this.#index >= this.#blocks.length - 1;
  }
}

/** Characters may change their width where a record ends. */
function readCharacters(blocks: Blocks, length: number, flags: number, codePage: number | undefined): string {
  let text = '';
  let width = flags & TWO_BYTE_CHARACTERS ? 2 : 1;
  for (let rest = length; rest > 0; ) {
    const count = Math.min(rest, Math.floor(blocks.left / width));
    const bytes = blocks.take(count * width);
    text += width === 2 ? decodeUtf16le(bytes) : decode8bit(bytes, codePage);
    rest -= count;
    if (rest > 0) {
      if (!blocks.next()) break;
      width = blocks.field(1) & TWO_BYTE_CHARACTERS ? 2 : 1;
    }
  }
  return text;
}

/** The texts that cells share: a table that goes on in the records after its own. */
export function readSst(
  data: Buffer,
  continuations: readonly Buffer[],
  codePage: number | undefined,
): string[] {
  if (data.length < 8) return [];
  const count = data.readUInt32LE(4);
  const blocks = new Blocks([data.subarray(8), ...continuations]);
  const texts: string[] = [];
  while (texts.length < count && !blocks.ended) {
    const length = blocks.field(2);
    const flags = blocks.field(1);
    const formattingRuns = flags & HAS_FORMATTING ? blocks.field(2) : 0;
    const extensionBytes = flags & HAS_EXTENSION ? blocks.field(4) : 0;
    texts.push(readCharacters(blocks, length, flags, codePage));
    blocks.skip(formattingRuns * 4 + extensionBytes);
  }
  return texts;
}
