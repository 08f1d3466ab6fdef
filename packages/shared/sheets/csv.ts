export const DELIMITERS = [';', ',', '\t', '|'] as const;
export type Delimiter = (typeof DELIMITERS)[number];

const SAMPLE_LINES = 10;

/** Commas within an amount: "2,510,286.42", "100,50". */
const WITHIN_AMOUNT = /(?<=\d),(?=\d{1,3}(?!\d))/g;

/** The separator that occurs most often in the first lines; those within amounts count only when there are no others. */
export function detectDelimiter(lines: readonly string[]): Delimiter {
  const sample: string[] = [];
  for (const line of lines) {
    if (line.trim()) sample.push(line);
    if (sample.length === SAMPLE_LINES) break;
  }
  const plain = sample.map((line) => line.replace(WITHIN_AMOUNT, ''));
  const counted = plain.some((line) => DELIMITERS.some((known) => line.includes(known))) ? plain : sample;
  const countOf = (delimiter: string) =>
    counted.reduce((count, line) => count + line.split(delimiter).length - 1, 0);
  return DELIMITERS.reduce((best, delimiter) => (countOf(delimiter) > countOf(best) ? delimiter : best));
}

interface Line {
  cells: string[];
  /** The quote that began the last cell isn't closed. */
  open: boolean;
}

function readLine(line: string, delimiter: string): Line {
  if (!line.includes('"')) return { cells: line.split(delimiter).map((cell) => cell.trim()), open: false };
  const cells: string[] = [];
  let cell = '';
  let quoted = false;
  let begunQuoted = false;
  for (let at = 0; at < line.length; at++) {
    const character = line[at];
    if (character === '"') {
      if (quoted && line[at + 1] === '"') cell += line[++at];
      else {
        // ="100.10" keeps spreadsheets from reading a code as a number.
        if (!quoted && cell === '=') cell = '';
        begunQuoted = !quoted && !cell.trim();
        quoted = !quoted;
      }
    } else if (character === delimiter && !quoted) {
      cells.push(cell.trim());
      cell = '';
    } else cell += character;
  }
  cells.push(cell.trim());
  return { cells, open: quoted && begunQuoted };
}

/** Accounting programs leave quotes open: a cell that goes on for longer is none. */
const MOST_LINES_OF_CELL = 10;

/** How many of the next lines the open cell of a line goes on in; 0 when none of them closes it. */
function linesOfOpenCell(line: string, next: readonly string[], delimiter: string): number {
  const closing = next.findIndex((text) => /^(?:[^"]|"")*"(?!")/.test(text));
  const last = next[closing];
  if (last === undefined) return 0;
  const rest = last.replace(/^(?:[^"]|"")*" */, '');
  if (rest && !rest.startsWith(delimiter)) return 0;
  // Two rows, each with a stray quote, aren't one.
  const width = readLine([line, ...next.slice(0, closing + 1)].join('\n'), delimiter).cells.length;
  const areRows = [line, last].every((text) => text.split(delimiter).length >= width);
  return areRows ? 0 : closing + 1;
}

/** The lines of a CSV text as its rows: a quoted cell may go on for a few lines. */
export function* wholeLines(
  lines: readonly string[],
  delimiter: string,
): Generator<{ line: string; cells: string[]; firstLine: number }> {
  for (let at = 0; at < lines.length; at++) {
    const firstLine = at;
    let line = lines[at] ?? '';
    let { cells, open } = readLine(line, delimiter);
    while (open) {
      const more = linesOfOpenCell(line, lines.slice(at + 1, at + MOST_LINES_OF_CELL), delimiter);
      if (!more) break;
      line = [line, ...lines.slice(at + 1, at + 1 + more)].join('\n');
      at += more;
      ({ cells, open } = readLine(line, delimiter));
    }
    yield { line, cells, firstLine };
  }
}

export function csvTextToMatrix(text: string): string[][] {
  const lines = text.replace(/^\ufeff/, '').split(/\r\n|\n|\r/);
  while (lines.at(-1) === '') lines.pop();
  return Array.from(wholeLines(lines, detectDelimiter(lines)), ({ line, cells }) =>
    line.trim() ? cells : [],
  );
}
