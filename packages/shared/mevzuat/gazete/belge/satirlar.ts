import { FOLDED_MONTH_NAMES } from '../../../text/dates.ts';
import { foldChars } from '../../../text/folding.ts';
import { bolumBasligiBul } from './basliklar.ts';
import { kurumSatiriMi } from './kurum.ts';
import { ALINTI_AC, bosluk, buyukHarfliMi, GAZETE_TARIHI } from './yazim.ts';

/** The head of a page, whole or in the pieces that a PDF makes of it. */
const PAGE_HEADS = [
  new RegExp(`^${GAZETE_TARIHI.source}(?: resmi gazete sayi ?: ?\\d{4,6}(?: \\(.*mukerrer\\))?)?$`),
  new RegExp(`^\\d{1,2} (?:${FOLDED_MONTH_NAMES.join('|')}) \\d{4} ?[-–—] ?sayi ?: ?\\d{4,6}\\b`),
  /^(?:t\. ?c\. ?)?resmi gazete$/,
  /^sayi ?: ?\d{4,6}(?: \(.*mukerrer\))?$/,
  /^sayfa ?: ?\d{1,4}\b/,
];
export const sayfaBasiMi = (line: string): boolean => {
  const folded = foldChars(line);
  return PAGE_HEADS.some((head) => head.test(folded));
};

/** The longest line that a printed page has room for; longer ones are whole paragraphs. */
const PRINTED_WIDTH = 200;
/** A shorter line than this share of the page's width is the last of its paragraph. */
const FULL_LINE = 0.85;

/** The width of the text's page; none when its lines aren't those of a page. */
function pageWidth(lines: readonly string[]): number {
  const lengths = lines
    .map(({ length }) => length)
    .filter(Boolean)
    .sort((a, b) => a - b);
  // Tables and headings may stick out.
  const width = lengths[Math.floor(lengths.length * 0.95)] ?? 0;
  return width > PRINTED_WIDTH ? Number.POSITIVE_INFINITY : width;
}

const ENDS_SENTENCE = /[.:;]”?$/;
const ENDS_PART = /[.,:;”]$/;
/** Folded; a heading without a dash is a page's broken reference to an article unless it is in capitals. */
const ARTICLE_HEAD = /^“?(?:(?:ek|gecici|mukerrer) )*madde \d+(?:\/[a-z])? ?[-–—]/;
const CAPITAL_ARTICLE_HEAD = /^“?(?:(?:EK|GEÇİCİ|MÜKERRER) )*MADDE \d/;
const LONELY_ARTICLE_HEAD = /^“?(?:(?:EK|GEÇİCİ|MÜKERRER) )*MADDE \d+(?:\/\p{Lu})? ?[-–—]?$/u;
/** A numbered paragraph, a clause or a list's dash. */
const LIST_ITEM = /^“?(?:\(\d+\)|\p{L}{1,2}\)|\d+[.)] |[-–—•] )/u;

/** Whether a printed line goes on with the next one. */
function continues(line: string, next: string, width: number): boolean {
  if (CAPITAL_ARTICLE_HEAD.test(next) || ARTICLE_HEAD.test(foldChars(next))) return false;
  if (LONELY_ARTICLE_HEAD.test(line)) return true;
  if (buyukHarfliMi(line) || kurumSatiriMi(line) || kurumSatiriMi(next) || bolumBasligiBul(next))
    return false;
  if (ENDS_SENTENCE.test(line) && buyukHarfliMi(next)) return false;
  if (ENDS_PART.test(line) && LIST_ITEM.test(next)) return false;
  if (line.length >= width * FULL_LINE) return !(ENDS_SENTENCE.test(line) && next.startsWith(ALINTI_AC));
  return !ENDS_PART.test(line) && /^\p{Ll}/u.test(next);
}

const joined = (line: string, next: string): string => {
  if (!/\p{L}-$/u.test(line)) return `${line} ${next}`;
  return /^\p{Ll}/u.test(next) ? line.slice(0, -1) + next : line + next;
};

/**
 * A Gazette text as paragraphs with an empty line between them, whether it comes from a web page or from the
 * lines of printed pages, whose heads are left out. Headings keep their lines.
 */
export function gazeteSatirlari(text: string): string[] {
  // The analysis marks quotations with characters for private use; soft hyphens are the page's.
  const lines = text
    .normalize('NFC')
    .replace(/[\u00ad\ufeff\ue000-\ue003]/g, '')
    .split(/\r\n|[\n\r\f]/)
    .map(bosluk)
    .filter((line) => !sayfaBasiMi(line));
  const width = pageWidth(lines);
  const paragraphs: string[] = [];
  let previous = '';
  for (const line of lines) {
    const open = paragraphs.at(-1);
    if (previous && line && open && continues(previous, line, width)) {
      paragraphs[paragraphs.length - 1] = joined(open, line);
    } else if (line) {
      if (open) paragraphs.push('');
      paragraphs.push(line);
    }
    previous = line;
  }
  return paragraphs;
}
