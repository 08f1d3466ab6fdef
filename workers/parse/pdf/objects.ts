/** An object of a PDF; the file is handled as Latin-1 text, so that places in it are those of the bytes. */
export interface PdfObjectEntry {
  no: number;
  /** After its header. */
  start: number;
  /** Where its "endobj" stands. */
  end: number;
  body: string;
}
export type PdfObjects = ReadonlyMap<number, PdfObjectEntry>;

/** The objects by their numbers; of two with the same number the later one counts. */
export function indexObjects(text: string): Map<number, PdfObjectEntry> {
  const objects = new Map<number, PdfObjectEntry>();
  let end = 0;
  for (const header of text.matchAll(/\b(\d{1,10})\s+\d{1,5}\s+obj\b/g)) {
    const start = header.index + header[0].length;
    if (end < start) end = text.indexOf('endobj', start);
    if (end < 0) break;
    const no = Number(header[1]);
    // Set anew: the order is that of the file.
    objects.delete(no);
    objects.set(no, { no, start, end, body: text.slice(start, end) });
  }
  return objects;
}

/** The dictionary of an object, up to its stream. */
export function dictionaryOf(body: string): string {
  const start = body.indexOf('<<');
  if (start < 0) return '';
  const stream = body.indexOf('stream', start);
  return body.slice(start, stream < 0 ? undefined : stream);
}

const integerAt = (text: string | undefined): number | null => {
  const found = text?.match(/^\s*(-?\d+)/)?.[1];
  return found === undefined ? null : Number(found);
};

/** The integer behind a key, which may stand in an object of its own. */
export function numberAfter(dictionary: string, key: string, objects: PdfObjects): number | null {
  const value = dictionary.match(new RegExp(`${key}(?![A-Za-z\\d])([^/>]{0,40})`))?.[1];
  const reference = value?.match(/^\s*(\d+)\s+0\s+R/)?.[1];
  return integerAt(reference ? objects.get(Number(reference))?.body : value);
}

/** The bytes of an object's stream. Without a usable length they run to its end mark. */
export function streamBytes(
  bytes: Uint8Array,
  text: string,
  { start, end }: PdfObjectEntry,
  length: number | null,
): Uint8Array | null {
  const keyword = text.indexOf('stream', start);
  if (keyword < 0 || keyword > end) return null;
  let from = keyword + 'stream'.length;
  if (text[from] === '\r') from++;
  if (text[from] === '\n') from++;
  if (length && length > 0 && from + length <= bytes.length) return bytes.subarray(from, from + length);
  let to = text.indexOf('endstream', from);
  if (to < 0) return null;
  while (to > from && /[\r\n]/.test(text.charAt(to - 1))) to--;
  return bytes.subarray(from, to);
}
