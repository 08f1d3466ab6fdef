// "Komisyon matrahı" beside "Komisyon": what a commission is worked out on was neither spent nor earned besides.
import type { Cell, Row, SheetData } from '../../../../sheets/sheet.ts';
import { numberIn } from '../headings/cells.ts';
import { datedOrMonthlyTable } from '../headings/equations.ts';
import { WITHIN } from '../headings/read-names.ts';
import { isSaidOf } from '../headings/said-columns.ts';
import { holdsAmounts } from '../kinds/measures.ts';

const COMMISSION = /\bkomisyon/;
const SOLD = /\b(?:satis|ciro|hasilat|komisyonsuz)/;
/** Nobody keeps half of a price. */
const MOST_KEPT = 0.5;

/** Leaves out a base: whatever it is called, it is most of a price, and the commission a small part of it. */
export function withoutCommissionBases(sheet: SheetData): SheetData {
  const { headerRow, headings, texts, below, day } = datedOrMonthlyTable(sheet);
  const money = texts.flatMap((text, column) =>
    text && column !== day && holdsAmounts(below, column) ? [column] : [],
  );
  const charged = money.filter((column) => COMMISSION.test(texts[column] ?? ''));
  const isOfSales = charged.some((column) => SOLD.test(texts[column] ?? ''));
  if (headerRow < 0 || charged.length < 2 || isOfSales || isSaidOf(sheet)) return sheet;
  const filled = below.filter((row) => charged.some((column) => !numberIn(row, column).isZero()));
  const isSmall = (part: number, whole: number) =>
    filled.every((row) => numberIn(row, part).lte(numberIn(row, whole).times(MOST_KEPT)));
  const isMostOf = (base: number, price: number) =>
    filled.every((row) => {
      const [own, whole] = [numberIn(row, base), numberIn(row, price)];
      return own.lte(whole) && own.gte(whole.times(MOST_KEPT));
    });
  // No row has more than its price.
  const prices = money.filter(
    (price) =>
      !charged.includes(price) &&
      filled.every((row) => money.every((other) => numberIn(row, other).lte(numberIn(row, price)))),
  );
  const bases = charged.filter(
    (base) =>
      charged.some((fee) => fee !== base && isSmall(fee, base)) &&
      // Without a price beside it only its user knows what it is.
      prices.some((price) => isMostOf(base, price)),
  );
  if (!filled.length || !bases.length) return sheet;
  const idle = charged.filter((column) => bases.includes(column) || /\boran/.test(texts[column] ?? ''));
  const without = (row: Row, name: Cell): Row =>
    row.map((cell, column) => (idle.includes(column) ? name : cell));
  return {
    ...sheet,
    rows: sheet.rows.map((row, at) => {
      if (at === headerRow) return without(headings, WITHIN);
      return at > headerRow ? without(row, null) : row;
    }),
  };
}
