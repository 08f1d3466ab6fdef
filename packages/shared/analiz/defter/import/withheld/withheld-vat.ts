// Lists of invoices tell the VAT that the buyer withholds by its share, or by what is left to pay.
import { D, type Decimal, toMoney } from '../../../../money/decimal.ts';
import { normalizeImportText, readNumber, withoutRateWords } from '../../../../sheets/list-cells.ts';
import { type Cell, cellText, type Row, type SheetData, widthOf } from '../../../../sheets/sheet.ts';
import { detectBookImportLayout } from '../headings/layout.ts';

const SHARE = /^(kdv )?tevkifat (orani?|payi?)$/;
const WITH_VAT = /\b(kdv|vergi|vergiler) dahil\b/;
const TO_PAY = /^odenecek( toplam)? tutar$/;

/** "5/10" and "%50" of the VAT. */
function shareOf(cell: Cell): Decimal | null {
  const [, part, whole] = /^(\d{1,2}) ?\/ ?(10)$/.exec(cellText(cell)) ?? [];
  if (part && whole) return D(part).div(whole);
  const { value } = readNumber(withoutRateWords(cell));
  return value && (value.gt(1) ? value.div(100) : value);
}

/** Adds the withheld VAT where a list has no column of it. */
export function withWithheldVat(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const layout = detectBookImportLayout(rows);
  const vat = layout?.mapping.vat;
  if (!layout || vat === undefined || layout.mapping.vatWithheld !== undefined) return sheet;
  const headings = (rows[layout.headerRow] ?? []).map(normalizeImportText);
  const columnOf = (pattern: RegExp) => headings.findIndex((heading) => pattern.test(heading));
  const [share, total, toPay] = [columnOf(SHARE), columnOf(WITH_VAT), columnOf(TO_PAY)];
  if (share < 0 && (total < 0 || toPay < 0)) return sheet;
  const withheldOf = (row: Row): Cell => {
    const [whole, left, ofRow] = [row[total], row[toPay], row[vat]].map(
      (cell) => readNumber(cell ?? null).value,
    );
    if (!ofRow) return null;
    const withheld = share < 0 ? whole && left && whole.minus(left) : shareOf(row[share])?.times(ofRow);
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
            at === layout.headerRow ? 'Tevkif edilen KDV' : withheldOf(row),
          ],
    ),
  };
}
