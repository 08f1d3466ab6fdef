// Lists of invoices tell the VAT that the buyer withholds by its share, or by what is left to pay.
import { D, type Decimal, toMoney } from '../../../../money/decimal.ts';
import { normalizeImportText, readNumber, withoutRateWords } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { type Cell, cellText, type Row, type SheetData, widthOf } from '../../../../sheets/sheet.ts';
import { numberIn } from '../headings/cells.ts';
import type { BookImportMapping } from '../headings/columns.ts';
import { detectBookImportLayout } from '../headings/layout.ts';
import { billTotals } from '../vat/bill-totals.ts';

export const WITHHELD_VAT = 'Tevkif edilen KDV';
const SHARE = /^(kdv )?tevkifat (orani?|payi?)$/;
const WITH_VAT = /\b(kdv|vergi|vergiler) dahil\b/;
const TO_PAY = /^odenecek( toplam)? tutar$/;
/** Whatever an invoice's sum is called; what was paid of it may be any part. */
const LEFT = /^(?!.*\b(?:kdv|vergi|matrah|odenen|tahsil\w*|alinan|kalan)\b).*\b(?:odenecek|toplam)\b/;
/** Tenths of the VAT that a buyer withholds (KDVK md. 9); all of it might as well be a fifth of the price, his income tax. */
const WITHHELD_TENTHS = [2, 3, 4, 5, 7, 9];
const ROUNDED = 0.02;
const LEAST_WITHHELD = 1;

/** "5/10" and "%50" of the VAT. */
function shareOf(cell: Cell): Decimal | null {
  const [, part, whole] = /^(\d{1,2}) ?\/ ?(10)$/.exec(cellText(cell)) ?? [];
  if (part && whole) return D(part).div(whole);
  const { value } = readNumber(withoutRateWords(cell));
  return value && (value.gt(1) ? value.div(100) : value);
}

/**
 * What is missing of an amount and its VAT in the sum to pay, where that is a share which buyers withhold: 4.200 of 6.000.
 * A discount that has its own column is none.
 */
function provenIn(row: Row, columns: OfInvoice): Decimal | null {
  const found = missingIn(row, columns);
  const isShare = (tenths: number) =>
    found?.tax.times(tenths).div(10).minus(found.missing).abs().lte(ROUNDED) === true;
  return found && WITHHELD_TENTHS.some(isShare) ? found.missing : null;
}

/** Its amount, its VAT and what is to be paid of them. */
type OfInvoice = readonly [amount: number, vat: number, left: number];

const isWholeIn = (row: Row, [amount, vat, left]: OfInvoice): boolean =>
  numberIn(row, amount).plus(numberIn(row, vat)).minus(numberIn(row, left)).abs().lt(LEAST_WITHHELD);

function missingIn(row: Row, columns: OfInvoice): { tax: Decimal; missing: Decimal } | null {
  const [base, tax, toPay] = columns.map((column) => readNumber(row[column] ?? null).value);
  if (!base || !tax || !toPay) return null;
  const missing = base.plus(tax).minus(toPay);
  const isTold = row.some((cell) =>
    readNumber(cell ?? null)
      .value?.abs()
      .eq(missing.abs()),
  );
  const isPart = missing.abs().gte(LEAST_WITHHELD) && missing.div(tax).gt(0) && missing.div(tax).lt(1);
  return isPart && !isTold ? { tax, missing } : null;
}

/** Whether less is to be paid than a row's amount and VAT, and neither a column nor the law's shares say why. */
export function isLessToPay(row: Row, headings: Row, { amount = -1, vat = -1 }: BookImportMapping): boolean {
  const left = headings.findIndex((heading) => TO_PAY.test(normalizeImportText(heading)));
  return missingIn(row, [amount, vat, left]) !== null;
}

/** Whether nothing but the sum to pay tells the withheld VAT: a deposit or a discount may be as much. */
export const isToldBySum = (headings: Row, { vatWithheld = -1 }: BookImportMapping): boolean =>
  headings[vatWithheld] === WITHHELD_VAT &&
  !headings.some((heading) => SHARE.test(normalizeImportText(heading)));

/** Adds the withheld VAT where a list has no column of it. */
export function withWithheldVat(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const layout = detectBookImportLayout(rows);
  const { vat, amount = -1 } = layout?.mapping ?? {};
  if (!layout || vat === undefined || layout.mapping.vatWithheld !== undefined) return sheet;
  const headings = (rows[layout.headerRow] ?? []).map(normalizeImportText);
  const columnOf = (pattern: RegExp) => headings.findIndex((heading) => pattern.test(heading));
  const [share, total, toPay] = [columnOf(SHARE), columnOf(WITH_VAT), columnOf(TO_PAY)];
  const isTold = share >= 0 || (total >= 0 && toPay >= 0);
  const below = rows.slice(layout.headerRow + 1).filter((row) => !row.some(namesTotal));
  // One bill with a discount or another tax hides no invoices' total.
  const ofInvoices =
    layout.mapping.documentNo === undefined
      ? -1
      : billTotals(rows[layout.headerRow] ?? [], below, layout.mapping).column;
  const left = headings.findIndex((heading, column) => {
    const columns: OfInvoice = [amount, vat, column];
    // Of a till's cash some day may be as much by chance.
    const isSum = () =>
      column === ofInvoices || below.every((row) => isWholeIn(row, columns) || provenIn(row, columns));
    return (
      column !== amount &&
      below.some((row) => provenIn(row, columns)) &&
      (TO_PAY.test(heading) || (LEFT.test(heading) && isSum()))
    );
  });
  if (!isTold && left < 0) return sheet;
  const withheldOf = (row: Row): Cell => {
    if (!isTold) return provenIn(row, [amount, vat, left])?.toNumber() ?? null;
    const [whole, rest, ofRow] = [row[total], row[toPay], row[vat]].map(
      (cell) => readNumber(cell ?? null).value,
    );
    if (!ofRow) return null;
    const withheld = share < 0 ? whole && rest && whole.minus(rest) : shareOf(row[share])?.times(ofRow);
    return withheld?.gt(0) && withheld.lte(ofRow) ? toMoney(withheld).toNumber() : null;
  };
  const width = widthOf(rows.slice(layout.headerRow));
  return {
    ...sheet,
    rows: rows.map((row, at) =>
      at < layout.headerRow
        ? row
        : [
            ...Array.from({ length: width }, (_, column) => row[column]),
            at === layout.headerRow ? WITHHELD_VAT : withheldOf(row),
          ],
    ),
  };
}
