// What stands in the columns of amounts, and in which currency.
import { currencyOfHeading } from '../../../../kur/heading-currency.ts';
import { normalizeImportText, readNumber } from '../../../../sheets/list-cells.ts';
import { foreignCurrencyIn, statedCurrency } from '../../../../sheets/money-cell.ts';
import { type Cell, cellText, type Row } from '../../../../sheets/sheet.ts';
import { DEFAULT_CURRENCY } from '../../../../text/display.ts';
import type { NumberCell } from '../../../../text/number-cell.ts';
import { currencyToldOf } from '../accounts/foreign-amounts.ts';
import type { BookImportColumn, BookImportMapping } from '../headings/columns.ts';

export const cellIn = (row: Row, mapping: BookImportMapping, field: BookImportColumn): Cell =>
  row[mapping[field] ?? -1] ?? null;

export const isFilledAt = (row: Row, column = -1): boolean =>
  readNumber(row[column] ?? null).value?.isZero() === false;

/** The tax office's template asks whether VAT is withheld, not how much. */
const YES_OR_NO = /^(evet|hayir)$/;
export const readAmount = (cell: Cell): NumberCell =>
  readNumber(YES_OR_NO.test(normalizeImportText(cell)) ? null : cell);

export const AMOUNT_FIELDS = [
  'amount',
  'expenseAmount',
  'vat',
  'expenseVat',
  'vatWithheld',
  'withholding',
] as const;
type AmountField = (typeof AMOUNT_FIELDS)[number];

export function currencyOf(row: Row, headings: Row, mapping: BookImportMapping, field: AmountField): string {
  const cell = cellIn(row, mapping, field);
  const ofColumn = currencyOfHeading(cellText(cellIn(headings, mapping, field)));
  const ofRow = statedCurrency(cellIn(row, mapping, 'currency'));
  const { value } = readAmount(cell);
  const ofText = value && currencyToldOf(row, value);
  return foreignCurrencyIn(cell) ?? ofColumn ?? ofRow ?? ofText ?? DEFAULT_CURRENCY;
}
