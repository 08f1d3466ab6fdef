import { incomeAccountsOpen } from '#shared/analiz/tablolar/lines/group-sum.ts';
import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import { mizanRef } from '#shared/analiz/tablolar/lines/source-refs.ts';
import { accountSum, creditNetOf, linesUnder, sumOf } from '#shared/analiz/tablolar/lines/sums.ts';
import { Decimal, toMoney, ZERO } from '#shared/money/decimal.ts';
import type { BookedAmount } from './cash-flow.ts';

const PROVISION = ['370'];
const ACCRUED = ['691'];

type Lines = readonly ParsedMizanLine[];

/** What was put by or accrued, also where it has been paid or closed since. */
const booked = (lines: Lines, accounts: readonly string[], side: 'debitTotal' | 'creditTotal') =>
  sumOf(linesUnder(lines, accounts), (line) => Decimal.max(line[side] ?? ZERO, creditNetOf(line).abs()));

/**
 * The tax on the result before, where the balance sheet with which the period opens was drawn before it was put by: the
 * equity has lost it since, though nobody paid the owners anything. What the period itself put by is no part of it.
 */
export function earlierTaxOf(lines: Lines, openingLines: Lines): BookedAmount {
  const wasOpen =
    incomeAccountsOpen(openingLines) &&
    [...PROVISION, ...ACCRUED].every((account) => accountSum(openingLines, [account], 'alacak').isZero());
  const put = booked(lines, PROVISION, 'creditTotal').minus(booked(lines, ACCRUED, 'debitTotal'));
  const profit = accountSum(openingLines, ['6', '7'], 'alacak');
  const value = wasOpen ? toMoney(Decimal.max(Decimal.min(put, profit), ZERO)) : ZERO;
  return { value, sources: linesUnder(lines, PROVISION).map((line) => mizanRef(line, value)) };
}
