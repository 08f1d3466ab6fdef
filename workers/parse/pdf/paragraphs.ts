// The text of a printed document as its paragraphs, without the heads, numbers and footnotes of its pages. Only the
// places of the words tell where a paragraph ends.
import type { TextItem } from '#shared/beyanname/reading/page-lines.ts';
import { baslikBul } from '#shared/mevzuat/kaynak/metin/basliklar.ts';
import { dipnotMu } from '#shared/mevzuat/kaynak/metin/dipnotlar.ts';
import { readPdfPages } from './text-layer.ts';

interface Word {
  text: string;
  left: number;
  right: number;
  /** Of its base line, growing upwards. */
  height: number;
  size: number;
}

interface Line extends Word {
  /** A footnote begins here. */
  note: boolean;
  /** Its texts stand in columns. */
  row: boolean;
}

interface Page {
  no: number;
  lines: Line[];
}

/** Texts of one printed line may stand a little apart. */
const SAME_LINE = 3;
/** Gaps in letter sizes: a wider one is a blank, or parts two columns. */
const BLANK = 0.15;
const COLUMN_GAP = 2.5;

const wordsOf = (texts: readonly (TextItem & { width: number })[]): Word[] =>
  texts.flatMap(({ str: text, width, transform: [, , slant = 0, upright = 0, left = 0, height = 0] }) =>
    text.trim() ? [{ text, left, right: left + width, height, size: Math.hypot(slant, upright) }] : [],
  );

/** The size of most letters. */
function usualSize(words: readonly Word[]): number {
  const letters = new Map<number, number>();
  for (const { text, size } of words) letters.set(size, (letters.get(size) ?? 0) + text.length);
  return [...letters].reduce((most, entry) => (entry[1] > most[1] ? entry : most), [0, 0])[0];
}

/** A footnote's number, small and above the line. The numbers of neighbours may come as one: "9596". */
const isMark = ({ text, size }: Word, bodySize: number): boolean =>
  size < bodySize * 0.8 && /^\s*[[(]?(?:\d+|\*{1,3})[\])]?\s*$/.test(text);

const isBeside = (mark: Word, { right, height, size }: Word): boolean =>
  Math.abs(mark.left - right) < SAME_LINE && mark.height > height && mark.height < height + size;

/** The number of "m²" is no footnote's. */
const isUnit = (word: Word): boolean => /(?:^|[\s\d])[ckd]?m$/i.test(word.text);

function linesOf(words: readonly Word[], bodySize: number): Line[] {
  const plain = words.filter((word) => !isMark(word, bodySize)).sort((a, b) => b.height - a.height);
  const marks = words.filter((word) => isMark(word, bodySize));
  const rows: Word[][] = [];
  for (const word of plain) {
    const power = isUnit(word) && marks.find((mark) => isBeside(mark, word));
    const whole = power ? { ...word, text: word.text + power.text.trim(), right: power.right } : word;
    const row = rows.at(-1);
    if (row?.[0] && row[0].height - word.height < SAME_LINE) row.push(whole);
    else rows.push([whole]);
  }
  return rows.map((row) => {
    const line = lineOf(row.sort((a, b) => a.left - b.left));
    // In front of its line a mark begins a footnote; elsewhere it only leads there.
    const note = marks.some(
      ({ right, height }) =>
        right <= line.left + 1 && height >= line.height - 1 && height < line.height + line.size,
    );
    return { ...line, note };
  });
}

function lineOf(row: readonly Word[]): Omit<Line, 'note'> {
  let text = '';
  let right = row[0]?.left ?? 0;
  let widest = 0;
  for (const word of row) {
    const gap = (word.left - right) / word.size;
    widest = Math.max(widest, gap);
    text += (gap > BLANK ? ' ' : '') + word.text;
    right = Math.max(right, word.right);
  }
  const [first] = row;
  return {
    text: text.replace(/\s+/g, ' ').trim(),
    left: first?.left ?? 0,
    right,
    height: first?.height ?? 0,
    size: usualSize(row),
    row: widest > COLUMN_GAP,
  };
}

const ENDS_SENTENCE = /[.;:]["”’)]*$/;

/** Footnotes are the last lines of their page, in smaller letters; one may go on at the foot of the next page. */
function withoutFootnotes(pages: readonly Page[], bodySize: number): Page[] {
  let goesOn = false;
  return pages.map(({ no, lines }) => {
    const lastOfBody = lines.findLastIndex(({ size }) => size >= bodySize - 0.4);
    const small = lines.slice(lastOfBody + 1);
    const marked = lines.findIndex(({ note }) => note);
    const written = small.findIndex(({ text }) => dipnotMu(text));
    const starts = [
      marked,
      written < 0 ? -1 : lastOfBody + 1 + written,
      goesOn && small.length ? lastOfBody + 1 : -1,
    ];
    const start = Math.min(...starts.map((place) => (place < 0 ? lines.length : place)));
    const notes = lines.slice(start);
    goesOn = notes.length > 0 && !ENDS_SENTENCE.test(notes.at(-1)?.text ?? '');
    return { no, lines: lines.slice(0, start) };
  });
}

const MOST_HEAD_LINES = 3;
/** Heads may differ between left and right pages; a line that only happens to end some pages is no head. */
const FEWEST_PAGES = 3;
const SHARE_OF_PAGES = 0.3;

/** What stands at the same edge of several pages, but for the page's number. */
function withoutPageHeads(pages: readonly Page[]): Page[] {
  let rest = [...pages];
  const fewest = Math.max(FEWEST_PAGES, pages.length * SHARE_OF_PAGES);
  for (const edge of [0, -1]) {
    for (let round = 0; round < MOST_HEAD_LINES; round++) {
      const keyOf = ({ no, lines }: Page) =>
        lines.at(edge)?.text.replace(/\d+/g, (number) => `#${Number(number) - no}`) ?? '';
      const pagesOf = Map.groupBy(rest, keyOf);
      const repeated = (page: Page) => (pagesOf.get(keyOf(page))?.length ?? 0) >= fewest;
      if (!rest.some((page) => page.lines.length && repeated(page))) break;
      rest = rest.map((page) =>
        repeated(page) ? { ...page, lines: edge ? page.lines.slice(0, -1) : page.lines.slice(1) } : page,
      );
    }
  }
  return rest;
}

/** Which place that share of the lines doesn't reach: a few may stick out of the column. */
const placeOf = (places: readonly number[], share: number): number =>
  places.toSorted((a, b) => a - b)[Math.floor(places.length * share)] ?? 0;

const LIST_ITEM = /^“?(?:\(\d{1,3}\)|\p{L}{1,2}\)|\d{1,3}[.)] |[-–—•] )/u;
const INDENT = 8;
const HANGING_INDENT = 40;

interface Column {
  left: number;
  right: number;
  /** Between two lines of one paragraph. */
  pitch: number;
}

const WIDE_PITCH = 1.25;

function columnOf(lines: readonly Line[]): Column {
  const steps = lines.map((line, index) => stepTo(lines[index - 1], line)).filter((step) => step > 0);
  return {
    left: placeOf(
      lines.map(({ left }) => left),
      0.1,
    ),
    right: placeOf(
      lines.map(({ right }) => right),
      0.9,
    ),
    pitch: placeOf(steps, 0.1),
  };
}

/** How far down the next line stands; negative on the next page. */
const stepTo = (line: Line | undefined, next: Line): number => (line ? line.height - next.height : 0);

/** Whether a paragraph ends with the line: its last one leaves room, and a new one is indented or stands apart. */
function endsWith(line: Line, next: Line, column: Column): boolean {
  if (line.row || next.row || stepTo(line, next) > column.pitch * WIDE_PITCH) return true;
  if (baslikBul([next.text]).length) return true;
  const [word = ''] = next.text.split(' ');
  const letter = (next.right - next.left) / next.text.length;
  if (line.right + letter * (word.length + 1) < column.right - 1) return true;
  if (next.left - column.left < INDENT) return /[.,:;]$/.test(line.text) && LIST_ITEM.test(next.text);
  // Lines of an indented block go on where they began; a list's lines stand behind its letters.
  if (Math.abs(next.left - line.left) < 1) return /[.,:;”)]$/.test(line.text) || /^\p{Lu}/u.test(next.text);
  const hanging = next.left - line.left;
  return !(hanging > 0 && hanging < HANGING_INDENT && LIST_ITEM.test(line.text));
}

/** One paragraph a line; empty for a scan. */
export async function extractPdfParagraphs(bytes: Uint8Array): Promise<string> {
  const words = await readPdfPages(bytes, wordsOf);
  const bodySize = usualSize(words.flat());
  const pages = words.map((own, index) => ({ no: index + 1, lines: linesOf(own, bodySize) }));
  const lines = withoutFootnotes(withoutPageHeads(pages), bodySize).flatMap((page) => page.lines);
  const column = columnOf(lines);
  const paragraphs: string[] = [];
  for (const [index, line] of lines.entries()) {
    const previous = lines[index - 1];
    if (!previous || endsWith(previous, line, column)) paragraphs.push(line.text);
    else paragraphs.push(`${paragraphs.pop()}${/\p{L}-$/u.test(previous.text) ? '' : ' '}${line.text}`);
  }
  return paragraphs.join('\n');
}
