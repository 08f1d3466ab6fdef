import { readDate, readNumber } from '../../../sheets/list-cells.ts';
import type { Cell, Row } from '../../../sheets/sheet.ts';
import { type SynonymTable, synonymLookup } from './cells.ts';
import type { BookImportMapping } from './columns.ts';

export interface Collection {
  collected: boolean;
  /** Where that isn't the document's day. */
  collectedOn: string | null;
}

const COLLECTED_SYNONYMS: SynonymTable<'evet' | 'hayir'> = [
  ['hayir', ['hayir', 'h', 'false', 'edilme', 'odenme', 'edilecek', 'odenecek', 'bekl', 'acik']],
  ['evet', ['evet', 'e', 'x', 'true', 'edildi', 'odendi']],
];

/** Whether a fee was received, or how much of it; none when the cell doesn't tell. */
function readCollected(cell: Cell): boolean | null {
  const { value } = readNumber(cell);
  if (value) return !value.isZero();
  const answer = synonymLookup(COLLECTED_SYNONYMS, cell);
  return answer && answer === 'evet';
}

/** Whether and when a row's fee was received. Where a list marks those that were, the unmarked ones are owed. */
export function collectionReader(
  rows: readonly Row[],
  { collected = -1, collectedOn = -1 }: BookImportMapping,
): (row: Row) => Collection {
  const answerOf = (row: Row) => readCollected(row[collected] ?? null);
  const dayOf = (row: Row) => readDate(row[collectedOn] ?? null) ?? readDate(row[collected] ?? null);
  const marksCollected = rows.some((row) => answerOf(row) || dayOf(row));
  return (row) => {
    const answer = answerOf(row);
    const day = answer === false ? null : dayOf(row);
    return { collected: day !== null || (answer ?? !marksCollected), collectedOn: day };
  };
}
