/*
 * Makes up a header for a sheet that has none, going by its figures. It finds the account codes
 * and the columns of amounts to their right, assumes the usual headings for that number of columns
 * and keeps them if the sums bear them out. The headings then go through header detection; where a
 * step fails, the result is null.
 */
import { cellText, type Row } from '../../../sheets/sheet.ts';
import { parseAmount } from '../../../text/number-cell.ts';
import { detectHeaderInRow, type MizanHeader } from './header.ts';

const FEWEST_ACCOUNTS = 5;
const MAIN_ACCOUNT = /^[1-9]\d\d$/;
/**
 * Three digits are followed by the end, a non-digit or at least two more digits: "100.01" and
 * "10001" are accounts, "2024" is not.
 */
const ACCOUNT = /^[1-9]\d\d(\D|$|\d{2,})/;
const KURUS = 100;

/** What programs print, by the number of columns of amounts. */
const USUAL_HEADINGS: readonly (readonly string[])[] = [
  [],
  ['Bakiye'],
  ['Borç', 'Alacak'],
  ['Borç', 'Alacak', 'Bakiye'],
  ['Borç', 'Alacak', 'Borç Bakiyesi', 'Alacak Bakiyesi'],
];

type Amounts = readonly number[];

const sumOf = (rows: readonly Amounts[], column: number): number =>
  rows.reduce((sum, amounts) => sum + (amounts[column] ?? 0), 0);

/** Whether the figures bear out the usual headings: without any, nothing else does. */
function areUsual(all: readonly Amounts[], main: readonly Amounts[], width: number): boolean {
  // A lone column must hold signed balances that cancel out, as 500 and -500 do. The negative
  // amount is required because zeros alone would add up to zero, too.
  if (width === 1) return sumOf(main, 0) === 0 && main.some(([amount = 0]) => amount < 0);
  const isBalanced = sumOf(main, 0) === sumOf(main, 1) && sumOf(main, 0) > 0;
  const isPlain = all.every(([debit = 0, credit = 0]) => debit >= 0 && credit >= 0);
  // With three columns the missing fourth amount counts as 0, so a row of 300 and 100 needs a
  // balance of 200.
  return (
    isBalanced &&
    isPlain &&
    (width === 2 ||
      all.every(([debit = 0, credit = 0, own = 0, other = 0]) => debit - credit === own - other))
  );
}

/** A trial balance that begins with its first account. */
export function headerByFigures(rows: readonly Row[]): MizanHeader | null {
  const first = rows.findIndex((row) => row.some((cell) => MAIN_ACCOUNT.test(cellText(cell).slice(0, 3))));
  const code = rows[first]?.findIndex((cell) => ACCOUNT.test(cellText(cell))) ?? -1;
  const accounts = rows.filter((row) => ACCOUNT.test(cellText(row[code])));
  if (code < 0 || accounts.length < FEWEST_ACCOUNTS) return null;

  const width = accounts.reduce((widest, row) => Math.max(widest, row.length), 0);
  const columns = Array.from({ length: width }, (_, column) => column).filter(
    (column) =>
      column > code &&
      accounts.some((row) => parseAmount(row[column])) &&
      accounts.every((row) => !cellText(row[column]) || parseAmount(row[column])),
  );
  const usual = USUAL_HEADINGS[columns.length];
  if (!usual?.length) return null;
  const amountsOf = (row: Row): Amounts =>
    columns.map((column) => Math.round((parseAmount(row[column])?.toNumber() ?? 0) * KURUS));
  // Sub-accounts repeat the amounts of their main account, so the sums take the three-digit codes
  // alone if there are any.
  const main = accounts.filter((row) => MAIN_ACCOUNT.test(cellText(row[code])));
  if (!areUsual(accounts.map(amountsOf), (main.length ? main : accounts).map(amountsOf), columns.length))
    return null;
  const headings = Array.from({ length: width }, (_, column) =>
    column === code ? 'Hesap Kodu' : column === code + 1 && !columns.includes(column) ? 'Hesap Adı' : '',
  ).map((heading, column) => heading || (usual[columns.indexOf(column)] ?? null));
  // The position of the first account serves as the row number, so a slice of the rows from there
  // still contains that account.
  return { rowNo: first, columns: detectHeaderInRow(headings), headings };
}
