import { type Decimal, toMoney, ZERO } from '../../../money/decimal.ts';
import { type Figure, figure } from '../../../money/figure.ts';
import type { SourceRef } from '../../../money/source-ref.ts';
import type { BalanceSide } from '../chart/normal-side.ts';
import type { ParsedMizanLine } from './parsed-mizan.ts';
import { mizanRef } from './source-refs.ts';
import { creditNetOf, debitNetOf, hasTurnovers, linesUnder, sumOf } from './sums.ts';

type Lines = readonly ParsedMizanLine[];

/** The balance of a group of accounts with the lines that make it. */
export interface GroupSum {
  value: Decimal;
  sources: readonly SourceRef[];
  /** One of its lines has a balance, on whichever side. */
  found: boolean;
}

export const hasBalance = (line: ParsedMizanLine): boolean => !debitNetOf(line).isZero();

export function sumBy(lines: Lines, prefixes: readonly string[], side: BalanceSide): GroupSum {
  const netOf = side === 'borc' ? debitNetOf : creditNetOf;
  const counted = linesUnder(lines, prefixes).filter(hasBalance);
  return {
    value: toMoney(sumOf(counted, netOf)),
    sources: counted.map((line) => mizanRef(line, toMoney(netOf(line)))),
    found: counted.length > 0,
  };
}

export const debitSum = (lines: Lines, prefixes: readonly string[]) => sumBy(lines, prefixes, 'borc');
export const creditSum = (lines: Lines, prefixes: readonly string[]) => sumBy(lines, prefixes, 'alacak');

export const isPositive = ({ value }: { value: Decimal }): boolean => value.greaterThan(0);

/** The total of the groups. A trial balance holds every account, so one that it lacks is an exact zero. */
export const groupFigure = (...groups: readonly GroupSum[]): Figure =>
  figure(
    sumOf(groups, ({ value }) => value),
    groups.flatMap(({ sources }) => sources),
    { unit: 'para' },
  );

/** Something was booked on the accounts, even if they have been closed since. */
export const wasUsed = (lines: Lines, prefixes: readonly string[]): boolean =>
  linesUnder(lines, prefixes).some(
    (line) => hasBalance(line) || !(line.debitTotal ?? ZERO).isZero() || !(line.creditTotal ?? ZERO).isZero(),
  );

/** A list of balances alone names an account that has been closed, but not what was booked on it. */
export const mayHaveBeenUsed = (lines: Lines, prefixes: readonly string[]): boolean =>
  wasUsed(lines, prefixes) || (!hasTurnovers(lines) && linesUnder(lines, prefixes).length > 0);

const INCOME_AND_EXPENSE_GROUPS = ['60', '61', '62', '63', '64', '65', '66', '67', '68'];

/** Once they are closed, an account without a balance no longer tells that nothing was booked on it. */
export const incomeAccountsOpen = (lines: Lines): boolean =>
  linesUnder(lines, INCOME_AND_EXPENSE_GROUPS).some(hasBalance);
