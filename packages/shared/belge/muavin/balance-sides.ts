// Some lists print every amount without a sign, and only the balances beside them tell what raised and what lowered them.
import { forEachInSteps, type Steps } from '../../data/steps.ts';
import { toMinor } from '../../money/minor.ts';
import { readNumber } from '../../sheets/list-cells.ts';
import type { Row } from '../../sheets/sheet.ts';
import type { RowRules } from './rows.ts';
import { type AmountSide, sidedAmount } from './sided-amount.ts';

const MOST_ODD = 0.1;

interface Movement {
  at: number;
  amount: number;
  balance: number;
  side: 1 | -1 | null;
}

/** The side of each amount by its row, where the balances go up and down by amounts that have no sign and no side. */
export function* sidesByBalance(
  rows: readonly Row[],
  { headerRow, mapping, amountSide, printed }: RowRules,
): Steps<ReadonlyMap<number, AmountSide> | undefined> {
  const { amount: column, side } = mapping;
  if (!printed || column === undefined || side !== undefined) return;
  const movements: Movement[] = [];
  let isSigned = false;
  yield* forEachInSteps(rows.entries(), ([at, row]) => {
    if (at <= headerRow) return;
    const { value } = readNumber(row[column]);
    const { balance, side: ofBalance } = printed(row);
    isSigned ||= value?.isNegative() === true || sidedAmount(row[column]).side !== null;
    const amount = value ? Number(toMinor(value)) : 0;
    // What stands beside no amount opens an account.
    if (balance !== null && (amount || !movements.length))
      movements.push({ at, amount, balance, side: ofBalance });
  });
  if (isSigned || movements.length < 2) return;
  const [best] = [movements, movements.toReversed()].map(followed).sort((a, b) => a.odd - b.odd);
  const isTold = movements.some((movement) => movement.side);
  const hasBoth = best && (isTold || new Set(best.sides.values()).size > 1);
  if (!hasBoth || best.odd > movements.length * MOST_ODD) return;
  // Without a side of its own a balance only tells which amounts are on the other one.
  if (amountSide === 'borc' || movements.some((movement) => movement.side)) return best.sides;
  return new Map(Array.from(best.sides, ([at, own]) => [at, own === 'borc' ? 'alacak' : 'borc']));
}

function followed(movements: readonly Movement[]) {
  const sides = new Map<number, AmountSide>();
  let [before, odd] = [0, 0];
  let begun: number | undefined;
  for (const { at, amount, balance, side } of movements) {
    if (!amount) {
      before = (side ?? 1) * balance;
      continue;
    }
    const signs = [1, -1] as const;
    const isReached = (sign: 1 | -1) =>
      Math.abs(before + sign * amount) === balance &&
      (!side || !balance || Math.sign(before + sign * amount) === side);
    const sign = signs.find(isReached);
    // An account begins with its own first amount, or goes on from what nobody printed.
    if (!sign && at !== movements[0]?.at && balance !== amount) odd++;
    if (!sign && !sides.size) begun = at;
    const net = (sign ?? side ?? 1) * amount;
    before = sign ? before + net : (side ?? 1) * balance;
    sides.set(at, net > 0 ? 'borc' : 'alacak');
  }
  // What goes on from an earlier balance is on the side of all others, where these only raise it.
  const others = [...sides].filter(([at]) => at !== begun);
  if (begun !== undefined && others.length && others.every(([, own]) => own === 'borc'))
    sides.set(begun, 'borc');
  return { sides, odd };
}
