// The table that a printed or scanned page shows: only the places of its words tell the columns.
import type { Row, SheetData } from '../../sheets/sheet.ts';
import { foldChars } from '../../text/folding.ts';

export interface PrintedWord {
  text: string;
  left: number;
  right: number;
  /** Of its base line, growing upwards. */
  height: number;
  /** Of its letters. */
  size: number;
}

/** In letter sizes: words of one line stand no higher, words of one cell no further apart. */
const SAME_LINE = 0.4;
const BLANK = 0.6;
/** In so few rows a text that reaches into the next column doesn't join the two. */
const FEW_ROWS = 0.03;
/** Lines of one cell stand closer than rows of one line, of which there are at least so many. */
const SAME_CELL = 0.93;
const PLAIN_ROWS = 0.1;

/** "1.234,56", "(1,234.56)", "0.00-", "1'234.5000", "₺1.234.567"; no date. */
const AMOUNT =
  /^[(+\-₺]*(?:(?:\d+|\d{1,3}(?:\.\d{3})+),\d\d(?:\d\d)?|(?:\d+|\d{1,3}(?:[,'’]\d{3})+)\.\d\d(?:\d\d)?|\d{1,3}(?:\.\d{3})+|\d{1,3}(?:,\d{3})+)[)+\-₺]*(?:\([AB]\))?$/;
/** An account where a line begins, an amount elsewhere. */
const SHORT_CODE = /^[1-9]\d\d(?:[.,]\d+)+$/;
/** What belongs to the amount beside it: its sign or currency. */
const MARK = /^(?:-|₺|TL|TRY)$/;

interface Span {
  left: number;
  right: number;
}

/** Words that stand together in a line; an amount always stands alone. */
interface Piece extends Span {
  words: PrintedWord[];
  isAmount: boolean;
}

interface Line {
  pieces: Piece[];
  height: number;
  hasAmounts: boolean;
}

const widthOf = ({ left, right }: Span): number => right - left;
const overlapOf = (one: Span, other: Span): number =>
  Math.min(one.right, other.right) - Math.max(one.left, other.left);

/** A line of a text printer comes as one text: its blanks are as wide as its letters. */
function singleWords(word: PrintedWord): PrintedWord[] {
  const letter = widthOf(word) / Math.max(word.text.length, 1);
  return Array.from(word.text.matchAll(/\S+/g), ({ 0: text, index }) => ({
    ...word,
    text,
    left: word.left + index * letter,
    right: word.left + (index + text.length) * letter,
  }));
}

function piecesOf(words: readonly PrintedWord[]): Piece[] {
  const pieces: Piece[] = [];
  for (const word of words.toSorted((one, other) => one.left - other.left)) {
    const last = pieces.at(-1);
    const isAmount = AMOUNT.test(word.text) && !(pieces.length === 0 && SHORT_CODE.test(word.text));
    const isNear = last !== undefined && word.left - last.right < word.size * BLANK;
    const isMarked = isAmount ? last?.words.every(({ text }) => MARK.test(text)) : MARK.test(word.text);
    if (last && isNear && (isMarked || !(isAmount || last.isAmount))) {
      last.words.push(word);
      last.right = Math.max(last.right, word.right);
      last.isAmount ||= isAmount;
    } else pieces.push({ words: [word], left: word.left, right: word.right, isAmount });
  }
  return pieces;
}

function linesOf(page: readonly PrintedWord[]): Line[] {
  const lines: PrintedWord[][] = [];
  for (const word of page.flatMap(singleWords).sort((one, other) => other.height - one.height)) {
    const line = lines.at(-1);
    if (line?.[0] && line[0].height - word.height < word.size * SAME_LINE) line.push(word);
    else lines.push([word]);
  }
  return lines.map((words) => {
    const pieces = piecesOf(words);
    return { pieces, height: words[0]?.height ?? 0, hasAmounts: pieces.some(({ isAmount }) => isAmount) };
  });
}

/** How far apart rows of one line stand. */
function plainDistance(pages: readonly (readonly Line[])[]): number {
  const distances = pages
    .flatMap((lines) => {
      const rows = lines.filter(({ hasAmounts }) => hasAmounts);
      return rows.slice(1).map(({ height }, index) => (rows[index]?.height ?? 0) - height);
    })
    .sort((one, other) => one - other);
  return distances[Math.floor(distances.length * PLAIN_ROWS)] ?? 0;
}

/** "1. Kasa", "100.01 Kasa"; no date. */
const NUMBERED = /^(?:\d{1,2}\. *\p{L}|[1-9]\d\d(?:[.\-/ ]|$))/u;
/** What stands for no amount. */
const NOTHING = /^(?:0|-|–)$/;
/** "100.01 Kasa", "Kasa 100", "1. Kasa", "B. Satış İndirimleri", "II. Duran Varlıklar" */
const LABEL = /(?:^|\s)(?:\d|[A-ZIVX]+\.\s)/;

const lineText = ({ pieces }: Line): string =>
  textOf(
    pieces
      .flatMap(({ words, isAmount }) => (isAmount ? [] : words))
      .filter(({ text }) => !NOTHING.test(text)),
  );

/**
 * In a high row the account may stand at the top and its amounts at the bottom; and a numbered row without amounts goes
 * on in the next line, unless that begins one of its own or sums others.
 */
function isRestOfRow(line: Line, row: readonly Line[]): boolean {
  const text = lineText(line);
  const before = row.map(lineText).join(' ');
  if (!line.hasAmounts || row.some(({ hasAmounts }) => hasAmounts)) return false;
  return text
    ? NUMBERED.test(before) && !LABEL.test(text) && !/toplam|yekun/.test(foldChars(text))
    : LABEL.test(before);
}

/** Names and headings may take several lines, above, below or around that of their row's amounts. */
function printedRows(lines: readonly Line[], distance: number): Line[][] {
  const rows: Line[][] = [];
  for (const line of lines) {
    const row = rows.at(-1) ?? [];
    const above = row.at(-1)?.height ?? Number.POSITIVE_INFINITY;
    const isNear = above - line.height < distance * SAME_CELL;
    const isFull = line.hasAmounts && row.some(({ hasAmounts }) => hasAmounts);
    if (!isFull && (isNear || isRestOfRow(line, row))) row.push(line);
    else rows.push([line]);
  }
  return rows;
}

/** Spans that overlap count as one. */
function joined(spans: readonly Span[]): Span[] {
  const found: Span[] = [];
  for (const { left, right } of spans.toSorted((one, other) => one.left - other.left)) {
    const last = found.at(-1);
    if (last && left < last.right) last.right = Math.max(last.right, right);
    else found.push({ left, right });
  }
  return found;
}

/** Where texts stand in more than a few of the rows, beside the columns of amounts. */
function textColumns(texts: readonly Span[], amounts: readonly Span[], rowCount: number): Span[] {
  const counts = new Map<number, number>();
  for (const { left, right } of texts)
    for (let at = Math.floor(left); at < right; at++)
      if (!amounts.some((column) => at >= Math.floor(column.left) && at < column.right))
        counts.set(at, (counts.get(at) ?? 0) + 1);
  const filled = [...counts].filter(([, count]) => count > rowCount * FEW_ROWS).map(([at]) => at);
  const columns: Span[] = [];
  for (const at of filled.sort((one, other) => one - other)) {
    const last = columns.at(-1);
    if (last && last.right === at) last.right = at + 1;
    else columns.push({ left: at, right: at + 1 });
  }
  return columns;
}

/** Longer than "100.01", which might be an amount. */
const LONG_CODE = /^[1-9]\d\d(?:[.\-/]\d+){2,}$/;

function amountColumns(lines: readonly Line[]): Span[] {
  const pieces = lines.flatMap(({ pieces: own }) => own);
  const codes = pieces.filter(({ words }) => LONG_CODE.test(words[0]?.text ?? ''));
  const isOfCodes = (column: Span) => codes.some((code) => overlapOf(column, code) > 0);
  return joined(pieces.filter(({ isAmount }) => isAmount)).filter((column) => !isOfCodes(column));
}

/** The columns of the rows with amounts. */
function columnsOf(lines: readonly Line[]): Span[] {
  const rows = lines.filter(({ hasAmounts }) => hasAmounts);
  const pieces = rows.flatMap(({ pieces: own }) => own);
  const amounts = amountColumns(rows);
  const texts = pieces.filter(({ isAmount }) => !isAmount);
  return [...amounts, ...textColumns(texts, amounts, rows.length)].sort(
    (one, other) => one.left - other.left,
  );
}

/** However a heading stands in its cell, it begins behind the amounts of the column before. */
const columnOfHeading = (columns: readonly Span[], { left }: Span): number =>
  columns.findIndex(({ right }) => left < right);

function columnOfCell(columns: readonly Span[], cell: Span): number {
  const overlaps = columns.map((column) => overlapOf(column, cell));
  return overlaps.indexOf(Math.max(...overlaps));
}

/** A code that nearly touches its name is a column of its own where other rows keep them apart. */
const cellsOf = ({ pieces, hasAmounts }: Line): readonly (readonly PrintedWord[])[] =>
  pieces.flatMap(({ words, isAmount }) =>
    hasAmounts && !isAmount && /^\d/.test(words[0]?.text ?? '') ? words.map((word) => [word]) : [words],
  );

function rowOf(lines: readonly Line[], columns: readonly Span[]): Row {
  const isHeading = !lines.some(({ hasAmounts }) => hasAmounts);
  const texts: string[][] = columns.map(() => []);
  for (const words of lines.flatMap(cellsOf)) {
    const span = { left: words[0]?.left ?? 0, right: words.at(-1)?.right ?? 0 };
    const column = isHeading ? columnOfHeading(columns, span) : columnOfCell(columns, span);
    texts.at(column)?.push(textOf(words));
  }
  return texts.map((own) => own.join(' ') || null);
}

const textOf = (words: readonly PrintedWord[]): string => words.map(({ text }) => text).join(' ');

/** What the rows with amounts tell of. */
const labelsOf = (page: readonly Line[]): string[] =>
  page
    .filter(({ hasAmounts }) => hasAmounts)
    .flatMap(
      ({ pieces }) =>
        pieces.flatMap(({ words, isAmount }) => (isAmount ? [] : textOf(words))).join(' ') || [],
    );

/** In letter sizes: the amounts of one column end at one place, or begin there. */
const SAME_EDGE = 0.5;

/** Columns that overlap those before without standing in line with them are another table's. */
function isOtherTable(page: readonly Line[], table: readonly (readonly Line[])[]): boolean {
  const before = amountColumns(table.flat());
  const distance = SAME_EDGE * (page[0]?.pieces[0]?.words[0]?.size ?? 0);
  return amountColumns(page).some((own) => {
    const crossed = before.filter((column) => overlapOf(column, own) > 0);
    const isInLine = ({ left, right }: Span) =>
      Math.abs(left - own.left) < distance || Math.abs(right - own.right) < distance;
    return crossed.length > 0 && !crossed.some(isInLine);
  });
}

/** A page that tells of the same rows as those before begins a table of its own, of another year or company. */
function tablesOf(pages: readonly (readonly Line[])[]): { firstPage: number; pages: (readonly Line[])[] }[] {
  const tables: { firstPage: number; pages: (readonly Line[])[] }[] = [];
  let known = new Set<string>();
  for (const [index, page] of pages.entries()) {
    const labels = labelsOf(page);
    const repeated = labels.filter((label) => known.has(label)).length;
    const table = tables.at(-1);
    if (table && repeated * 2 <= labels.length && !isOtherTable(page, table.pages)) table.pages.push(page);
    else {
      tables.push({ firstPage: index + 1, pages: [page] });
      known = new Set();
    }
    for (const label of labels) known.add(label);
  }
  return tables;
}

function tableRows(pages: readonly (readonly Line[])[]): Row[] {
  const columns = columnsOf(pages.flat());
  const distance = plainDistance(pages);
  return columns.length
    ? pages.flatMap((page) => printedRows(page, distance).map((row) => rowOf(row, columns)))
    : [];
}

/** The tables of a document, each in columns of its own. */
export function printedTables(pages: readonly (readonly PrintedWord[])[]): SheetData[] {
  const tables = tablesOf(pages.map(linesOf));
  return tables.flatMap(({ firstPage, pages: own }) => {
    const rows = tableRows(own);
    return rows.length ? [{ name: tables.length > 1 ? `${firstPage}. sayfa` : 'PDF', rows }] : [];
  });
}

/** Of a text printer, whose letters and lines all take the same room. */
const PRINTER = { letter: 5, size: 10, line: 12 };

/** The pages of a text that was written for a printer. */
export const printedPages = (text: string): PrintedWord[][] =>
  text.split('\f').map((page) =>
    page.split(/\r\n?|\n/).flatMap((line, index) =>
      Array.from(line.matchAll(/[^\s|]+/g), ({ 0: word, index: at }) => ({
        text: word,
        left: at * PRINTER.letter,
        right: (at + word.length) * PRINTER.letter,
        height: -index * PRINTER.line,
        size: PRINTER.size,
      })),
    ),
  );
