import { Decimal, ZERO } from '../../../money/decimal.ts';
import { postedCode } from '../../accounts/account-code.ts';
import type { ParsedMizanLine } from './parsed-mizan.ts';
import { accountSum, debitNetOf, hasTurnovers, linesUnder } from './sums.ts';

const CAPITAL = ['50'];

/** It has turnovers, and no capital in any of them. */
export const mayHoldTurnoversAlone = (lines: readonly ParsedMizanLine[]): boolean =>
  hasTurnovers(lines) &&
  !lines.some(({ accountCode }) => accountCode.trim() === '5') &&
  linesUnder(lines, CAPITAL).every(({ debitTotal = ZERO, creditTotal = ZERO, debitBalance, creditBalance }) =>
    [debitTotal, creditTotal, debitBalance, creditBalance].every((amount) => amount.isZero()),
  );

/**
 * A trial balance that was printed for a span of days without what its accounts opened with: the capital with which the
 * year before closed has gone, and no entry took it away.
 */
export const holdsTurnoversAlone = (
  lines: readonly ParsedMizanLine[],
  before: readonly ParsedMizanLine[] | null,
): boolean => accountSum(before, CAPITAL, 'alacak').gt(0) && mayHoldTurnoversAlone(lines);

/** Such turnovers' balances with those that the accounts of the balance sheet had before. */
export function withOpening(
  lines: readonly ParsedMizanLine[],
  before: readonly ParsedMizanLine[],
): ParsedMizanLine[] {
  const opened = new Map(
    before
      .filter(({ accountCode }) => /^[1-5]/.test(accountCode.trim()))
      .map((line) => [postedCode(line), line]),
  );
  const moved = new Set(lines.map(postedCode));
  return [
    ...lines.map((line) => {
      const opening = opened.get(postedCode(line));
      if (!opening) return line;
      const balance = debitNetOf(line).plus(debitNetOf(opening));
      return {
        ...line,
        debitBalance: Decimal.max(balance, ZERO),
        creditBalance: Decimal.max(balance.neg(), ZERO),
      };
    }),
    ...[...opened.values()].filter((line) => !moved.has(postedCode(line))),
  ];
}
