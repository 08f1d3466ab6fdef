import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import { accountSum, debitNetOf, isUnder, linesUnder, sumOf } from '#shared/analiz/tablolar/lines/sums.ts';
import { Decimal, toMoney, ZERO } from '#shared/money/decimal.ts';
import { defined } from '#shared/money/defined.ts';
import { ACCUMULATED_DEPRECIATION } from './depreciation.ts';
import { leasesRevalued } from './outside-business.ts';

const LEASE_ACCOUNTS = defined(
  { owed: { now: '301', later: '401' }, interest: { now: '302', later: '402' }, assets: ['25', '26', '27'] },
  'MSUGT Tekdüzen Hesap Planı; VUK mükerrer md. 290: kiralanan varlık aktife, kira borcu pasife yazılır.',
  '2003-07-01',
);

type Side = 'debitTotal' | 'creditTotal';

/**
 * The fixed assets that came with a financial lease: no cash was paid for them (TMS 7 md. 43 and 44). Turnovers tell it, once
 * what a year's end moves to the next year's debts is left out; they may begin with the opening balances.
 */
export function leasedAssets(
  lines: readonly ParsedMizanLine[],
  openingLines: readonly ParsedMizanLine[],
): Decimal {
  const { owed, interest, assets } = LEASE_ACCOUNTS.value;
  const accounts = [owed.now, owed.later, interest.now, interest.later];
  const moved = (of: readonly string[], side: Side) =>
    sumOf(linesUnder(lines, of), (line) => line[side] ?? ZERO);
  const opening = accountSum(openingLines, accounts, 'alacak');
  const grown = accountSum(lines, accounts, 'alacak').minus(opening);
  const carried = moved(accounts, 'creditTotal').minus(moved(accounts, 'debitTotal')).minus(grown);
  if (!carried.isZero() && !carried.equals(opening)) return ZERO;
  const debts = moved([owed.now, owed.later], 'creditTotal').minus(moved([owed.later], 'debitTotal'));
  const deferred = moved([interest.now, interest.later], 'debitTotal').minus(
    moved([interest.later], 'creditTotal'),
  );
  const leased = debts.minus(deferred).minus(carried).minus(leasesRevalued(lines));
  // An exchange difference raises the debts, too, but no asset.
  const costOf = (of: readonly ParsedMizanLine[]) =>
    linesUnder(of, assets).filter(({ accountCode }) => !isUnder(accountCode, ACCUMULATED_DEPRECIATION));
  const cost = costOf(lines);
  const bought = sumOf(cost, (line) => debitNetOf(line).plus(line.creditTotal ?? ZERO)).minus(
    sumOf(costOf(openingLines), debitNetOf),
  );
  return toMoney(Decimal.max(Decimal.min(leased, bought), ZERO));
}
