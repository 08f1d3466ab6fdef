import { ZERO } from '../../../money/decimal.ts';
import type { ParsedMizanLine } from './parsed-mizan.ts';
import { accountSum, hasTurnovers, linesUnder } from './sums.ts';

const CAPITAL = ['50'];

/**
 * A trial balance that was printed for a span of days without what its accounts opened with: the capital with which the
 * year before closed has gone, and no entry took it away.
 */
export const holdsTurnoversAlone = (
  lines: readonly ParsedMizanLine[],
  before: readonly ParsedMizanLine[] | null,
): boolean =>
  accountSum(before, CAPITAL, 'alacak').gt(0) &&
  hasTurnovers(lines) &&
  !lines.some(({ accountCode }) => accountCode.trim() === '5') &&
  linesUnder(lines, CAPITAL).every(({ debitTotal = ZERO, creditTotal = ZERO, debitBalance, creditBalance }) =>
    [debitTotal, creditTotal, debitBalance, creditBalance].every((amount) => amount.isZero()),
  );
