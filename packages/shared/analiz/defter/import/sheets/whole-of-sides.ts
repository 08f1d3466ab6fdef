// Invoices that a shop sent and received may stand on one list: what each came to is no third amount beside its two sides.
import { ZERO } from '../../../../money/decimal.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { isVatInLira } from '../../../../sheets/vat-rates.ts';
import { SALES_KINDS, SPENDING_KINDS } from '../../entries.ts';
import { kindNamed, numberIn } from '../headings/cells.ts';
import { datedHeadingsOf, matchColumn } from '../headings/layout.ts';
import { TOLERATED } from '../kinds/kind-column.ts';
import { holdsAmounts } from '../kinds/measures.ts';

const SOLD = /^(?:satim|satilan)(?:i|lar)?\b/;
const BOUGHT = /^(?:alim|alinan)(?:i|lar)?(?: (?:mal|urun)(?:lar)?)?$/;
/** Read as what both sides come to. */
const WHOLE = 'Toplam';

/** Names the amount a total where in each row it is what was sold or what was bought, with its VAT or without. */
export function withWholeOfSides(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = rows[headerRow] ?? [];
  const texts = Array.from(headings, normalizeImportText);
  const below = rows.slice(headerRow + 1).filter((row) => row.some(cellText) && !row.some(namesTotal));
  const columnsOf = (fits: (text: string) => boolean) =>
    texts.flatMap((text, column) =>
      text && !matchColumn(text, true) && fits(text) && holdsAmounts(below, column) ? [column] : [],
    );
  const isOf = (kinds: readonly string[], text: string) => kinds.includes(kindNamed(text) ?? '');
  const [sold, ...otherSales] = columnsOf((text) => SOLD.test(text) || isOf(SALES_KINDS, text));
  const [bought, ...otherCosts] = columnsOf((text) => BOUGHT.test(text) || isOf(SPENDING_KINDS, text));
  if (sold === undefined || bought === undefined) return sheet;
  const taxes = texts.flatMap((text, column) => (matchColumn(text, true) === 'vat' ? [column] : []));
  const isWhole = (whole: number) =>
    [-1, ...taxes].some((tax) =>
      below.every((row) => {
        const [sale, cost] = [numberIn(row, sold), numberIn(row, bought)];
        const sum = sale.plus(cost).plus(tax < 0 ? ZERO : numberIn(row, tax));
        return (sale.isZero() || cost.isZero()) && sum.minus(numberIn(row, whole)).abs().lte(TOLERATED);
      }),
    );
  const isFilled = (column: number) => below.some((row) => !numberIn(row, column).isZero());
  const whole = texts.findIndex(
    (_, column) =>
      column !== sold && column !== bought && !taxes.includes(column) && isFilled(column) && isWhole(column),
  );
  if (whole < 0 || !isFilled(sold) || !isFilled(bought)) return sheet;
  const others = [...otherSales, ...otherCosts].filter((column) => column !== whole);
  if (others.length) return sheet;
  const named = headings
    .with(whole, WHOLE)
    .with(sold, SOLD.test(texts[sold] ?? '') ? 'Satış' : headings[sold])
    .with(bought, BOUGHT.test(texts[bought] ?? '') ? 'Alış' : headings[bought]);
  // What proves itself to be the amount of which the VAT is would hide both sides.
  const isBase = (column: number) =>
    taxes.some((tax) =>
      below.every((row) => {
        const [base, vat] = [numberIn(row, column), numberIn(row, tax)];
        const isPart = base.plus(vat).minus(numberIn(row, whole)).abs().lte(TOLERATED);
        return isVatInLira(vat, base) && (column === whole || isPart);
      }),
    );
  const bases = texts.flatMap((_, column) =>
    column !== sold && column !== bought && isBase(column) ? [column] : [],
  );
  const withoutBases = (row: Row): Row =>
    bases.reduce((kept, column) => (column < kept.length ? kept.with(column, null) : kept), row);
  return { ...sheet, rows: rows.with(headerRow, named).map(withoutBases) };
}
