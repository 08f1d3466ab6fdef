import { type Decimal, toMoney, ZERO } from '../../../money/decimal.ts';
import { type Figure, figure } from '../../../money/figure.ts';
import type { BalanceSide } from '../chart/normal-side.ts';
import type { ParsedMizanLine } from './parsed-mizan.ts';
import { mizanRef } from './source-refs.ts';

type Balances = Pick<ParsedMizanLine, 'debitBalance' | 'creditBalance'>;

/** Most accounts have a balance on one side only; large trial balances are summed many times. */
const difference = (amount: Decimal, other: Decimal): Decimal =>
  other.isZero() ? amount : amount.minus(other);

export const debitNetOf = ({ debitBalance, creditBalance }: Balances): Decimal =>
  difference(debitBalance, creditBalance);
export const creditNetOf = ({ debitBalance, creditBalance }: Balances): Decimal =>
  difference(creditBalance, debitBalance);

export const isUnder = (accountCode: string, prefixes: readonly string[]): boolean => {
  const code = accountCode.trim();
  return prefixes.some((prefix) => code.startsWith(prefix));
};

export const linesUnder = <Line extends { accountCode: string }>(
  lines: readonly Line[],
  prefixes: readonly string[],
): Line[] => lines.filter(({ accountCode }) => isUnder(accountCode, prefixes));

export const sumOf = <Item>(items: readonly Item[], amountOf: (item: Item) => Decimal): Decimal =>
  items.reduce<Decimal>((sum, item) => {
    const amount = amountOf(item);
    return amount.isZero() ? sum : sum.plus(amount);
  }, ZERO);

/** The balance of accounts on the given side, rounded to money. */
export const accountSum = (
  lines: readonly ParsedMizanLine[] | null | undefined,
  prefixes: readonly string[],
  side: BalanceSide,
): Decimal => toMoney(sumOf(linesUnder(lines ?? [], prefixes), side === 'borc' ? debitNetOf : creditNetOf));

export interface CreditNet {
  value: Decimal;
  /** An account under the prefixes exists, with or without a balance. */
  found: boolean;
  figure: Figure;
}

export function creditNet(lines: readonly ParsedMizanLine[], prefixes: readonly string[]): CreditNet {
  const under = linesUnder(lines, prefixes);
  const value = toMoney(sumOf(under, creditNetOf));
  const sources = under.map((line) => mizanRef(line, toMoney(creditNetOf(line))));
  return { value, found: under.length > 0, figure: figure(value, sources, { unit: 'para' }) };
}

/**
 * Typed rows, tax returns and printed statements tell no turnovers: their lines repeat the balance in its place, or
 * have zeros. Real turnovers differ from the balance somewhere.
 */
export const hasTurnovers = (lines: readonly Omit<ParsedMizanLine, 'rowNo' | 'accountName'>[]): boolean =>
  lines.some(
    ({ debitTotal = ZERO, creditTotal = ZERO, debitBalance, creditBalance }) =>
      (!debitTotal.isZero() || !creditTotal.isZero()) &&
      (!debitTotal.equals(debitBalance) || !creditTotal.equals(creditBalance)),
  );

export interface MovementTotals {
  debit: Decimal;
  credit: Decimal;
  /** The turnovers are real ones: every account with a balance has them, and they don't just repeat it. */
  complete: boolean;
}

export function movementTotals(
  lines: readonly ParsedMizanLine[],
  prefixes: readonly string[],
): MovementTotals {
  const under = linesUnder(lines, prefixes).map(({ debitTotal = ZERO, creditTotal = ZERO, ...line }) => ({
    ...line,
    debitTotal,
    creditTotal,
    moved: !debitTotal.isZero() || !creditTotal.isZero(),
  }));
  return {
    debit: toMoney(sumOf(under, ({ debitTotal }) => debitTotal)),
    credit: toMoney(sumOf(under, ({ creditTotal }) => creditTotal)),
    complete: hasTurnovers(under) && under.every((line) => line.moved || debitNetOf(line).isZero()),
  };
}

export interface BalanceSums {
  debit: Decimal;
  credit: Decimal;
  /** Lines without a balance on either side. */
  zero: number;
}

export const sumBalances = (lines: readonly Balances[]): BalanceSums => ({
  debit: sumOf(lines, ({ debitBalance }) => debitBalance),
  credit: sumOf(lines, ({ creditBalance }) => creditBalance),
  zero: lines.filter(({ debitBalance, creditBalance }) => debitBalance.isZero() && creditBalance.isZero())
    .length,
});
