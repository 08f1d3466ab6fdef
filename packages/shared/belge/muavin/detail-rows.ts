// Printed journals give an account's movement in the line of its main account and, below it, the shares of the
// sub-accounts in a column of their own, often on several levels. The lowest shares are the movements, on the side of the
// line above them.
import { forEachInSteps, type Steps } from '../../data/steps.ts';
import { toMinor } from '../../money/minor.ts';
import { readNumber } from '../../sheets/list-cells.ts';
import { type Cell, normalizeText, type Row } from '../../sheets/sheet.ts';
import type { LedgerMapping } from './layout.ts';

const FEWEST_GROUPS = 3;
const NEARLY_ALL = 0.9;
/** As many rows tell whether there are such shares. */
const COMPARED_ROWS = 500;

interface Share {
  at: number;
  amount: bigint;
  code: string;
}

/** A line with an amount on one side, and the rows below it that have one only in another column. */
interface Group {
  side: number;
  main: Share;
  shares: Share[];
}

const minorOf = (cell: Cell): bigint => {
  const { value } = readNumber(cell);
  return value ? toMinor(value) : 0n;
};

const isBelow = (code: string, above: string) =>
  above !== '' && code.length > above.length && code.startsWith(above);

/** Without the accounts whose own sub-accounts follow and say the same once more. */
const lowestOf = ({ shares }: Group): Share[] =>
  shares.filter((share, index) => !isBelow(shares[index + 1]?.code ?? '', share.code));

const isWhole = (group: Group) =>
  lowestOf(group).reduce((rest, { amount }) => rest - amount, group.main.amount) === 0n;

/** The groups whose lowest shares make up the sum above them, where that holds for nearly all. */
function* groupsOf(
  rows: readonly Row[],
  sides: readonly number[],
  column: number,
  codes: number | undefined,
): Steps<Group[]> {
  const groups: Group[] = [];
  yield* forEachInSteps(rows.entries(), ([at, row]) => {
    const code = codes === undefined ? '' : normalizeText(row[codes]);
    const side = sides.find((own) => minorOf(row[own]));
    if (side !== undefined) {
      groups.push({ side, main: { at, amount: minorOf(row[side]), code }, shares: [] });
      return;
    }
    const amount = minorOf(row[column]);
    if (amount) groups.at(-1)?.shares.push({ at, amount, code });
  });
  const divided = groups.filter(({ shares }) => shares.length);
  const whole = divided.filter(isWhole);
  // Codes below that of the sum prove it even in a short list.
  const isCoded = divided.every(({ main, shares }) => shares.every(({ code }) => isBelow(code, main.code)));
  const fewest = isCoded ? 1 : FEWEST_GROUPS;
  return whole.length >= fewest && whole.length >= divided.length * NEARLY_ALL ? whole : [];
}

/** The rows with the shares in place of the sums above them; as they are where no column holds such shares. */
export function* withDetails(
  rows: readonly Row[],
  headerRow: number,
  { debit, credit, ...others }: LedgerMapping,
): Steps<readonly Row[]> {
  if (debit === undefined || credit === undefined) return rows;
  const sides = [debit, credit];
  const codes = others.accountCode;
  const known = [...sides, others.date, others.documentNo, others.accountCode];
  const first = headerRow + 1;
  const sample = rows.slice(first, first + COMPARED_ROWS);
  for (const column of (rows[headerRow] ?? []).keys()) {
    if (known.includes(column) || !(yield* groupsOf(sample, sides, column, codes)).length) continue;
    const written = [...rows];
    const write = (at: number, side: number, amount: Cell) => {
      const row = [...(rows[first + at] ?? [])];
      row[side] = amount;
      written[first + at] = row;
    };
    yield* forEachInSteps(yield* groupsOf(rows.slice(first), sides, column, codes), (group) => {
      write(group.main.at, group.side, null);
      for (const { at } of lowestOf(group)) write(at, group.side, rows[first + at]?.[column]);
    });
    return written;
  }
  return rows;
}
