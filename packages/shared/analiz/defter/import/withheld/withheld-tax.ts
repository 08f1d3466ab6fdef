// Lists of fees may tell the withheld tax by its rate, and a fee by what is left of it.
import { D, type Decimal, toMoney } from '../../../../money/decimal.ts';
import { normalizeImportText, readNumber } from '../../../../sheets/list-cells.ts';
import { type Cell, type Row, type SheetData, widthOf } from '../../../../sheets/sheet.ts';
import { readRate } from '../headings/cells.ts';
import { detectBookImportLayout, GROSS, taxedLayout } from '../headings/layout.ts';

const RATE = /^(gv |gelir vergisi )?stopaj (orani?|%|orani? %)$/;
/** Of fees and rents, and of an author's work (GVK md. 94). */
export const WITHHELD_SHARES = [0.2, 0.17];
const ROUNDED = 0.05;

const numberIn = (cell: Cell): Decimal | null => readNumber(cell ?? null).value;

function withColumn(sheet: SheetData, headerRow: number, heading: string, cellOf: (row: Row) => Cell) {
  const width = widthOf(sheet.rows.slice(headerRow));
  const rows = sheet.rows.map((row, at) =>
    at < headerRow
      ? row
      : [
          ...Array.from({ length: width }, (_, column) => row[column]),
          at === headerRow ? heading : cellOf(row),
        ],
  );
  return { ...sheet, rows };
}

/** Adds the withheld tax where a list has its rate only. */
function withTaxByRate(sheet: SheetData): SheetData {
  const layout = detectBookImportLayout(sheet.rows);
  const { amount, withholding } = layout?.mapping ?? {};
  if (!layout || amount === undefined || withholding !== undefined) return sheet;
  const rate = (sheet.rows[layout.headerRow] ?? []).findIndex((cell) => RATE.test(normalizeImportText(cell)));
  if (rate < 0) return sheet;
  return withColumn(sheet, layout.headerRow, 'Stopaj', (row) => {
    const [whole, share] = [numberIn(row[amount]), readRate(row[rate] ?? null).value];
    return whole && share ? toMoney(whole.times(share)).toNumber() : null;
  });
}

/** Adds the fees before their tax where what was withheld proves that a list has them without it. */
function withGrossFees(sheet: SheetData): SheetData {
  const layout = taxedLayout(sheet.rows);
  const withholding = layout?.mapping.withholding;
  if (!layout || withholding === undefined) return sheet;
  const headings = (sheet.rows[layout.headerRow] ?? []).map(normalizeImportText);
  if (headings.some((heading) => GROSS.test(heading))) return sheet;
  const isShareOf = (whole: Decimal, tax: Decimal) =>
    WITHHELD_SHARES.some((share) => whole.times(share).minus(tax).abs().lt(ROUNDED));
  const isNet = (column: number) => {
    const taxed = sheet.rows.slice(layout.headerRow + 1).flatMap((row) => {
      const [left, tax] = [numberIn(row[column]), numberIn(row[withholding])];
      return left && tax?.gt(0) ? [{ left, tax }] : [];
    });
    const proving = taxed.filter(({ left, tax }) => isShareOf(left.plus(tax), tax) && !isShareOf(left, tax));
    return proving.length * 2 > taxed.length;
  };
  // Whatever it is called: "Net kira", "Ele geçen".
  const columns = layout.mapping.amount === undefined ? headings.keys() : [layout.mapping.amount];
  const net = [...columns].find(isNet);
  if (net === undefined) return sheet;
  return withColumn(sheet, layout.headerRow, 'Brüt tutar', (row) =>
    numberIn(row[net])
      ?.plus(numberIn(row[withholding]) ?? D(0))
      .toNumber(),
  );
}

export const withWithheldTax = (sheet: SheetData): SheetData => withGrossFees(withTaxByRate(sheet));
