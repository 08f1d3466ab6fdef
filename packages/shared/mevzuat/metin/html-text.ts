import { decodeHTMLStrict } from 'entities';

const HIGHEST_CODE_POINT = 0x10ffff;

/** A reference without its semicolon, an unknown name and a number that is no character's stay as they are written. */
export const decodeHtmlEntities = (text: string): string =>
  text.replace(/&(?:#x([\da-f]+)|#(\d+)|[a-z][a-z\d]*);/gi, (reference, hex?: string, decimal?: string) => {
    const code = hex ? Number.parseInt(hex, 16) : Number(decimal ?? 1);
    return code > 0 && code <= HIGHEST_CODE_POINT ? decodeHTMLStrict(reference) : reference;
  });

const COMMENT = /<!--[\s\S]*?-->/g;
const UNSEEN = /<(script|style|head)\b[^>]*>[\s\S]*?<\/\1\s*>/gi;
/** One that is left open ends where the next block begins. */
const PARAGRAPH =
  /<p\b[^>]*>([\s\S]*?)(?:<\/p\s*>|(?=<\/?(?:p|div|table|tr|td|ul|ol|li|h[1-6]|section|article)\b)|$)/gi;
const LINE_END = /<br\s*\/?\s*>|<\/(?:div|tr|li|h[1-6]|table|ul|ol|section|article)\s*>/gi;
const CELL_END = /<\/t[dh]\s*>/gi;
const TAG = /<\/?[a-z!?][^>]*>/gi;

/** As a search finds the words: letters in one piece, without the signs that only tell where a line may end. */
const printed = (html: string): string =>
  decodeHtmlEntities(html.replace(TAG, ''))
    .normalize()
    .replace(/[\u00ad\u200b\ufeff]/g, '');

/** The text that a page shows, a paragraph a line. */
export function htmlToText(html: string): string {
  const text = html
    .replace(COMMENT, ' ')
    .replace(UNSEEN, ' ')
    // A page's source wraps its lines anywhere within a paragraph, even within a phrase.
    .replace(PARAGRAPH, (_, content: string) => `${content.replace(/\s+/g, ' ')}\n`)
    .replace(LINE_END, '\n')
    .replace(CELL_END, ' ');
  return printed(text)
    .split(/\r?\n/)
    .map((line) => line.replace(/\s+/g, ' ').trim())
    .filter((line, index, lines) => line || lines[index - 1])
    .join('\n')
    .trim();
}

/** A heading or title as one line of plain text. */
export const inlineText = (html: string): string => printed(html).replace(/\s+/g, ' ').trim();
