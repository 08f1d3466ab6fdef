/** UTF-16 is what spreadsheets write as "Unicode text"; it can only be told by its byte order mark. */
const encodingOfMark = ([first, second]: Uint8Array): string | undefined =>
  first === 0xff && second === 0xfe ? 'utf-16le' : first === 0xfe && second === 0xff ? 'utf-16be' : undefined;

/** Start and end of a transmitted message and of its text: no part of what it says. */
const MESSAGE_MARKS = ['\u0001', '\u0002', '\u0003', '\u0004'];

/** The text of a file: UTF-8 when the bytes are that, else the Turkish Windows code page. */
export const decodeTextBytes = (bytes: Uint8Array): string =>
  MESSAGE_MARKS.reduce((text, mark) => text.replaceAll(mark, ''), decoded(bytes));

function decoded(bytes: Uint8Array): string {
  const marked = encodingOfMark(bytes);
  if (marked) return new TextDecoder(marked).decode(bytes);
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes);
  } catch {
    return new TextDecoder('windows-1254').decode(bytes);
  }
}
