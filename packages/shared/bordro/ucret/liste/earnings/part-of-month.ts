// What somebody's days are of a month, and what a wage is that stands beside them.
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import type { Row } from '../../../../sheets/sheet.ts';

export const FULL_MONTH = 30;

/** What the days are of a month's wage. */
export const partOf = (days: number | null): number => (days && days < FULL_MONTH ? days / FULL_MONTH : 1);

const PART_TIME = /\b(part ?time|(kismi|kismen|yari|yarim) (sureli|zamanli|gunlu|istihdam|gun))\b/;
/** "Part time" in whichever column: his fewer days are those of his job. */
export const saysPartTime = (row: Row): boolean =>
  row.some((cell) => typeof cell === 'string' && PART_TIME.test(normalizeImportText(cell)));
