// The discount of an order that came back is taken back with it: its seller gives back only what was paid.
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import type { Row, SheetData } from '../../../../sheets/sheet.ts';
import { numberIn } from '../headings/cells.ts';
import { datedHeadingsOf } from '../headings/layout.ts';
import { kindColumns } from '../kinds/kind-columns.ts';
import { isIncome } from '../remarks/told/column-sums.ts';

const DISCOUNT = /\b(?:indirim|iskonto|kampanya)/;

/** Where a discount changes its sign with the sale, the sale gets what both come to. */
export function withDiscountsGivenBack(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  if (headerRow < 0) return sheet;
  const kinds = kindColumns(rows, headerRow).filter(isIncome);
  const discounts = kinds.filter(
    ({ isReturned, heading }) => isReturned && DISCOUNT.test(normalizeImportText(heading)),
  );
  const [sale, another] = kinds.filter(({ isReturned }) => !isReturned);
  if (!sale || another || !discounts.length) return sheet;
  const below = rows.slice(headerRow + 1).filter((row) => !row.some(namesTotal));
  const givenBack = (row: Row) =>
    discounts.filter(({ column }) => {
      const isMinus = below.some(
        (other) => numberIn(other, sale.column).gt(0) && numberIn(other, column).lt(0),
      );
      return isMinus ? numberIn(row, column).gt(0) : numberIn(row, column).lt(0);
    });
  return {
    ...sheet,
    rows: rows.map((row, at) => {
      if (at <= headerRow || row.some(namesTotal) || !numberIn(row, sale.column).lt(0)) return row;
      return givenBack(row).reduce<Row>(
        (given, { column }) =>
          given
            .with(sale.column, numberIn(given, sale.column).plus(numberIn(row, column).abs()).toNumber())
            .with(column, null),
        row,
      );
    }),
  };
}
