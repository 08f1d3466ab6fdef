import { amountIn } from '../../../sheets/list-cells.ts';
import { type Cell, cellText, type Row } from '../../../sheets/sheet.ts';
import { foldChars } from '../../../text/folding.ts';
import { type PrintedItem, type PrintoutReading, readItems } from './reading.ts';

const FEWEST_ROWS = 5;
const TITLE_ROWS = 6;
/** Account codes that stand alone in a cell are told from amounts by their column. */
const CODE_COLUMNS = 2;

/** "1-100 Kasa", "100.01 Merkez Kasa" or "100": the group, the account with its sub-accounts, the name. */
const CODE_CELL = /^(?:\d{1,2}\s*[-.]\s*)?(\d{3}(?!\d)(?:[.\-/]\d+)*)\s*(.*)$/s;

const TOTAL = /toplam/;

interface CodeCell {
  code: string;
  name: string;
}

/** A cell that names an account; an amount doesn't. */
function codeCell(cell: Cell): CodeCell | null {
  const text = cellText(cell);
  if (!text || amountIn(cell)) return null;
  const [, code, name = ''] = CODE_CELL.exec(text) ?? [];
  return code === undefined ? null : { code, name };
}

const readName = (cell: Cell) => (amountIn(cell) ? null : cellText(cell) || null);
const isThreeDigits = (cell: Cell) => /^\d{3}$/.test(cellText(cell));

/** "300 | Krediler | 500": three digits followed by a name. */
function beginsItem(row: Row, column: number): boolean {
  if (!isThreeDigits(row[column])) return false;
  const [name, next] = row.slice(column + 1).filter((cell) => cellText(cell));
  if (!readName(name) || codeCell(name) || TOTAL.test(foldChars(cellText(name)))) return false;
  // In "Kasa | 350 | Not" they are an amount: neither one of their own follows, nor does an empty cell come before.
  return amountIn(next) !== null || !cellText(row[column - 1]);
}

/** Looks to the right, up to the next account. */
function findRight<Found>(row: Row, from: number, read: (cell: Cell) => Found | null) {
  for (
    let column = from;
    column < row.length && !codeCell(row[column]) && !beginsItem(row, column);
    column++
  ) {
    const found = read(row[column]);
    if (found !== null) return { found, column };
  }
  return null;
}

/** A bare number is a code where no name stands before it, or an account does: "Toplam 350" holds an amount. */
function codeAt(row: Row, column: number): CodeCell | null {
  const before = row.slice(0, column);
  const isFirst = column < CODE_COLUMNS && !before.some(readName);
  const isAmountOfLabel =
    readName(row[column - 1]) !== null && !before.some((cell) => isThreeDigits(cell) || codeCell(cell));
  const isBareCode = isFirst ? isThreeDigits(row[column]) : !isAmountOfLabel && beginsItem(row, column);
  return isBareCode ? { code: cellText(row[column]), name: '' } : codeCell(row[column]);
}

/** Assets often stand on the left of a row and liabilities on its right. */
function* itemsOfRow(row: Row): Generator<PrintedItem> {
  for (let column = 0; column < row.length; column++) {
    const account = codeAt(row, column);
    if (!account) continue;
    const name = account.name ? { found: account.name, column } : findRight(row, column + 1, readName);
    const amount = name && findRight(row, name.column + 1, amountIn);
    if (!amount) continue;
    yield { code: account.code, name: name.found, amount: amount.found };
    column = amount.column;
  }
}

function* itemsOf(rows: readonly Row[]): Generator<PrintedItem> {
  for (const row of rows) yield* itemsOfRow(row);
}

export function parseBilancoCiktisiMatris(rows: readonly Row[]): PrintoutReading | null {
  if (rows.length < FEWEST_ROWS) return null;
  const title = foldChars(rows.slice(0, TITLE_ROWS).flat().map(cellText).join(' '));
  return title.includes('aktif') && title.includes('pasif') ? readItems(itemsOf(rows)) : null;
}
