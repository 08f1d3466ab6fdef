import { foldChars } from '../../../text/folding.ts';
import { bosluk, buyukHarfliMi } from '../../gazete/belge/yazim.ts';
import { baslikBul } from './basliklar.ts';
import { ekBasligiMi } from './ekler.ts';

/** "BİRİNCİ KISIM": groups articles. */
const DIVISION =
  /^(?:(?:\p{L}+\s){1,3}|[ivx\d]+\s*[.)-]?\s*)(?:kitap|kisim|bolum|ayirim|ayrim)(?:\s*\[\d{1,3}\])*\s*(?:[:–-].*)?$/u;
export const bolumMu = (line: string): boolean => line.length < 60 && DIVISION.test(foldChars(line));

/** Footnotes' marks may follow. */
const ENDS_SENTENCE = /[.:;]["”’)]*(?:\s*\[\d{1,3}\])*$/;
const ENDS_TEXT = /[.;]["”’)]*(?:\s*\[\d{1,3}\])*$/;
const ENDS_PART = /[.,:;”)]$/;
/** A numbered paragraph, a clause or a list's dash. */
const LIST_ITEM = /^“?(?:\(\d{1,3}\)|\p{L}{1,2}\)|\d{1,3}[.)] |[-–—•] )/u;
/** A shorter line than this share of the page's width is the last of its paragraph. */
const FULL_LINE = 0.85;

const isHeading = (line: string | undefined): boolean => line !== undefined && baslikBul([line]).length > 0;

/** Of printed lines, most go on in the middle of a sentence; whole paragraphs hardly ever do. */
function isWrapped(lines: readonly string[]): boolean {
  const wrapped = lines.filter((line, index) => {
    const previous = lines[index - 1];
    return previous && !ENDS_PART.test(previous) && /^\p{Ll}/u.test(line) && !LIST_ITEM.test(line);
  });
  return wrapped.length > lines.length / 12;
}

/** The beginning of an article's heading, which some texts print on two or three lines: "Geçici", "MADDE 27". */
const HALF_HEADING =
  /^(?:(?:ek|gecici|mukerrer)\s+)*(?:ek|gecici|mukerrer|madde(?:\s*\d+(?:\s*\/\s*[a-z]?)?(?:\s*\[\d{1,3}\])*)?)$/;
const MOST_HEADING_LINES = 4;

/** An annex's heading, "EK", may stand above its first article; the second one follows without it. */
function isAnnex(below: readonly string[]): boolean {
  const [first, second] = baslikBul(below);
  if (first?.satir !== 0 || first.no !== '1' || !second) return false;
  return (
    second.tur === 'madde' &&
    second.no === '2' &&
    !HALF_HEADING.test(foldChars(below[second.satir - 1] ?? ''))
  );
}

function basliklariBirlestir(lines: readonly string[]): string[] {
  const joined: string[] = [];
  for (let at = 0; at < lines.length; at++) {
    let line = lines[at] ?? '';
    let next = at;
    while (
      !(line === 'EK' && isAnnex(lines.slice(at + 1))) &&
      next - at < MOST_HEADING_LINES &&
      HALF_HEADING.test(foldChars(line)) &&
      lines[next + 1]
    )
      line += ` ${lines[++next]}`;
    const whole = next > at && baslikBul([line]).length > 0;
    joined.push(whole ? line : (lines[at] ?? ''));
    if (whole) at = next;
  }
  return joined;
}

/**
 * The paragraphs of a text, whether each has a line of its own or was broken into printed lines. An empty line always
 * parts two of them.
 */
export function paragraflar(text: string): string[] {
  const lines = basliklariBirlestir(
    text
      .normalize('NFC')
      .replace(/[\u00ad\u200b\ufeff]/g, '')
      .split(/\r\n|[\n\r\f]/)
      .map(bosluk),
  );
  if (!isWrapped(lines)) return lines.filter(Boolean);

  const lengths = lines.map(({ length }) => length).sort((a, b) => a - b);
  const full = (lengths[Math.floor(lengths.length * 0.95)] ?? 0) * FULL_LINE;
  const paragraphs: string[] = [];
  for (const [index, line] of lines.entries()) {
    const previous = lines[index - 1];
    if (!line) continue;
    if (previous && goesOn(previous, line, lines[index + 1], full))
      paragraphs.push(joined(paragraphs.pop() ?? '', line));
    else paragraphs.push(line);
  }
  return paragraphs;
}

/** No blank comes into an opened parenthesis or behind a hyphen. */
const joined = (line: string, next: string): string => line + (/\($|\p{L}-$/u.test(line) ? '' : ' ') + next;

/** Whether a printed line goes on with the next one. */
function goesOn(line: string, next: string, afterNext: string | undefined, full: number): boolean {
  if (line.endsWith('(')) return true;
  // The number of the page that the name stands on.
  if (/^\d{1,5}$/.test(line) && buyukHarfliMi(next)) return false;
  if (isHeading(next) || bolumMu(line) || bolumMu(next)) return false;
  if ([line, next].some((one) => one.length < full && ekBasligiMi(one))) return false;
  if (isHeading(line) && /[-–—]$/.test(line)) return true;
  // The title of the next article, which may end in a colon.
  if (isHeading(afterNext) && next.length < full && ENDS_SENTENCE.test(line) && !ENDS_TEXT.test(next))
    return false;
  if (buyukHarfliMi(line) !== buyukHarfliMi(next) && buyukHarfliMi(line) && line.length < full) return false;
  if (ENDS_PART.test(line) && LIST_ITEM.test(next)) return false;
  return !(ENDS_SENTENCE.test(line) && line.length < full && !/^\p{Ll}/u.test(next));
}
