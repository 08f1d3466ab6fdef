/*
 * Separates dividends that are still owed from the loans among which they are booked. Dividend
 * income of the period is matched with the lent accounts by amount, then by the payer's name; the
 * opening balance sheet goes through the same matching on its own. What was found there lowers the
 * result as far as the period's credits paid it off.
 */
import { postedCode } from '#shared/analiz/accounts/account-code.ts';
import { DIVIDEND } from '#shared/analiz/accounts/current-accounts.ts';
import type { CashlessMove } from '#shared/analiz/cashless-moves.ts';
import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import { mizanRef } from '#shared/analiz/tablolar/lines/source-refs.ts';
import { debitNetOf, linesUnder, sumOf } from '#shared/analiz/tablolar/lines/sums.ts';
import { Decimal, toMoney, ZERO } from '#shared/money/decimal.ts';
import { minorToDecimal } from '#shared/money/minor.ts';
import { foldChars } from '#shared/text/folding.ts';
import { areOneFirm, firmWords, mayBeSameParty } from '#shared/text/party-key.ts';
import type { BookedAmount } from './cash-flow.ts';
import { type LenderOf, linesOfLender } from './current-accounts.ts';
import { resultOn } from './outside-business.ts';

const DIVIDEND_INCOME = ['640', '641'];
/** Up to them an account's name says who pays. */
const FOR_SHARES = /\b(temettu|kar pay)/;

type Lines = readonly ParsedMizanLine[];

/**
 * Growth and payments add up to what was charged in the period: a balance that went from 100 to
 * 250 with 50 credited has grown by 150, was paid 50 and was charged 200.
 */
interface Account {
  line: ParsedMizanLine;
  grown: Decimal;
  paid: Decimal;
}

const chargedTo = (accounts: readonly Account[]) => sumOf(accounts, ({ grown, paid }) => grown.plus(paid));

function accountsOf(lines: Lines, openingLines: Lines): Account[] {
  const before = new Map(openingLines.map((line) => [line.accountCode.trim(), debitNetOf(line)]));
  return lines.map((line) => ({
    line,
    grown: debitNetOf(line).minus(before.get(line.accountCode.trim()) ?? ZERO),
    paid: line.creditTotal ?? ZERO,
  }));
}

/** All that an account was charged is the dividend, or it bears the name of the income. */
function owedOn(
  lines: Lines,
  openingLines: Lines,
  accounts: readonly Account[],
  moves: readonly CashlessMove[] = [],
) {
  const paidAtOnce = new Map<string, Decimal>();
  for (const { accountCode, minor, isPaidDividend } of moves)
    if (isPaidDividend)
      paidAtOnce.set(accountCode, minorToDecimal(minor).plus(paidAtOnce.get(accountCode) ?? ZERO));
  // Where dividends have an account of their own, none stands among the loans.
  const apart = accountsOf(
    linesUnder(lines, ['1', '2']).filter(({ accountName }) => DIVIDEND.test(foldChars(accountName))),
    openingLines,
  );
  return linesUnder(lines, DIVIDEND_INCOME).flatMap((income) => {
    // A dividend that was paid at once is no debt, so just the rest is looked for among the
    // accounts.
    const dividend = resultOn(income).minus(paidAtOnce.get(postedCode(income)) ?? ZERO);
    if (!dividend.greaterThan(0)) return [];
    const [firm = ''] = foldChars(income.accountName).split(FOR_SHARES);
    const isApart = apart.some(
      (account) =>
        chargedTo([account]).greaterThanOrEqualTo(dividend) &&
        mayBeSameParty(firm, foldChars(account.line.accountName).split(FOR_SHARES)[0] ?? ''),
    );
    if (isApart) return [];
    // The accounts are tried together first, then one by one, and the match has to be exact. With
    // no accounts the sum is zero, which a dividend above zero can't equal.
    const own = [accounts, ...accounts.map((account) => [account])].find((some) =>
      chargedTo(some).equals(dividend),
    );
    if (own) return own.map(({ line, grown }) => ({ line, amount: grown }));
    // An account charged with more than the dividend holds something else too, so the name has to
    // decide. Its credits settle the dividend first: of 200 with 50 paid, 150 is left, and with
    // 300 paid nothing.
    const named = accounts.find(
      (account) =>
        areOneFirm(firmWords(firm), firmWords(account.line.accountName)) &&
        chargedTo([account]).greaterThan(dividend),
    );
    return named ? [{ line: named.line, amount: Decimal.max(dividend.minus(named.paid), ZERO) }] : [];
  });
}

/**
 * By how much the dividends grew that stand among the loans, on the accounts of the companies that owe them: they are neither
 * money that came nor money that was lent. What last year left is paid first.
 */
export function dividendsOwed(
  lines: Lines,
  openingLines: Lines,
  lenderOf: LenderOf,
  moves?: readonly CashlessMove[],
): BookedAmount {
  const lent = (of: Lines) => linesOfLender(of, 'lent', lenderOf);
  const accounts = accountsOf(lent(lines), openingLines);
  const owed = owedOn(lines, openingLines, accounts, moves);
  // With no opening lines given, last year's whole balance counts as growth. An account already in
  // owed is skipped, even at an amount of zero, since its payments were counted there. If 80 was
  // left and 50 is paid now, the amount is -50.
  const ofLastYear = owedOn(openingLines, [], accountsOf(lent(openingLines), [])).flatMap(
    ({ line: { accountCode }, amount }) =>
      accounts
        .filter(({ line }) => line.accountCode === accountCode && !owed.some((one) => one.line === line))
        .map(({ line, paid }) => ({ line, amount: Decimal.min(amount, paid).negated() })),
  );
  const changed = [...owed, ...ofLastYear].filter(({ amount }) => !amount.isZero());
  return {
    value: toMoney(sumOf(changed, ({ amount }) => amount)),
    sources: changed.map(({ line, amount }) => mizanRef(line, amount)),
  };
}
