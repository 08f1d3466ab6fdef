import { Decimal, ZERO } from '../../../money/decimal.ts';
import type { ParsedMizanLine } from '../lines/parsed-mizan.ts';
import { linesUnder, sumOf } from '../lines/sums.ts';
import { BANK_LEDGER_ACCOUNTS, ledgerBank } from './balances.ts';
import { type AccountCoverage, type CoverageAccount, daysOf } from './coverage.ts';
import type { DirectCashflowInput } from './direct-cash-flow.ts';

const isWithoutGap = ({ account: { coveredFrom, coveredTo, coveredDays } }: AccountCoverage): boolean =>
  coveredFrom !== null && coveredTo !== null && daysOf({ from: coveredFrom, to: coveredTo }) === coveredDays;

/** Whether the statements together hold what the books do on a day. */
function isHeld(
  lines: readonly ParsedMizanLine[],
  covered: readonly AccountCoverage[],
  side: 'opening' | 'closing',
): boolean {
  const balances = covered.flatMap(({ account }) => account[side] ?? []);
  return (
    balances.length === covered.length &&
    ledgerBank(lines)?.value.equals(sumOf(balances, (balance) => balance)) === true
  );
}

function isPaidAlike(lines: readonly ParsedMizanLine[], covered: readonly AccountCoverage[]): boolean {
  const movements = covered.flatMap(({ statements }) => statements.flatMap((statement) => statement.lines));
  const booked = sumOf(
    linesUnder(lines, BANK_LEDGER_ACCOUNTS.value),
    ({ creditTotal }) => creditTotal ?? ZERO,
  );
  return booked.equals(sumOf(movements, ({ amount }) => Decimal.max(amount.neg(), ZERO)));
}

/**
 * A statement that names no period runs from its first movement to its last one, and an account that isn't used has none.
 * Where the statements begin and end with what the books hold, and as much was paid, nothing else has moved.
 */
export function coveredByBooks(
  all: readonly AccountCoverage[],
  { openingLines, currentLines }: Pick<DirectCashflowInput, 'openingLines' | 'currentLines'>,
): readonly AccountCoverage[] {
  const covered = all.filter(({ account }) => account.state !== 'yok');
  const isOpenedAlike = openingLines.length > 0 && isHeld(openingLines, covered, 'opening');
  const isWhole =
    covered.length > 0 &&
    covered.every(isWithoutGap) &&
    isHeld(currentLines, covered, 'closing') &&
    ((isOpenedAlike && covered.length === all.length) || isPaidAlike(currentLines, covered));
  const whole = (account: CoverageAccount): CoverageAccount => ({
    ...account,
    state: 'tam',
    coveredDays: account.periodDays,
    note: null,
  });
  return isWhole ? covered.map((one) => ({ ...one, account: whole(one.account) })) : all;
}
