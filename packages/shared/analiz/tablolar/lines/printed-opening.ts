import { type Decimal, toMoney, ZERO } from '../../../money/decimal.ts';
import type { ParsedMizanLine } from './parsed-mizan.ts';
import { debitNetOf, isUnder, linesUnder, sumOf } from './sums.ts';
import { balancesOf } from './turnovers-alone.ts';

const INCOME = ['6', '7'];

const openedWith = (line: ParsedMizanLine): Decimal =>
  toMoney(
    debitNetOf(line)
      .minus(line.debitTotal ?? ZERO)
      .plus(line.creditTotal ?? ZERO),
  );

/**
 * The balances with which a year began, where a trial balance prints its turnovers apart from them: what these leave of the
 * closing balances. Those of a later month hold income and costs; without turnovers nothing tells them.
 */
export function printedOpening(lines: readonly ParsedMizanLine[]): ParsedMizanLine[] | null {
  const earned = linesUnder(lines, INCOME);
  const isMoved = earned.some(
    ({ debitTotal = ZERO, creditTotal = ZERO }) => !debitTotal.plus(creditTotal).isZero(),
  );
  if (!isMoved || earned.some((line) => !openedWith(line).isZero())) return null;
  const opening = lines
    .map((line) => ({ ...line, ...balancesOf(openedWith(line)) }))
    .filter((line) => !debitNetOf(line).isZero())
    .map((line) => ({ ...line, debitTotal: line.debitBalance, creditTotal: line.creditBalance }));
  const isWhole =
    sumOf(opening, debitNetOf).isZero() &&
    [['1', '2'], ['5']].every((part) => opening.some(({ accountCode }) => isUnder(accountCode, part)));
  return isWhole ? opening : null;
}
