import { htmlToText } from '../../metin/html-text.ts';

/** Word and its relatives put footnotes behind the text and lead to them by links. */
const NOTE_LINK =
  /<a\b[^>]*\bhref\s*=\s*["']?#(?:_?(?:ftn|edn)|sdfootnote|sdendnote)[^>]*>[\s\S]*?<\/a\s*>/gi;
const NOTE = /<div\b[^>]*\bid\s*=\s*["']?(?:ftn|edn|sdfootnote|sdendnote)\d[^>]*>[\s\S]*?<\/div\s*>/gi;

/** The text of a page that a word processor wrote, a paragraph a line and without its footnotes. */
export const wordHtmlMetni = (html: string): string =>
  htmlToText(html.replace(NOTE, '').replace(NOTE_LINK, ''));
