// Income that is parted among several, of whom only its user knows which one he is.

import { normalizeImportText } from '../../../../../sheets/list-cells.ts';
import { cellText, type Row } from '../../../../../sheets/sheet.ts';
import { isOrdinaryCost } from '../../../ordinary-words.ts';
import { uncountedBy } from '../../../uncounted.ts';
import { kindNamed, numberIn } from '../../headings/cells.ts';
import type { BookImportMapping } from '../../headings/columns.ts';
import { matchColumn } from '../../headings/layout.ts';
import type { KindColumn } from '../../kinds/kind-column.ts';
import { holdsAmounts } from '../../kinds/measures.ts';
import { NO_KIND, PAID_OR_SOLD, RESULT } from '../../kinds/words.ts';
import { OF_AMOUNT, READ_AS_SHARE, shareNamed } from '../../orders/kept-back.ts';
import { isIncome, sumOfRows } from './column-sums.ts';

/** Which of his places a landlord let. */
const LET = /^(?:ev|daire|kat|konut|villa|yazlik|dukkan|magaza|ofis|buro|depo|is ?yeri|arsa|tarla|otopark)\b/;

export const isOfRent = (headings: Row): boolean =>
  headings.some((heading) => /\bkira(?:ci|si)?\b/.test(normalizeImportText(heading)));

/** The columns that part what counts as income among several, of whom only its user knows which one he is. */
export function sharesOf(
  rows: readonly Row[],
  headings: Row,
  mapping: BookImportMapping,
  kinds: readonly KindColumn[] | null,
): { column: number; heading: string }[] {
  const counted = kinds
    ? kinds.filter((one) => !one.kind || isIncome(one))
    : [{ column: mapping.amount ?? -1 }];
  const used = new Set([...Object.values(mapping), ...(kinds ?? counted).map(({ column }) => column)]);
  const columnsOf = (isOne: (text: string) => boolean) =>
    headings.flatMap((heading, column) =>
      !used.has(column) && isOne(normalizeImportText(heading)) && holdsAmounts(rows, column)
        ? [{ column, heading: cellText(heading) }]
        : [],
    );
  const named = columnsOf((text) => shareNamed(text) !== null);
  // "Ali" and "Ayşe" beside a rent are who owns the home.
  const isOwner = (text: string) =>
    text !== '' &&
    !LET.test(text) &&
    ![PAID_OR_SOLD, OF_AMOUNT, NO_KIND, RESULT].some((other) => other.test(text)) &&
    !matchColumn(text, false) &&
    !kindNamed(text) &&
    !isOrdinaryCost(text) &&
    !uncountedBy(text);
  const shares = named.length || !isOfRent(headings) ? named : columnsOf(isOwner);
  const isOwn = ({ heading }: { heading: string }) => shareNamed(normalizeImportText(heading)) === 'own';
  const areParts = rows.every((row) => {
    const [whole, parts] = [sumOfRows([row], counted), sumOfRows([row], shares)];
    return shares.length > 1
      ? [whole, whole.minus(numberIn(row, mapping.withholding ?? -1))].some((all) => all.eq(parts))
      : parts.lt(whole) || whole.isZero();
  });
  const isProven = ({ heading }: { heading: string }) => heading.endsWith(READ_AS_SHARE);
  return areParts && (shares.length > 1 || shares.some(isOwn) || shares.some(isProven)) ? shares : [];
}

/** Whoever chose his share of an amount has told that the whole and the others' shares aren't his. */
export function othersSharesIn(rows: readonly Row[], headings: Row, own: number): number[] {
  return headings.flatMap((_, amount) => {
    const shares = holdsAmounts(rows, amount) ? sharesOf(rows, headings, { amount }, null) : [];
    return shares.some(({ column }) => column === own) ? [amount, ...shares.map(({ column }) => column)] : [];
  });
}
