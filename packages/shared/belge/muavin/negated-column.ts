// Some programs print what a side takes off with a minus, in the column of that side. A single reversal has one, too.
import { forEachInSteps, type Steps } from '../../data/steps.ts';
import { readDate, readNumber } from '../../sheets/list-cells.ts';
import type { Cell, Row } from '../../sheets/sheet.ts';
import { foldText } from '../../text/folding.ts';
import { balanceColumn } from './proof.ts';
import { namesReversal } from './reversal.ts';
import type { RowRules } from './rows.ts';
import { sidedAmount } from './sided-amount.ts';

const CORRECTS = /\bduzelt/;

const minorOf = (cell: Cell): number => Math.round((readNumber(cell).value?.toNumber() ?? 0) * 100);

/** "70,00 A" is a credit. */
function signedBalance(cell: Cell): number {
  const { amount, side } = sidedAmount(cell);
  const minor = minorOf(amount);
  return side === 'alacak' ? -Math.abs(minor) : minor;
}

/** The side whose amounts all have a minus beside a side that has none; the printed balances tell whether it means anything. */
export function* negatedColumn(
  rows: readonly Row[],
  rules: Pick<RowRules, 'headerRow' | 'mapping'>,
): Steps<'debit' | 'credit' | null> {
  const { date = -1, debit, credit } = rules.mapping;
  if (debit === undefined || credit === undefined) return null;
  const count = { debit: { plus: 0, minus: 0 }, credit: { plus: 0, minus: 0 } };
  const balances = balanceColumn(rows, rules);
  // How often the balance went with the amount's sign, less how often against it.
  const went = { debit: 0, credit: 0 };
  let hasReversal = false;
  let before = 0;
  yield* forEachInSteps(rows.entries(), ([at, row]) => {
    if (at <= rules.headerRow || (count.debit.plus && count.credit.plus) || !readDate(row[date])) return;
    const balance = balances === undefined ? 0 : signedBalance(row[balances]);
    for (const [side, column] of [
      ['debit', debit],
      ['credit', credit],
    ] as const) {
      const amount = minorOf(row[column]);
      if (!amount) continue;
      count[side][amount > 0 ? 'plus' : 'minus']++;
      if (amount < 0)
        hasReversal ||= row.some(
          (cell) => typeof cell === 'string' && (namesReversal(cell) || CORRECTS.test(foldText(cell))),
        );
      if (balance - before === amount) went[side]++;
      if (balance - before === -amount) went[side]--;
    }
    before = balance;
  });
  const isNegated = (side: 'debit' | 'credit', other: 'debit' | 'credit') => {
    if (count[side].plus || !count[side].minus || count[other].minus) return false;
    // Without the other side only a balance tells that they go with their sign.
    if (!count[other].plus) return side === 'credit' && went.credit > 0;
    // A reversal takes off what its side adds: both sides' amounts then move the balance apart.
    const proof = went[side] * went[other];
    return proof ? proof > 0 : !hasReversal;
  };
  return isNegated('credit', 'debit') ? 'credit' : isNegated('debit', 'credit') ? 'debit' : null;
}
