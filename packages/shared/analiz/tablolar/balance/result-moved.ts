import { type Decimal, ZERO } from '../../../money/decimal.ts';
import type { ParsedMizanLine } from '../lines/parsed-mizan.ts';
import { creditNetOf, isUnder, linesUnder, sumOf } from '../lines/sums.ts';
import type { BalanceSheet } from './balance-sheet.ts';

const CLOSING_GROUP = ['69'];
const TAX_PROVISION = '370';

/** What stands on the credit side of an account; a debit is negative. */
export interface AccountCredit {
  accountCode: string;
  credit: Decimal;
}

/** What waits on 690 or 692 hasn't reached 590 or 591 yet. Only a provision for tax may be left on 692. */
function isResultWaiting(credits: readonly AccountCredit[]): boolean {
  const on = (account: string) =>
    sumOf(credits, ({ accountCode, credit }) => (isUnder(accountCode, [account]) ? credit : ZERO));
  const left = on('692');
  return !on('690').isZero() || left.greaterThan(0) || left.plus(on(TAX_PROVISION)).lessThan(0);
}

/**
 * The tax provision is often still open on 691 when the result before tax already stands on 590. Of the accounts only
 * those of classes 6 and 7 and the provision are looked at.
 */
export const isResultMoved = (credits: readonly AccountCredit[]): boolean =>
  !isResultWaiting(credits) &&
  credits.every(
    ({ accountCode, credit }) =>
      !isUnder(accountCode, ['6', '7']) || isUnder(accountCode, CLOSING_GROUP) || credit.isZero(),
  );

const creditsOf = (lines: readonly ParsedMizanLine[]): AccountCredit[] =>
  linesUnder(lines, [TAX_PROVISION, '6', '7']).map((line) => ({
    accountCode: line.accountCode,
    credit: creditNetOf(line),
  }));

/** Whether 590 or 591 holds the period's own result already. */
export const holdsClosedResult = (
  { hasSyntheticPnl }: BalanceSheet,
  lines: readonly ParsedMizanLine[],
): boolean => !hasSyntheticPnl || isResultMoved(creditsOf(lines));
