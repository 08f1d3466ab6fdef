import { moneyEquals, ZERO } from '../../../money/decimal.ts';
import { formatTRY } from '../../../text/display.ts';
import type { ParsedMizanLine } from '../lines/parsed-mizan.ts';
import { accountSum, hasTurnovers, linesUnder, sumOf } from '../lines/sums.ts';
import type { BalanceSheet, StatementWarning } from './balance-sheet.ts';

export const EARLIER_RESULT_WARNING = 'ONCEKI_YILIN_SONUCU';
const RESULT = ['590', '591'];
const EARLIER_RESULTS = ['57', '58'];

/**
 * Closed books hold one result. Where last year's never left 590 or 591, it counts as the period's own: neither that
 * account nor those of earlier results have moved by it.
 */
export function earlierResultWarning(
  { hasSyntheticPnl }: BalanceSheet,
  lines: readonly ParsedMizanLine[],
  openingLines: readonly ParsedMizanLine[],
): StatementWarning[] {
  const [now, before] = [lines, openingLines].map((some) => accountSum(some, RESULT, 'alacak'));
  const [carried, earlier] = [lines, openingLines].map((some) => accountSum(some, EARLIER_RESULTS, 'alacak'));
  if (hasSyntheticPnl || !hasTurnovers(lines) || !now || !before || now.isZero() || before.isZero())
    return [];
  const taken = sumOf(linesUnder(lines, RESULT), ({ debitTotal = ZERO, creditTotal = ZERO }) =>
    before.isNegative() ? creditTotal : debitTotal,
  );
  if (taken.gte(before.abs()) || !carried || !earlier || !moneyEquals(carried, earlier)) return [];
  return [
    {
      code: EARLIER_RESULT_WARNING,
      message: `590/591 hesabında önceki yılın ${formatTRY(before)} sonucu duruyor; dönem sonucu olarak görünen ${formatTRY(now)} onu da içerir. Önceki yılın sonucunu 570 veya 580 hesabına aktarıp mizanı yeniden yükleyin.`,
    },
  ];
}
