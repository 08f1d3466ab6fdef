// Printed journals give an account's movement in the line of its main account and, below it, the shares of the
// sub-accounts in a column of their own. The shares are the movements, on the side of the line above them.
import { forEachInSteps, type Steps } from '../../data/steps.ts';
import { toMinor } from '../../money/minor.ts';
import { readNumber } from '../../sheets/list-cells.ts';
import type { Cell, Row } from '../../sheets/sheet.ts';
import type { LedgerMapping } from './layout.ts';

const FEWEST_GROUPS = 3;
const NEARLY_ALL = 0.9;
/** As many rows tell whether there are such shares. */
const COMPARED_ROWS = 500;

/** A line with an amount on one side, and the rows below it that have one only in another column. */
interface Group {
  side: number;
  sum: bigint;
  main: number;
  shares: number[];
  rest: bigint;
}

const minorOf = (cell: Cell): bigint => {
  const { value } = readNumber(cell);
  return value ? toMinor(value) : 0n;
};

function* groupsOf(rows: readonly Row[], sides: readonly number[], column: number): Steps<Group[]> {
  const groups: Group[] = [];
  yield* forEachInSteps(rows.entries(), ([at, row]) => {
    const side = sides.find((own) => minorOf(row[own]));
    if (side !== undefined) {
      const sum = minorOf(row[side]);
      groups.push({ side, sum, main: at, shares: [], rest: sum });
      return;
    }
    const share = minorOf(row[column]);
    const above = groups.at(-1);
    if (!share || !above) return;
    above.shares.push(at);
    above.rest -= share;
  });
  const divided = groups.filter(({ shares }) => shares.length);
  const whole = divided.filter(({ rest }) => !rest);
  return whole.length >= FEWEST_GROUPS && whole.length >= divided.length * NEARLY_ALL ? whole : [];
}

/** The rows with the shares in place of the sums above them; as they are where no column holds such shares. */
export function* withDetails(
  rows: readonly Row[],
  headerRow: number,
  { debit, credit, ...others }: LedgerMapping,
): Steps<readonly Row[]> {
  if (debit === undefined || credit === undefined) return rows;
  const sides = [debit, credit];
  const known = [...sides, others.date, others.documentNo, others.accountCode];
  const first = headerRow + 1;
  const sample = rows.slice(first, first + COMPARED_ROWS);
  for (const column of (rows[headerRow] ?? []).keys()) {
    if (known.includes(column) || !(yield* groupsOf(sample, sides, column)).length) continue;
    const written = [...rows];
    const write = (at: number, side: number, amount: Cell) => {
      const row = [...(rows[first + at] ?? [])];
      row[side] = amount;
      written[first + at] = row;
    };
    yield* forEachInSteps(yield* groupsOf(rows.slice(first), sides, column), ({ main, side, shares }) => {
      write(main, side, null);
      for (const at of shares) write(at, side, rows[first + at]?.[column]);
    });
    return written;
  }
  return rows;
}
