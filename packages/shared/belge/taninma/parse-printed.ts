import type { ParseHints, ParseOutcome } from './outcome.ts';
import { parseRows } from './parse-rows.ts';
import { parseText } from './parse-text.ts';
import { type PrintedWord, printedTables } from './printed-table.ts';

export interface PrintedPages {
  /** In printed lines. */
  text: string;
  /** Each page's words and their places. */
  words: readonly (readonly PrintedWord[])[];
}

/** How many of the checks that a reading should pass it fails. */
const faultsOf = ({ checks }: ParseOutcome): number =>
  checks.filter(({ passed, severity }) => !passed && severity !== 'INFO').length;

/**
 * Reads a printed document: a trial balance by the places of its words, a declaration by its text, and a statement in
 * whichever way its figures agree better.
 */
export function parsePrinted({ text, words }: PrintedPages, hints: ParseHints): ParseOutcome {
  const outcome = parseText(text, hints);
  if (outcome.needsOcr) return outcome;
  const tables = printedTables(words);
  const table = tables.length ? parseRows(tables, hints) : null;
  if (!table?.ok) return outcome;
  if (!outcome.ok || table.detectedKind === 'MIZAN') return table;
  if (outcome.beyannameMeta?.tur) return outcome;
  const [own, other] = [faultsOf(outcome), faultsOf(table)];
  return own < other || (own === other && outcome.detectedKind === 'BILANCO_CIKTISI') ? outcome : table;
}
