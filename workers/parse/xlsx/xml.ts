import { TOO_LARGE_MESSAGE, UnreadableFileError } from '../unreadable-file.ts';

/** What a scanner tells of a document. Names come without their prefix. */
export interface XmlReader {
  open(name: string, attributes: string): void;
  text?(text: string): void;
  close?(name: string): void;
}

/** No cell holds more than 32,767 characters. */
const LONGEST_TEXT = 10_000_000;

const SLASH = 47;
const MARKUP = 33; // "!"
const INSTRUCTION = 63; // "?"

/** Reads XML that comes in pieces. It knows no entities but the built-in ones, so a document can't grow by itself. */
export function xmlScanner(reader: XmlReader): (piece: string) => void {
  let rest = '';
  return (piece) => {
    const text = rest + piece;
    let at = 0;
    for (;;) {
      const start = text.indexOf('<', at);
      const end = start < 0 ? -1 : tagEnd(text, start);
      if (end < 0) break;
      if (start > at) reader.text?.(text.slice(at, start));
      readTag(text, start, end, reader);
      at = end + 1;
    }
    rest = text.slice(at);
    if (rest.length > LONGEST_TEXT) throw new UnreadableFileError(TOO_LARGE_MESSAGE);
  };
}

/** Comments and texts taken literally may hold a ">". */
function tagEnd(text: string, start: number): number {
  if (text.charCodeAt(start + 1) !== MARKUP) return text.indexOf('>', start);
  const closing = text.startsWith('<!--', start) ? '-->' : text.startsWith('<![CDATA[', start) ? ']]>' : '>';
  const end = text.indexOf(closing, start);
  return end < 0 ? end : end + closing.length - 1;
}

function readTag(text: string, start: number, end: number, reader: XmlReader): void {
  const first = text.charCodeAt(start + 1);
  if (first === INSTRUCTION) return;
  if (first === MARKUP) {
    if (text.startsWith('<![CDATA[', start))
      reader.text?.(text.slice(start + 9, end - 2).replaceAll('&', '&amp;'));
    return;
  }
  if (first === SLASH) {
    reader.close?.(plainName(text.slice(start + 2, end).trimEnd()));
    return;
  }
  const empty = text.charCodeAt(end - 1) === SLASH;
  const last = empty ? end - 1 : end;
  let nameEnd = start + 1;
  while (nameEnd < last && text.charCodeAt(nameEnd) > 32) nameEnd++;
  const name = plainName(text.slice(start + 1, nameEnd));
  reader.open(name, text.slice(nameEnd, last));
  if (empty) reader.close?.(name);
}

const plainName = (name: string) => name.slice(name.indexOf(':') + 1);

/** An attribute as it is written, without its prefix. */
export function attribute(attributes: string, name: string): string | undefined {
  for (let at = attributes.indexOf(name); at >= 0; at = attributes.indexOf(name, at + 1)) {
    const before = attributes.charCodeAt(at - 1);
    const value = at + name.length + 2;
    if ((before > 32 && before !== 58) || attributes.charCodeAt(value - 2) !== 61) continue;
    const end = attributes.indexOf(attributes.charAt(value - 1), value);
    return end < 0 ? undefined : attributes.slice(value, end);
  }
  return undefined;
}
