// Behind a balance may stand on which side it is. The same letter behind an amount says on which side that counts.
import { readNumber } from '../../sheets/list-cells.ts';
import { cellText, type Row } from '../../sheets/sheet.ts';
import { foldText } from '../../text/folding.ts';
import { sidedAmount, sideOfWord } from './sided-amount.ts';

/** As many rows tell it. */
const COMPARED_ROWS = 500;

const minorOf = (row: Row, column: number): number =>
  Math.round((readNumber(sidedAmount(row[column]).amount).value?.toNumber() ?? 0) * 100);

const signOf = (row: Row, column: number): number => {
  const side = sideOfWord(row[column]);
  return side ? (side === 'borc' ? 1 : -1) : 0;
};

/** The column of letters right behind the balances, each of which has one. */
export function letterOfBalance(
  rows: readonly Row[],
  headerRow: number,
  balance: number,
  used: readonly (number | undefined)[],
): number | undefined {
  const column = balance + 1;
  if (used.includes(column)) return;
  const below = rows.slice(headerRow + 1, headerRow + 1 + COMPARED_ROWS);
  const balances = below.filter((row) => minorOf(row, balance));
  const areLetters = balances.length > 0 && balances.every((row) => signOf(row, column));
  return areLetters ? column : undefined;
}

/** Whether the letters behind a balance are its own, and not those of the single amounts in another column. */
export function isLetterOfBalance(
  headings: Row,
  below: readonly Row[],
  { amount, side }: { amount: number; side: number },
): boolean {
  const balance = side - 1;
  if (balance === amount || !/bakiye|^kalan/.test(foldText(cellText(headings[balance])))) return false;
  const moved = below.filter((row) => minorOf(row, amount));
  if (moved.some((row) => minorOf(row, amount) < 0 || sidedAmount(row[amount]).side)) return true;
  // From row to row either the balances with their letters differ by the amounts, or these with theirs come to the balances.
  let [ofBalance, ofAmount] = [0, 0];
  let before: { own: number; reached: number[] } | undefined;
  for (const row of moved) {
    const [size, sign, printed] = [minorOf(row, amount), signOf(row, side), minorOf(row, balance)];
    const own = sign * printed;
    const reached = before ? before.reached.map((net) => net + sign * size) : [own, -own];
    if (before) {
      if (Math.abs(own - before.own) === size) ofBalance++;
      if (reached.some((net) => Math.abs(net) === printed)) ofAmount++;
    }
    before = { own, reached };
  }
  return ofBalance > 0 && ofBalance >= ofAmount;
}
