// "Vergi" beside amounts may be their VAT or what was withheld of them: the figures tell.
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import type { Row } from '../../../../sheets/sheet.ts';
import { isVatInLira, VAT_RATES } from '../../../../sheets/vat-rates.ts';
import { numberIn } from '../headings/cells.ts';
import { matchColumn } from '../headings/layout.ts';

const TAX = /^(?:hesaplanan |toplam )?vergi(?:ler)?(?: tutari?| toplami?)?$/;
/** No fee has a discount, and none is told without its own tax. */
const OF_GOODS = /^(?:toplam )?(?:iskonto|indirim)(?: tutari?| toplami?)?$|^(?:vergi|vergiler) haric\b/;
/** A fifth may be withheld as well (GVK md. 94). */
const NEVER_WITHHELD = VAT_RATES.filter((rate) => rate !== 20);

/** Names the tax "KDV" where it is a rate's share of one column: of most bills, for some have other taxes, too. */
export function withTaxProven(headings: Row, below: readonly Row[]): Row {
  const texts = Array.from(headings, normalizeImportText);
  const tax = texts.findIndex((text) => TAX.test(text));
  if (tax < 0 || texts.some((text) => matchColumn(text, true) === 'vat')) return headings;
  const taxed = below.filter((row) => !row.some(namesTotal) && !numberIn(row, tax).isZero());
  const areMost = (isProof: (row: Row) => boolean) => taxed.filter(isProof).length * 2 > taxed.length;
  const isVat = texts.some(
    (text, base) =>
      text &&
      base !== tax &&
      areMost((row) => isVatInLira(numberIn(row, tax), numberIn(row, base))) &&
      (taxed.some((row) => isVatInLira(numberIn(row, tax), numberIn(row, base), NEVER_WITHHELD)) ||
        texts.some((_, total) =>
          areMost((row) => numberIn(row, base).plus(numberIn(row, tax)).eq(numberIn(row, total))),
        )),
  );
  return isVat || texts.some((text) => OF_GOODS.test(text)) ? headings.with(tax, 'KDV') : headings;
}
