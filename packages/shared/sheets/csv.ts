export const DELIMITERS = [';', ',', '\t'] as const;
export type Delimiter = (typeof DELIMITERS)[number];

const SAMPLE_LINES = 10;

/** Commas that group the digits of an amount: "2,510,286.42". */
const GROUPING = /(?<=\d),(?=\d{3}(?!\d))/g;

/** The separator that occurs most often in the first lines; those within amounts count only when there are no others. */
export function detectDelimiter(lines: readonly string[]): Delimiter {
  const sample: string[] = [];
  for (const line of lines) {
    if (line.trim()) sample.push(line);
    if (sample.length === SAMPLE_LINES) break;
  }
  const plain = sample.map((line) => line.replace(GROUPING, ''));
  const counted = plain.some((line) => DELIMITERS.some((known) => line.includes(known))) ? plain : sample;
  const countOf = (delimiter: string) =>
    counted.reduce((count, line) => count + line.split(delimiter).length - 1, 0);
  return DELIMITERS.reduce((best, delimiter) => (countOf(delimiter) > countOf(best) ? delimiter : best));
}

/** The trimmed cells of a line; quoted cells may hold the delimiter, and doubled quotes stand for one. */
export function splitLine(line: string, delimiter: string): string[] {
  if (!line.includes('"')) return line.split(delimiter).map((cell) => cell.trim());
  const cells: string[] = [];
  let cell = '';
  let quoted = false;
  for (let at = 0; at < line.length; at++) {
    const character = line[at];
    if (character === '"') {
      if (quoted && line[at + 1] === '"') cell += line[++at];
      else {
        // ="100.10" keeps spreadsheets from reading a code as a number.
        if (!quoted && cell === '=') cell = '';
        quoted = !quoted;
      }
    } else if (character === delimiter && !quoted) {
      cells.push(cell.trim());
      cell = '';
    } else cell += character;
  }
  cells.push(cell.trim());
  return cells;
}

/** The rows of a CSV text. Cells don't span lines: accounting programs leave quotes open. */
export function csvTextToMatrix(text: string): string[][] {
  const lines = text.replace(/^\ufeff/, '').split(/\r\n|\n|\r/);
  while (lines.at(-1) === '') lines.pop();
  const delimiter = detectDelimiter(lines);
  return lines.map((line) => (line.trim() ? splitLine(line, delimiter) : []));
}
