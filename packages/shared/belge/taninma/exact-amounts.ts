import type { ParsedMizanLine } from '../../analiz/tablolar/lines/parsed-mizan.ts';
import { D, type Decimal, decimalText, roundTo, toMoney } from '../../money/decimal.ts';
import type { Cell, SheetData } from '../../sheets/sheet.ts';

/** A kuruş in millions. */
const MOST_PLACES = 8;
/** Sub-accounts that a spreadsheet took for numbers have as many: 100.001. */
const PLACES_OF_CODE = 3;

/** The amount as Turkish programs write it, so that "12,345" is no thousand. */
export const exactText = (amount: Decimal): string =>
  decimalText(roundTo(amount, MOST_PLACES)).replace('.', ',');

const exactCell = (cell: Cell): Cell =>
  typeof cell === 'number' && D(cell).decimalPlaces() > PLACES_OF_CODE ? exactText(D(cell)) : cell;

/** Number cells are read to a millionth; in a table of millions that is a lira. */
export const withExactCells = (sheets: readonly SheetData[]): SheetData[] =>
  sheets.map((sheet) => ({ ...sheet, rows: sheet.rows.map((row) => row.map(exactCell)) }));

/** Lines in lira; those that are still to be multiplied keep all their places. */
export const inMoney = (lines: readonly ParsedMizanLine[], exact = false): readonly ParsedMizanLine[] =>
  exact
    ? lines
    : lines.map((line) => ({
        ...line,
        ...(line.debitTotal && { debitTotal: toMoney(line.debitTotal) }),
        ...(line.creditTotal && { creditTotal: toMoney(line.creditTotal) }),
        debitBalance: toMoney(line.debitBalance),
        creditBalance: toMoney(line.creditBalance),
      }));
