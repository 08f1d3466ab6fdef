// Where receipts stand beside expenses, the VAT and the withheld tax of a row are of one of them: their headings, their place or
// their figures tell of which.
import { ZERO } from '../../../../money/decimal.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { cellText, type Row } from '../../../../sheets/sheet.ts';
import { isVatInLira } from '../../../../sheets/vat-rates.ts';
import { SALES_KINDS } from '../../entries.ts';
import { readRate } from '../headings/cells.ts';
import type { BookImportMapping } from '../headings/columns.ts';
import { sideOfVat } from '../headings/layout.ts';
import { isAdded, type KindColumn } from '../kinds/kind-column.ts';
import { TAX_OF_INCOME } from '../kinds/words.ts';
import { taxedReader } from '../rows/entry-parts.ts';
import { isFilledAt, readAmount } from './amounts.ts';
import type { ListColumns } from './book-list.ts';

export interface TaxSides {
  /** Whether tax was withheld from what was received, or from what was paid; unknown where no figures tell. */
  isIncomeTaxed: boolean | undefined;
  isToldTaxed: boolean;
  /** Whether a row's VAT is that of what was received, or of what was paid; unknown where nothing tells. */
  isVatOfIncome: boolean | undefined;
  isToldOfSales: boolean;
  isRateOfIncome: boolean;
}

export function taxSidesOf(list: ListColumns): TaxSides {
  const { headings, below, mapping, beside } = list;
  const isToldTaxed = cellText(headings[mapping.withholding ?? -1]) === TAX_OF_INCOME;
  const isToldOfSales = beside !== null || sideOfVat(headings[mapping.vat ?? -1] ?? null) === 'sales';
  return {
    isToldTaxed,
    isIncomeTaxed: isToldTaxed || beside ? true : taxedSide(list),
    isToldOfSales,
    isVatOfIncome: isToldOfSales || isVatOfIncomeIn(below, mapping),
    isRateOfIncome: beside !== null || isRateOfSales(list, isToldOfSales),
  };
}

/** Whether the columns from which a tax was withheld are those of income. */
function taxedSide({ rows, headerRow, mapping, kinds }: ListColumns): boolean | undefined {
  const { amount = -1, expenseAmount = -1 } = mapping;
  const isTaxed = taxedReader(rows, headerRow);
  const sides = new Set([
    ...(isTaxed(amount) ? [true] : []),
    ...(isTaxed(expenseAmount) ? [false] : []),
    ...kinds.flatMap(({ column, kind }) =>
      isTaxed(column) ? [kind !== null && SALES_KINDS.includes(kind)] : [],
    ),
  ]);
  return sides.size === 1 ? [...sides][0] : undefined;
}

/** The rows that have a rate of VAT, and those of them that have costs. */
export function ratedRows({ below, mapping }: ListColumns): { rated: Row[]; ofCosts: Row[] } {
  const rated = below.filter((row) => readRate(row[mapping.vatRate ?? -1] ?? null).value?.gt(0));
  return { rated, ofCosts: rated.filter((row) => isFilledAt(row, mapping.expenseAmount)) };
}

export const sidedColumns = (kinds: readonly KindColumn[]): KindColumn[] =>
  kinds.filter((one) => one.kind && !isAdded(one));

/** Between a sale and its costs stands the rate of what was sold, unless it also stands where nothing was. */
function isRateOfSales(list: ListColumns, isVatOfSales: boolean): boolean {
  const { amount, vatRate = -1, vat } = list.mapping;
  const { rated, ofCosts } = ratedRows(list);
  const sides = sidedColumns(list.kinds);
  // One rate may be filled down the whole column.
  const isFilledDown =
    ofCosts.some((row) => isFilledAt(row, amount)) &&
    new Set(rated.map((row) => String(readRate(row[vatRate] ?? null).value))).size === 1;
  return (
    (vat === undefined || isVatOfSales) &&
    (isFilledDown || ofCosts.every((row) => isFilledAt(row, amount))) &&
    sides.some(({ column }) => column > vatRate) &&
    sides.every(({ column, kind }) => column < vatRate === SALES_KINDS.some((one) => one === kind))
  );
}

/** Whether each VAT is a rate's share of what was received in its row, or of what was spent, and none of the other. */
function isVatOfIncomeIn(
  rows: readonly Row[],
  { amount = -1, expenseAmount = -1, vat = -1 }: BookImportMapping,
): boolean | undefined {
  const taxed = rows.flatMap((row) => {
    const [tax, received, spent] = [vat, amount, expenseAmount].map(
      (column) => readAmount(row[column] ?? null).value ?? ZERO,
    );
    return tax?.gt(0) && received && spent && !row.some(namesTotal) ? [{ tax, received, spent }] : [];
  });
  const isOfReceived = taxed.every(({ tax, received }) => isVatInLira(tax, received));
  const isOfSpent = taxed.every(({ tax, spent }) => isVatInLira(tax, spent));
  return isOfReceived === isOfSpent ? undefined : isOfReceived;
}
