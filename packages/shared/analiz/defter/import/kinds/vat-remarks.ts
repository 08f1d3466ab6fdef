// What a heading adds to its noun of the VAT in its amounts.

import { ZERO } from '../../../../money/decimal.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { type Cell, cellText, type Row } from '../../../../sheets/sheet.ts';
import { holdsVat } from '../headings/layout.ts';
import { numberIn, sumIn } from './kind-column.ts';

/** Ends the heading of what had its VAT taken out, and of that VAT: a space that nobody sees, and no text that is read has. */
export const WITHOUT_VAT = '\u00a0';

/** "(KDV Dahil)", "KDV’li", "KDV’siz" */
export const VAT_REMARK =
  /\s*[(/-]?\s*\bkdv(?:\s+(?:(d[aâ]h[iİ]l)|har[iİ][cç])|\s?['’]?\s?(?:(l[iıİ])|s[iıİ]z))(?!\p{L})\s*\)?\s*/iu;

/** A heading without what it adds of its VAT: "Ciro (KDV Dahil)" is a turnover. */
export const nounOf = (heading: Cell = null): string =>
  normalizeImportText(cellText(heading).replace(VAT_REMARK, ' '));

/** A heading with another noun, which goes on saying that its VAT is in it. */
export const withNoun = (heading: Cell = null, noun: string): string =>
  holdsVat(heading) ? `${noun} (KDV dahil)` : noun;

/** A total holds the VAT that its heading, or those of the columns which come to it, say is in them. */
export function isWithVatInAll(headings: Row, rows: readonly Row[], whole: number): boolean {
  const parts = headings.flatMap((heading, column) =>
    column !== whole && holdsVat(heading) ? [{ column }] : [],
  );
  return (
    holdsVat(headings[whole]) ||
    (parts.length > 0 &&
      rows.some((row) => sumIn(row, parts)) &&
      rows.every((row) => (sumIn(row, parts) ?? ZERO).eq(numberIn(row[whole]) ?? ZERO)))
  );
}
