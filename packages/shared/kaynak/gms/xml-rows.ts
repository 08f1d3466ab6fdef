// A table as .NET writes it: a root, perhaps a schema, then an element for each row with one for each cell.
import { isIsoDate } from '../../dates/iso-date.ts';
import { ZvError } from '../../errors/zv-error.ts';
import { decodeEntities } from '../../text/xml-entities.ts';

/** By column; an empty cell is missing. */
export type XmlKaydi = ReadonlyMap<string, string>;

const SCHEMA_END = '</xs:schema>';
const CELL = /<([^\s<>/]+)(?:\s[^<>]*)?>([^<]*)<\/\1>/g;

function satirBaslangici(text: string): { at: number; tag: string } | null {
  const startTag = /<([A-Za-z_][^\s<>/]*)/g;
  const schema = text.indexOf(SCHEMA_END);
  if (schema >= 0) startTag.lastIndex = schema;
  else if (!startTag.test(text)) return null;
  const found = startTag.exec(text);
  return found?.[1] ? { at: found.index, tag: found[1] } : null;
}

function* rowTexts(text: string): Generator<string> {
  const first = satirBaslangici(text);
  if (!first) return;
  const [open, close] = [`<${first.tag}>`, `</${first.tag}>`];
  for (let from = text.indexOf(open, first.at); from >= 0; ) {
    const to = text.indexOf(close, from);
    if (to < 0) return;
    yield text.slice(from + open.length, to);
    from = text.indexOf(open, to);
  }
}

export function* xmlKayitlariGez(text: string): Generator<XmlKaydi> {
  for (const row of rowTexts(text)) {
    const cells = new Map<string, string>();
    for (const [, name = '', raw = ''] of row.matchAll(CELL)) {
      const value = decodeEntities(raw).trim();
      if (value) cells.set(name, value);
    }
    yield cells;
  }
}

/** Reads no cell. */
export function xmlKayitSayisi(text: string): number {
  let count = 0;
  for (const _ of rowTexts(text)) count++;
  return count;
}

/** Far more than a schema takes. */
const PIECE_LENGTH = 1_000_000;

/** A table of any size as small tables, each of whole rows. */
export async function* tablePieces(texts: AsyncIterable<string>): AsyncGenerator<string> {
  let held = '';
  for await (const text of texts) {
    held += text;
    if (held.length < PIECE_LENGTH) continue;
    const close = `</${satirBaslangici(held)?.tag}>`;
    const last = held.lastIndexOf(close);
    if (last < 0) throw new ZvError('DOGRULAMA', 'Yedek içindeki bir tablo dosyasının satırları tanınmadı.');
    yield held.slice(0, last + close.length);
    held = `<tablo>${held.slice(last + close.length)}`;
  }
  yield held;
}

/** The day of "2025-03-01T00:00:00+03:00". */
export function dayOf(cell = ''): string | null {
  const day = cell.slice(0, 10);
  return isIsoDate(day) ? day : null;
}
