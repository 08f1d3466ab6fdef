// Whoever writes by hand what each worker got through the bank and in cash may name the ways alone: “İsim;Bankadan;Elden;SGK”.
import { decimalToMinor } from '../../../../money/minor.ts';
import { cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { numberIn } from '../headings/cells.ts';
import { grossOf } from './premium-rates.ts';
import { EARNED, GROSS_WAGE, NET_WAGE, PERSON, PREMIUM, spelt, WAGE } from './words.ts';

const WAY = /^(?:banka\w*|elden|nakit|havale|eft)$/;
const OF_STAFF = /\b(?:personel|calisan|isci|eleman|bordro|maas)\w*/;

/** The list with the ways named as those of wages, where its title or a premium proves that workers were paid. */
export function withPaidWaysNamed(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const columnsIn = (row: Row, ...names: readonly RegExp[]) =>
    [...row.keys()].filter((column) => names.some((one) => one.test(spelt(row[column]))));
  const headerRow = rows.findIndex(
    (row) => columnsIn(row, WAY).length && columnsIn(row, PERSON).length && columnsIn(row, PREMIUM).length,
  );
  const headings = rows[headerRow] ?? [];
  const ways = columnsIn(headings, WAY);
  const [premium = -1] = columnsIn(headings, PREMIUM);
  if (headerRow < 0 || columnsIn(headings, GROSS_WAGE, EARNED, NET_WAGE, WAGE).length) return sheet;
  const minorIn = (row: Row, column: number) => decimalToMinor(numberIn(row, column));
  // An optician is paid by the same ways, and by the state.
  const isOfStaff =
    rows.slice(0, headerRow).some((row) => row.some((cell) => OF_STAFF.test(spelt(cell)))) ||
    rows.slice(headerRow + 1).some((row) =>
      [ways, ...ways.map((way) => [way])].some((some) =>
        grossOf(
          some.reduce((sum, column) => sum + minorIn(row, column), 0),
          minorIn(row, premium) || Number.NaN,
        ),
      ),
    );
  const named = Array.from(headings, (cell, at) => (ways.includes(at) ? `Maaş (${cellText(cell)})` : cell));
  return isOfStaff ? { ...sheet, rows: rows.with(headerRow, named) } : sheet;
}
