// Whoever pays rent or wages withholds their tax and pays it himself: a list of what he paid has both apart.
import { type Decimal, ZERO } from '../../../money/decimal.ts';
import { normalizeImportText, readNumber } from '../../../sheets/list-cells.ts';
import { namesTotal } from '../../../sheets/list-total.ts';
import { cellText, type Row, type SheetData } from '../../../sheets/sheet.ts';
import { SALES_KINDS } from '../entries.ts';
import { BOOK_IMPORT_DETECTION, layoutOf, matchColumn } from './layout.ts';
import { type KindColumn, kindColumns } from './wide-columns.ts';
import { WITHHELD_SHARES } from './withheld-tax.ts';

const ROUNDED = 0.05;
/** What a heading says where the tax stands behind what was received. */
export const TAX_OF_INCOME = 'Gelir stopajı';

const isCost = ({ kind, category }: KindColumn): boolean =>
  kind ? !SALES_KINDS.includes(kind) : category !== null;

/** Adds the withheld tax to the rent from which it was taken; where no amount proves its own, it is a cost by itself. */
export function withOwnTax(sheet: SheetData): SheetData {
  const headerRow = sheet.rows
    .slice(0, BOOK_IMPORT_DETECTION.maxScanRows)
    .findIndex((row, at) => row.filter(cellText).length > 2 && layoutOf(row, at).mapping.date !== undefined);
  const headings = sheet.rows[headerRow] ?? [];
  if (headerRow < 0 || layoutOf(headings, headerRow).mapping.amount !== undefined) return sheet;
  return headings.reduce<SheetData>((given, heading, tax) => {
    const isTax = matchColumn(normalizeImportText(heading), true) === 'withholding';
    return isTax ? withTaxPlaced(given, headerRow, tax) : given;
  }, sheet);
}

function withTaxPlaced(sheet: SheetData, headerRow: number, tax: number): SheetData {
  const { rows } = sheet;
  const numberIn = (row: Row, column: number): Decimal => readNumber(row[column] ?? null).value ?? ZERO;
  const taxed = rows.slice(headerRow + 1).filter((row) => !row.some(namesTotal) && numberIn(row, tax).gt(0));
  if (!taxed.length) return sheet;
  const isShareOf = (wholeOf: (row: Row, column: number) => Decimal) => (one: KindColumn) =>
    taxed.every((row) =>
      WITHHELD_SHARES.some((share) =>
        wholeOf(row, one.column).times(share).minus(numberIn(row, tax)).abs().lt(ROUNDED),
      ),
    );
  const kinds = kindColumns(rows, headerRow);
  if (kinds.some(isShareOf(numberIn))) return sheet;
  const net = kinds.find(isShareOf((row, column) => numberIn(row, column).plus(numberIn(row, tax))));
  if (net)
    return {
      ...sheet,
      rows: rows.map((row, at) =>
        at > headerRow && numberIn(row, tax).gt(0)
          ? row.with(net.column, numberIn(row, net.column).plus(numberIn(row, tax)).toNumber())
          : row,
      ),
    };
  const before = kinds.findLast(({ column }) => column < tax);
  const headings = rows[headerRow] ?? [];
  const named = (heading: string) => ({ ...sheet, rows: rows.with(headerRow, headings.with(tax, heading)) });
  if (!before) return sheet;
  if (isCost(before)) return named(`${cellText(headings[tax])} gideri`);
  // Of a month's fees only companies withhold tax.
  const isPart = taxed.every((row) =>
    numberIn(row, tax).lte(numberIn(row, before.column).times(WITHHELD_SHARES[0] ?? 0)),
  );
  return isPart && before.column === tax - 1 ? named(TAX_OF_INCOME) : sheet;
}
