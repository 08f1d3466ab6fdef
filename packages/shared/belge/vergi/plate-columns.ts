// A tax plate prints narrow labels in two columns, most of them over two lines, with the values beside them. Read line by
// line, the columns run into each other.
import type { PrintedWord } from '../taninma/printed-table.ts';
import { foldAsciiUpper } from './satirlar.ts';

/** The labels of the right column, each over one or two lines. */
const RIGHT_LABELS = ['VERGI DAIRESI', 'VERGI KIMLIK NO', 'TC KIMLIK NO', 'ISE BASLAMA TARIHI'];
const RIGHT_WORDS = /^(?:(?:VERGI|DAIRESI|KIMLIK|NO|T\.?C\.?|ISE|BASLAMA|TARIHI) ?)+$/;
const RIGHT_BEGINNINGS = /^(VERGI|DAIRESI|T\.?C\.?|ISE|TARIHI|NO)\b/;
/** Below them the columns are others. */
const TABLE_END = /^ANA FAALIYET/;

const wordOf = ({ text }: PrintedWord) => foldAsciiUpper(text).trim();

/** Where the labels of the right column begin: several stand below each other, one of them only there. */
function rightEdge(words: readonly PrintedWord[]): number | null {
  const labels = words.filter((word) => RIGHT_BEGINNINGS.test(wordOf(word)));
  const columns = labels
    .filter((word) => /^(DAIRESI|ISE\b)/.test(wordOf(word)))
    .map(({ left, size }) => labels.filter((other) => Math.abs(other.left - left) < size));
  const [best] = columns.sort((a, b) => b.length - a.length);
  return best && best.length > 2 ? Math.min(...best.map(({ left }) => left)) : null;
}

/** Words whose heights hardly differ, from top to bottom and from left to right. */
function rowsOf(words: readonly PrintedWord[]): PrintedWord[][] {
  const rows: PrintedWord[][] = [];
  for (const word of words.toSorted((a, b) => b.height - a.height)) {
    const row = rows.at(-1);
    if (row?.[0] && row[0].height - word.height < word.size / 2) row.push(word);
    else rows.push([word]);
  }
  return rows.map((row) => row.sort((a, b) => a.left - b.left));
}

const textOf = (words: readonly PrintedWord[]): string =>
  words
    .map(({ text }) => text)
    .join(' ')
    .replace(/\s+/g, ' ')
    .trim();

/** A long value of the left column may reach over the labels of the right one. */
function parted(row: readonly PrintedWord[], edge: number): { left: PrintedWord[]; right: PrintedWord[] } {
  const left: PrintedWord[] = [];
  const right: PrintedWord[] = [];
  for (const word of row) {
    const isLabel = Math.abs(word.left - edge) < word.size && RIGHT_BEGINNINGS.test(wordOf(word));
    const end = left.at(-1)?.right ?? Number.NEGATIVE_INFINITY;
    const goesOn = !right.length && word.left - end < word.size;
    if (!isLabel && (word.left < edge - word.size || goesOn)) left.push(word);
    else right.push(word);
  }
  return { left, right };
}

/** Each label with its value on a line of its own: the value stands beside any of the label's lines. */
function rightLines(rows: readonly PrintedWord[][]): string[] {
  const lines: string[] = [];
  let label = '';
  let value = '';
  for (const row of rows) {
    const own = row.filter((word) => RIGHT_WORDS.test(wordOf(word)));
    label = `${label} ${textOf(own)}`.trim();
    value = `${value} ${textOf(row.filter((word) => !own.includes(word)))}`.trim();
    const folded = foldAsciiUpper(label).replaceAll('.', '');
    if (!RIGHT_LABELS.some((known) => folded.endsWith(known))) continue;
    lines.push(`${label}: ${value}`);
    label = '';
    value = '';
  }
  return label || value ? [...lines, `${label} ${value}`.trim()] : lines;
}

/** A value over several lines goes to the nearest label. */
function leftLines(rows: readonly PrintedWord[][]): string[] {
  const begin = Math.min(...rows.flat().map(({ left }) => left));
  const isLabelled = ([first]: readonly PrintedWord[]) =>
    first !== undefined && first.left < begin + first.size;
  const labelled = rows.filter(isLabelled).map((row) => ({ row, height: row[0]?.height ?? 0, lines: [row] }));
  for (const row of rows.filter((own) => !isLabelled(own))) {
    const height = row[0]?.height ?? 0;
    const [nearest] = labelled.toSorted((a, b) => Math.abs(a.height - height) - Math.abs(b.height - height));
    nearest?.lines.push(row);
  }
  return labelled.map(({ lines }) => {
    const [label, ...values] = lines;
    const all = [label?.slice(1) ?? [], ...values].sort((a, b) => (b[0]?.height ?? 0) - (a[0]?.height ?? 0));
    return textOf([...(label?.slice(0, 1) ?? []), ...all.flat()]);
  });
}

/** The text of a plate, label by label; none of a page that isn't laid out like one. */
export function plateText(words: readonly PrintedWord[]): string | null {
  const edge = rightEdge(words);
  if (edge === null) return null;
  const rows = rowsOf(words);
  const end = rows.findIndex((row) => TABLE_END.test(foldAsciiUpper(textOf(row))));
  const isRight = (row: PrintedWord[]) => parted(row, edge).right.length > 0;
  const begin = rows.findIndex((row) =>
    row.some((word) => Math.abs(word.left - edge) < word.size && RIGHT_BEGINNINGS.test(wordOf(word))),
  );
  const table = rows.slice(begin, end < 0 ? rows.findLastIndex(isRight) + 1 : end);
  const sides = table.map((row) => parted(row, edge));
  const filled = (side: 'left' | 'right') => sides.map((row) => row[side]).filter((row) => row.length);
  return [
    ...rows.slice(0, begin).map(textOf),
    ...leftLines(filled('left')),
    ...rightLines(filled('right')),
    ...rows.slice(begin + table.length).map(textOf),
  ].join('\n');
}
