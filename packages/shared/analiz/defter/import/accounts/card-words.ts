// "Satış" and "Taksitli satış" are what shops have sold to a card's holder: on its statement these are his purchases.
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import type { Cell, SheetData } from '../../../../sheets/sheet.ts';
import { isCardPaid } from '../../uncounted.ts';

/** Spares the other cells of a long list from being written anew. */
const MAYBE_PAID = /te[sşSŞ]ekk/i;
const SOLD = /^(?:(?:pesin|taksitli|yurt ?(?:ici|disi)|pos|temassiz|internet) )*satis(?: islemi)?$/;

export function withPurchasesOfCard(sheet: SheetData): SheetData {
  const isPaid = (cell: Cell) => typeof cell === 'string' && MAYBE_PAID.test(cell) && isCardPaid(cell);
  if (!sheet.rows.some((row) => row.some(isPaid))) return sheet;
  const spelt = (cell: Cell): Cell =>
    typeof cell === 'string' && SOLD.test(normalizeImportText(cell)) ? 'Harcama' : cell;
  return { ...sheet, rows: sheet.rows.map((row) => row.map(spelt)) };
}
