// A marketplace's statement of its seller's account: "Alacak" is what he sold, "Borç" what he was charged or what came back.
import { ZERO } from '../../../../money/decimal.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { numberIn } from '../headings/cells.ts';
import { datedHeadingsOf } from '../headings/layout.ts';
import { isSaidOf } from '../headings/said-columns.ts';
import { holdsAmounts } from '../kinds/measures.ts';
import { OF_MARKETPLACE } from './sold-orders.ts';

/**
 * A running balance or a count would break the row-by-row proof below, so such headings are kept
 * out of it.
 */
const NUMBERED = /\bno$|\b(?:numara|adet|adedi|sayi|kod|tarih|bakiye)/;
/**
 * A cell with "iade" that also names one of these, such as "Kargo bedeli iade", doesn't by itself
 * make its row a return.
 */
const CHARGED = /\b(?:kargo|komisyon|kesinti|ceza|bedel|ucret)/;
const ROUNDED = 0.02;

const sumOf = (row: Row, columns: readonly number[]) =>
  columns.reduce((sum, column) => sum.plus(numberIn(row, column)), ZERO);

/** Where each sale less its charges is the seller's share, both sides become the list of sales that they tell. */
export function withSellersAccount(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = Array.from(rows[headerRow] ?? []);
  const texts = headings.map(normalizeImportText);
  const [debit, credit] = [texts.indexOf('borc'), texts.indexOf('alacak')];
  // Without a header row the headings are empty, so that this ends here too.
  if (debit < 0 || credit < 0 || isSaidOf(sheet) || !texts.some((text) => OF_MARKETPLACE.test(text)))
    return sheet;
  const isEntry = (row: Row) => row.some(cellText) && !row.some(namesTotal);
  const below = rows.slice(headerRow + 1).filter(isEntry);
  const sold = below.filter((row) => numberIn(row, credit).gt(0));
  const others = [...texts.keys()].filter(
    (column) =>
      ![debit, credit].includes(column) &&
      texts[column] &&
      !NUMBERED.test(texts[column] ?? '') &&
      holdsAmounts(below, column),
  );
  // What the marketplace keeps is the smaller part, and may be called its "Hakediş", too.
  const [paid = -1, ...charges] = others.toSorted((a, b) =>
    sold.reduce((sum, row) => sum.plus(numberIn(row, b)).minus(numberIn(row, a)), ZERO).toNumber(),
  );
  // A sale of 100 with charges of 15 and 5 needs a share of 80, give or take 0.02. The share is
  // the column with the largest sum over the sales; the rest are charges.
  const isShare = (row: Row) =>
    numberIn(row, credit).minus(sumOf(row, charges)).minus(numberIn(row, paid)).abs().lte(ROUNDED);
  // One row could fit by chance, and a single misfit leaves the sheet as it was.
  if (!charges.length || sold.length < 2 || !sold.every(isShare)) return sheet;
  // The debit lowers sales only where the row has charges or tells of a return; otherwise it is a
  // mere cost and the sale stays zero.
  const soldIn = (row: Row) => {
    const isBack =
      !sumOf(row, charges).isZero() ||
      row.some(
        (cell) => /\biade/.test(normalizeImportText(cell)) && !CHARGED.test(normalizeImportText(cell)),
      );
    return numberIn(row, credit).minus(isBack ? numberIn(row, debit).abs() : ZERO);
  };
  const entryOf = (row: Row): Row => {
    const whole = soldIn(row);
    // A return of 100 with charges of -15 leaves -100 + 15 = -85. A mere cost of 30 has no sale
    // and leaves -30.
    const left = numberIn(row, debit).isZero()
      ? numberIn(row, paid)
      : (whole.isZero() ? numberIn(row, debit).abs().neg() : whole).minus(sumOf(row, charges));
    return Array.from({ length: texts.length }, (_, column) => {
      // Its amount is in the sale or the share by now and would count twice.
      if (column === debit) return null;
      if (column === credit) return whole.isZero() ? null : whole.toNumber();
      return column === paid ? left.toNumber() : row[column];
    });
  };
  const named = headings.map((heading, column) => {
    if (column === debit) return '';
    if (column === credit) return 'Satış Tutarı';
    if (column === paid) return 'Satıcı Hakediş';
    // Only the share may keep the name "Hakediş".
    return charges.includes(column) && /\bhakedis/.test(texts[column] ?? '') ? 'Komisyon' : heading;
  });
  return {
    ...sheet,
    rows: rows.map((row, at) => {
      if (at === headerRow) return named;
      // Totals and blank rows stay as they are, as they took no part in the proof.
      return at > headerRow && isEntry(row) ? entryOf(row) : row;
    }),
  };
}
