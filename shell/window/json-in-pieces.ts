import { setImmediate } from 'node:timers/promises';

/** Writing so many items takes a few milliseconds at most. */
const ITEMS_AT_ONCE = 100;
/** Long lists stand no deeper in an answer. */
const DEEPEST_LIST = 4;
/** So much of a text is written, and so much of an answer handed over, within a few milliseconds. */
const PIECE_LENGTH = 200_000;

const isPlain = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && Object.getPrototypeOf(value) === Object.prototype;

const isHighHalf = (code: number): boolean => code >= 0xd800 && code <= 0xdbff;

/** What `JSON.stringify` gives, written with pauses and cut into pieces; none for what has no JSON. */
export async function jsonInPieces(value: unknown): Promise<string[]> {
  const written = new Pieces();
  await write(value, 0, written);
  return written.end();
}

class Pieces {
  readonly #pieces: string[] = [];
  #last: string[] = [];
  #length = 0;

  add(text: string): void {
    this.#last.push(text);
    this.#length += text.length;
    if (this.#length >= PIECE_LENGTH) this.end();
  }

  end(): string[] {
    if (this.#length) this.#pieces.push(this.#last.join(''));
    this.#last = [];
    this.#length = 0;
    return this.#pieces;
  }
}

async function write(value: unknown, depth: number, to: Pieces): Promise<void> {
  if (typeof value === 'string' && value.length > PIECE_LENGTH) return writeText(value, to);
  if (Array.isArray(value) && value.length > ITEMS_AT_ONCE) return writeList(value, to);
  if (depth >= DEEPEST_LIST || !isPlain(value) || 'toJSON' in value) {
    to.add(JSON.stringify(value) ?? '');
    return;
  }
  let before = '{';
  for (const [name, field] of Object.entries(value)) {
    if (field === undefined || typeof field === 'function') continue;
    to.add(`${before}${JSON.stringify(name)}:`);
    await write(field, depth + 1, to);
    before = ',';
  }
  to.add(before === '{' ? '{}' : '}');
}

async function writeList(items: readonly unknown[], to: Pieces): Promise<void> {
  for (let from = 0; from < items.length; from += ITEMS_AT_ONCE) {
    const some = JSON.stringify(items.slice(from, from + ITEMS_AT_ONCE)).slice(1, -1);
    to.add(`${from ? ',' : '['}${some}`);
    await setImmediate();
  }
  to.add(']');
}

async function writeText(text: string, to: Pieces): Promise<void> {
  to.add('"');
  for (let from = 0; from < text.length; ) {
    let end = from + PIECE_LENGTH;
    // The two halves of one character stay together.
    if (isHighHalf(text.charCodeAt(end - 1))) end++;
    to.add(JSON.stringify(text.slice(from, end)).slice(1, -1));
    from = end;
    await setImmediate();
  }
  to.add('"');
}
