import { printableLines } from '../layout/wording.ts';
import type { Pen, Run } from './pen.ts';

export interface Line {
  runs: Run[];
  width: number;
}

/** Sums of widths differ in their last digits. */
const TOLERANCE = 0.01;
/** A word with the blanks before it; a unit stays with its number. */
const WORD = / *[^ ]+(?:(?<=\d[^ ]*) (?:[₺$€£]|(?:kat|puan|gün|ay|yıl|TL|USD|EUR|GBP)(?!\p{L}))[^ ]*)?| +/gu;

/** Breaks between words, and inside a word only when it is longer than a whole line. */
export function breakLines(pen: Pen, runs: readonly Run[], room: number): Line[] {
  let line: Line = { runs: [], width: 0 };
  const lines = [line];
  let lastRun: Run | undefined;

  const fits = (text: string, run: Run) => line.width + pen.width(text, run) <= room + TOLERANCE;
  function newLine() {
    line = { runs: [], width: 0 };
    lines.push(line);
  }
  function add(text: string, run: Run) {
    const open = lastRun === run ? line.runs.at(-1) : undefined;
    if (open) open.text += text;
    else line.runs.push({ ...run, text });
    line.width += pen.width(text, run);
    lastRun = run;
  }
  function addWord(word: string, run: Run) {
    if (fits(word, run)) return add(word, run);
    const bare = word.trimStart();
    if (bare && line.width) newLine();
    if (fits(bare, run)) return add(bare, run);
    for (const letter of bare) {
      if (line.width && !fits(letter, run)) newLine();
      add(letter, run);
    }
  }

  for (const run of runs)
    for (const [index, text] of printableLines(run.text).entries()) {
      if (index) newLine();
      if (fits(text, run)) add(text, run);
      else for (const word of text.match(WORD) ?? []) addWord(word, run);
    }
  return lines;
}

/** As much of a text as one line holds. */
export function clippedLine(pen: Pen, run: Run, room: number): Run {
  if (pen.width(run.text, run) <= room) return run;
  const [first] = breakLines(pen, [run], room - pen.width('…', run));
  return { ...run, text: `${first?.runs[0]?.text ?? ''}…` };
}
