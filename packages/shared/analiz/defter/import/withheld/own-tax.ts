// Whoever pays rent or wages withholds their tax and pays it himself: a list of what he paid has both apart.
import { D, HUNDRED, ZERO } from '../../../../money/decimal.ts';
import { decimalToMinor } from '../../../../money/minor.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { SALES_KINDS } from '../../entries.ts';
import { numberIn } from '../headings/cells.ts';
import { datedHeadingsOf, layoutOf, matchColumn } from '../headings/layout.ts';
import { isSaidOf } from '../headings/said-columns.ts';
import { isPlain, type KindColumn } from '../kinds/kind-column.ts';
import { kindColumns } from '../kinds/kind-columns.ts';
import { OF_MONTH, TAX_OF_INCOME, TURNOVER } from '../kinds/words.ts';
import { OF_MARKETPLACE } from '../orders/sold-orders.ts';
import { payoutIn } from '../orders/taken-off.ts';
import { TAX_OF_WAGES } from '../payroll/names.ts';
import { isShareOf } from '../remarks/told/column-sums.ts';
import { shares, taxedColumns } from '../rows/entry-parts.ts';
import { WITHHELD_SHARES } from './withheld-tax.ts';

const isCost = ({ kind, category }: KindColumn): boolean =>
  kind ? !SALES_KINDS.includes(kind) : category !== null;

/** Adds the withheld tax to the rent from which it was taken; where no amount proves its own, it is a cost by itself. */
export function withOwnTax(sheet: SheetData): SheetData {
  const headerRow = datedHeadingsOf(sheet.rows);
  const headings = sheet.rows[headerRow] ?? [];
  if (headerRow < 0) return sheet;
  const { amount, expenseAmount } = layoutOf(headings, headerRow).mapping;
  // "Giderler toplamı" beside "Gelir" adds up the costs before it.
  const isOfKinds =
    expenseAmount !== undefined &&
    kindColumns(sheet.rows, headerRow).filter((one) => isCost(one) && !isPlain(one)).length > 1;
  if (amount !== undefined && !isOfKinds) return sheet;
  // Whose tax a platform withheld is told together with what its columns are.
  if (isSaidOf(sheet) && headings.includes(TAX_OF_INCOME)) return sheet;
  const placed = taxesIn(headings).reduce((given, tax) => withTaxPlaced(given, headerRow, tax), sheet);
  return withTaxesSummed(placed, headerRow);
}

const taxesIn = (headings: Row): number[] =>
  headings.flatMap((heading, column) =>
    heading !== TAX_OF_WAGES && matchColumn(normalizeImportText(heading), true) === 'withholding'
      ? [column]
      : [],
  );

/** Each shop may have its tax beside its rent: the first column gets what they come to. */
function withTaxesSummed(sheet: SheetData, headerRow: number): SheetData {
  const { rows } = sheet;
  const kinds = kindColumns(rows, headerRow);
  const below = rows.slice(headerRow + 1).filter((row) => !row.some(namesTotal));
  const taxes = taxesIn(rows[headerRow] ?? []);
  const [first = -1, ...others] = taxes;
  const sides = taxes.map((tax) => {
    const taxed = below.filter((row) => numberIn(row, tax).gt(0));
    const [own] = taxedColumns(taxed, tax, kinds);
    return own && isCost(own);
  });
  if (!others.length || sides[0] === undefined || new Set(sides).size > 1) return sheet;
  const sumIn = (row: Row, some: readonly number[]) =>
    some.reduce((sum, column) => sum.plus(numberIn(row, column)), ZERO);
  // "Toplam stopaj" behind them has all of them already.
  const parts = taxes.filter(
    (tax) =>
      !below.every((row) =>
        numberIn(row, tax).eq(
          sumIn(
            row,
            taxes.filter((one) => one !== tax),
          ),
        ),
      ),
  );
  return {
    ...sheet,
    rows: rows.map((row, at) =>
      at > headerRow && taxes.some((tax) => cellText(row[tax]))
        ? others.reduce<Row>(
            (given, tax) => (tax < given.length ? given.with(tax, undefined) : given),
            row.with(first, sumIn(row, parts.length ? parts : [first]).toNumber()),
          )
        : row,
    ),
  };
}

/** Of the price without its VAT, a marketplace withholds this for the seller (GVK md. 94). */
const OF_PRICE = 0.01;
const HIGHEST_VAT = 0.2;
const KEEPS_TAX = /\b(?:komisyon|kesinti|hakedis|pazar ?yeri|siparis|e ?ticaret)/;
const ROUNDED = 0.02;

/** Of what a discount has left of the price, whatever its VAT. */
function isTaxOfSales(
  taxed: readonly Row[],
  headings: Row,
  tax: number,
  sale: KindColumn,
  kinds: readonly KindColumn[],
): boolean {
  const discounts = kinds.filter(({ isReturned }) => isReturned);
  return (
    headings.some((heading) => KEEPS_TAX.test(normalizeImportText(heading))) &&
    taxed.every((row) => {
      const left = discounts.reduce(
        (price, { column }) => price.minus(numberIn(row, column).abs()),
        numberIn(row, sale.column),
      );
      const most = left.times(OF_PRICE);
      return (
        numberIn(row, tax).minus(most).lte(ROUNDED) &&
        most
          .div(1 + HIGHEST_VAT)
          .minus(numberIn(row, tax))
          .lte(ROUNDED)
      );
    })
  );
}

function withTaxPlaced(sheet: SheetData, headerRow: number, tax: number): SheetData {
  const { rows } = sheet;
  const taxed = rows.slice(headerRow + 1).filter((row) => !row.some(namesTotal) && numberIn(row, tax).gt(0));
  if (!taxed.length) return sheet;
  const kinds = kindColumns(rows, headerRow);
  if (taxedColumns(taxed, tax, kinds).length) return sheet;
  const net = taxedColumns(taxed, tax, kinds, (left, withheld) => left.plus(withheld));
  if (net.length)
    return {
      ...sheet,
      rows: rows.map((row, at) => {
        if (at <= headerRow || !numberIn(row, tax).gt(0)) return row;
        const left = net.map(({ column }) => numberIn(row, column));
        const parts = shares(decimalToMinor(numberIn(row, tax)), left);
        return net.reduce<Row>(
          (given, { column }, at) =>
            given.with(column, left[at]?.plus(D(parts[at] ?? 0).div(HUNDRED)).toNumber()),
          row,
        );
      }),
    };
  // A discount or a return stands behind all others.
  const before = kinds.filter(({ column }) => column < tax).toSorted((a, b) => b.column - a.column)[0];
  const headings = rows[headerRow] ?? [];
  const named = (heading: string) => ({ ...sheet, rows: rows.with(headerRow, headings.with(tax, heading)) });
  if (!before) return sheet;
  // Each sale's own share is none of a month's rent or wages.
  const isShare = kinds.some(
    (one) =>
      !isCost(one) &&
      !one.isReturned &&
      (isShareOf(taxed, tax, one.column) || isTaxOfSales(taxed, headings, tax, one, kinds)),
  );
  if (isCost(before) && isShare) return named(TAX_OF_INCOME);
  if (isCost(before)) {
    const payout = payoutIn(rows, headerRow, 1);
    const parts = payout?.parts ?? [];
    const whole = parts.includes(tax) ? kinds.find(({ column }) => column === payout?.whole) : undefined;
    // What a farmer was paid proves that his tax is in the purchase.
    if (whole && isCost(whole)) return sheet;
    // A marketplace takes the seller's tax off what it passes on, but pays nobody's rent or wages.
    const isSellers =
      whole &&
      payout?.isPassedOn &&
      headings.some((heading) => OF_MARKETPLACE.test(normalizeImportText(heading))) &&
      !kinds.some(
        ({ column, category }) => parts.includes(column) && (category === 'kira' || category === 'personel'),
      );
    return named(isSellers ? TAX_OF_INCOME : `${cellText(headings[tax])} gideri`);
  }
  // Nobody withholds tax from what a shop sells in a month: it is that of its own rent or wages.
  const isOfShop = before.kind === 'emtia_satis' || TURNOVER.test(normalizeImportText(before.heading));
  if (isOfShop && !isShare && headings.some((heading) => OF_MONTH.test(normalizeImportText(heading))))
    return named(`${cellText(headings[tax])} gideri`);
  // Of a month's fees only companies withhold tax.
  const isPart = taxed.every((row) =>
    numberIn(row, tax).lte(numberIn(row, before.column).times(WITHHELD_SHARES[0] ?? 0)),
  );
  return isPart && before.column === tax - 1 ? named(TAX_OF_INCOME) : sheet;
}
