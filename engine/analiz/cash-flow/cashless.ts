/*
 * Finds balance changes that no payment caused, so that they can be taken out of the accounts
 * concerned. Recorded moves come first; where none of them is usable, the turnovers are searched
 * for one contribution of capital in kind. The result is worked out once and kept in the returned
 * function, which sums the part of it that falls on the lines a caller picks.
 */
import { postedCode } from '#shared/analiz/accounts/account-code.ts';
import type { CashlessMove } from '#shared/analiz/cashless-moves.ts';
import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import { mizanRef } from '#shared/analiz/tablolar/lines/source-refs.ts';
import { accountSum, hasTurnovers, linesUnder, sumOf } from '#shared/analiz/tablolar/lines/sums.ts';
import { Decimal, toMoney, ZERO } from '#shared/money/decimal.ts';
import { minorToDecimal } from '#shared/money/minor.ts';
import type { BookedAmount } from './cash-flow.ts';

const CAPITAL = ['500', '501', '520'];
const RESERVES = ['502', '529', '54', '570'];
const BROUGHT = ['25', '26', '27', '331', '431'];

interface Moved {
  line: ParsedMizanLine;
  /** Debits above zero. */
  amount: Decimal;
}

/**
 * Without vouchers the turnovers may tell: less money came in than capital was paid, and one asset or partner's loan was
 * debited with just that amount.
 */
function capitalInKind(lines: readonly ParsedMizanLine[], openingLines: readonly ParsedMizanLine[]): Moved[] {
  const growth = (accounts: readonly string[]) =>
    accountSum(lines, accounts, 'alacak').minus(accountSum(openingLines, accounts, 'alacak'));
  // Reserves that shrank count against the capital's growth, since a move within equity brings
  // nothing in, while reserves that grew are ignored. If capital grows by 500 and reserves fall by
  // 200, 300 was raised.
  const raised = growth(CAPITAL).plus(Decimal.min(growth(RESERVES), ZERO));
  const received = sumOf(linesUnder(lines, ['10']), ({ debitTotal = ZERO }) => debitTotal);
  if (raised.lessThanOrEqualTo(received) || !hasTurnovers(lines)) return [];
  const is = (amount: Decimal | undefined) => amount?.equals(raised) ?? false;
  // A second line debited with the same amount leaves it open which asset was brought, so the
  // search then gives up.
  const [brought, ...others] = linesUnder(lines, BROUGHT).filter(({ debitTotal }) => is(debitTotal));
  const capital = linesUnder(lines, CAPITAL).find(({ creditTotal }) =>
    creditTotal?.greaterThanOrEqualTo(raised),
  );
  if (!brought || !capital || others.length) return [];
  return [
    { line: brought, amount: raised },
    { line: capital, amount: raised.negated() },
  ];
}

/** What takes the changes out of some accounts that no money made. All accounts together change by nothing. */
export function cashlessMover(
  lines: readonly ParsedMizanLine[],
  openingLines: readonly ParsedMizanLine[],
  moves: readonly CashlessMove[] = [],
) {
  const byCode = new Map(moves.length ? lines.map((line) => [postedCode(line), line]) : []);
  // The sign turns here: a credit is positive in the moves, while a debit is positive in the
  // result.
  const told = moves.flatMap(({ accountCode, minor, isPaidDividend, addedTo }) => {
    const line = byCode.get(accountCode);
    return line && !isPaidDividend && !addedTo ? [{ line, amount: minorToDecimal(minor).negated() }] : [];
  });
  const moved = told.length ? told : capitalInKind(lines, openingLines);
  return (holds: (line: ParsedMizanLine) => boolean): BookedAmount => {
    const own = moved.filter(({ line }) => holds(line));
    return {
      value: toMoney(sumOf(own, ({ amount }) => amount)),
      sources: own.map(({ line, amount }) => mizanRef(line, amount)),
    };
  };
}
