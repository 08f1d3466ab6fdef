import { Decimal, ZERO } from '../../../money/decimal.ts';
import { extractMainAccountCode, postedCode } from '../../accounts/account-code.ts';
import type { ParsedMizanLine } from './parsed-mizan.ts';
import { accountSum, creditNetOf, debitNetOf, hasTurnovers, isUnder, linesUnder, sumOf } from './sums.ts';

const CAPITAL = ['50'];
const EQUITY = ['5'];
const INCOME = ['6', '7'];
const LOSSES = ['580', '591'];

/** It has turnovers, and no capital in any of them. */
export const mayHoldTurnoversAlone = (lines: readonly ParsedMizanLine[]): boolean =>
  hasTurnovers(lines) &&
  !lines.some(({ accountCode }) => accountCode.trim() === '5') &&
  linesUnder(lines, CAPITAL).every(({ debitTotal = ZERO, creditTotal = ZERO, debitBalance, creditBalance }) =>
    [debitTotal, creditTotal, debitBalance, creditBalance].every((amount) => amount.isZero()),
  );

/**
 * The books of whoever sells or spends have a capital, or an association's surplus: without any equity they lack all that
 * their accounts opened with. What is only moved within it adds up to nothing.
 */
export const lacksEquity = (lines: readonly ParsedMizanLine[]): boolean =>
  linesUnder(lines, INCOME).length > 0 &&
  mayHoldTurnoversAlone(lines) &&
  accountSum(lines, EQUITY, 'alacak').lte(0);

/** Of the main accounts: a new year may begin with a few of them under another code. */
const LACKING_SHARE = 0.25;
/** An earlier trial balance may have been printed before the year's last entries, which lower these. */
const LOWERED_AT_YEAR_END = ['15', '18', '191', '192', '193', '28', '37', '38', '391', '392'];

/** Assets and debts moved less than they had before: with its opening each has at least that. */
function lacksOpenings(lines: readonly ParsedMizanLine[], before: readonly ParsedMizanLine[]): boolean {
  const byAccount = (all: readonly ParsedMizanLine[]) =>
    Map.groupBy(
      linesUnder(all, ['1', '2', '3', '4']).filter(
        ({ accountCode }) => !isUnder(accountCode, LOWERED_AT_YEAR_END),
      ),
      ({ accountCode }) => extractMainAccountCode(accountCode),
    );
  const now = byAccount(lines);
  const accounts = Array.from(byAccount(before), ([code, own]) => {
    const opening = sumOf(own, debitNetOf);
    const side = opening.gt(0) ? 'debitTotal' : 'creditTotal';
    return { opening: opening.abs(), moved: sumOf(now.get(code) ?? [], (line) => line[side] ?? ZERO) };
  }).filter(({ opening }) => !opening.isZero());
  return accounts.filter(({ opening, moved }) => moved.lt(opening)).length > accounts.length * LACKING_SHARE;
}

/**
 * The capital may be raised within the days: then all that the equity was credited with is less than it was before, though an
 * opening would have credited it with that. Where it was raised by more than that, the other accounts tell; one that is as it was
 * was opened with, whatever VAT was netted since.
 */
function movesEquityAlone(lines: readonly ParsedMizanLine[], before: readonly ParsedMizanLine[]): boolean {
  const equity = linesUnder(lines, EQUITY);
  const credited = sumOf(equity, ({ creditTotal = ZERO }) => creditTotal);
  const moved = credited.minus(sumOf(equity, ({ debitTotal = ZERO }) => debitTotal));
  const had = sumOf(linesUnder(before, EQUITY), (line) => Decimal.max(creditNetOf(line), ZERO));
  // Some open the year with the profits that last year's loss has left.
  const lost = Decimal.max(accountSum(before, [...LOSSES, ...INCOME], 'borc'), ZERO);
  const isRaised = !accountSum(lines, CAPITAL, 'alacak').equals(accountSum(before, CAPITAL, 'alacak'));
  return (
    hasTurnovers(lines) &&
    !lines.some(({ accountCode }) => accountCode.trim() === '5') &&
    moved.equals(sumOf(equity, creditNetOf)) &&
    (credited.lt(had.minus(lost)) || (isRaised && lacksOpenings(lines, before)))
  );
}

/**
 * A trial balance that was printed for a span of days without what its accounts opened with: the capital with which the
 * year before closed has gone, and no entry took it away; or no trial balance ever held one.
 */
export const holdsTurnoversAlone = (
  lines: readonly ParsedMizanLine[],
  before: readonly ParsedMizanLine[] | null,
): boolean =>
  before && accountSum(before, CAPITAL, 'alacak').gt(0)
    ? mayHoldTurnoversAlone(lines) || movesEquityAlone(lines, before)
    : lacksEquity(lines);

const SIDES = ['debitTotal', 'creditTotal'] as const;
/** Of all sides of accounts: a corrected entry lowers one or two. */
const FALLEN_SHARE = 0.1;

/**
 * Turnovers that begin with the balances of the period before, not with all that had moved until then: of those that go on
 * adding up none falls, unless an entry was corrected.
 */
export function beginWithBalances(
  lines: readonly ParsedMizanLine[],
  before: readonly ParsedMizanLine[],
): boolean {
  const now = new Map(lines.map((line) => [postedCode(line), line]));
  const sides = before
    .filter(({ accountCode }) => /^[1-5]/.test(accountCode.trim()))
    .flatMap((line) => {
      const own = now.get(postedCode(line));
      return own ? SIDES.map((side) => ({ was: line[side] ?? ZERO, is: own[side] ?? ZERO })) : [];
    })
    .filter(({ was }) => was.gt(0));
  return sides.filter(({ was, is }) => was.minus(is).gte(1)).length > sides.length * FALLEN_SHARE;
}

/** Turnovers that begin with balances, without what the accounts of the income statement began with. */
export function withoutEarlierIncome(
  lines: readonly ParsedMizanLine[],
  before: readonly ParsedMizanLine[],
): ParsedMizanLine[] {
  const income = new Map(
    linesUnder(before, ['6']).map((line): [string, Decimal] => [postedCode(line), debitNetOf(line)]),
  );
  return lines.map((line) => {
    const earlier = income.get(postedCode(line));
    return earlier
      ? {
          ...line,
          debitTotal: line.debitTotal?.minus(Decimal.max(earlier, ZERO)),
          creditTotal: line.creditTotal?.minus(Decimal.max(earlier.neg(), ZERO)),
        }
      : line;
  });
}

/** A balance, debits above zero, on its side. */
export const balancesOf = (net: Decimal): Pick<ParsedMizanLine, 'debitBalance' | 'creditBalance'> => ({
  debitBalance: Decimal.max(net, ZERO),
  creditBalance: Decimal.max(net.neg(), ZERO),
});

/** The balances of turnovers alone with those that the accounts of the balance sheet had before. */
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
      return { ...line, ...balancesOf(debitNetOf(line).plus(debitNetOf(opening))) };
    }),
    ...[...opened.values()].filter((line) => !moved.has(postedCode(line))),
  ];
}
