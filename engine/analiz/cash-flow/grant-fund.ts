import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import { mizanRef } from '#shared/analiz/tablolar/lines/source-refs.ts';
import { accountSum, linesUnder } from '#shared/analiz/tablolar/lines/sums.ts';
import { Decimal, toMoney, ZERO } from '#shared/money/decimal.ts';
import { namesSubsidy } from '#shared/text/grantor-names.ts';
import type { BookedAmount } from './cash-flow.ts';

type Lines = readonly ParsedMizanLine[];

const fundOf = (lines: Lines): Lines =>
  linesUnder(lines, ['549']).filter(({ accountName }) => namesSubsidy(accountName));

/**
 * A research grant is no income where it is kept in a fund of the equity (5746 md. 3/7), but its money came from an institution
 * and not from the owners. What the equity didn't grow by was put there out of an earlier profit, which had the grant as income.
 */
export function grantFundOf(lines: Lines, openingLines: Lines, ofOwners: Decimal): BookedAmount {
  const growth = accountSum(fundOf(lines), ['549'], 'alacak').minus(
    accountSum(fundOf(openingLines), ['549'], 'alacak'),
  );
  const value = toMoney(Decimal.max(Decimal.min(growth, ofOwners), ZERO));
  return { value, sources: value.isZero() ? [] : fundOf(lines).map((line) => mizanRef(line, value)) };
}
