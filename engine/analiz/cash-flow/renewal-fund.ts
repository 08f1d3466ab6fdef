import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import { mizanRef } from '#shared/analiz/tablolar/lines/source-refs.ts';
import { accountSum, linesUnder } from '#shared/analiz/tablolar/lines/sums.ts';
import { Decimal, toMoney, ZERO } from '#shared/money/decimal.ts';
import { foldChars } from '#shared/text/folding.ts';
import type { BookedAmount } from './cash-flow.ts';
import { soldCost } from './depreciation.ts';

type Lines = readonly ParsedMizanLine[];

/**
 * The gain on a sold fixed asset may wait in equity until another one is bought, whose depreciation then uses it up (VUK md.
 * 328 and 329), or that on one that was sold and leased back (KVK md. 5/1-j). What went in came with the asset's price; what went out spared the result an expense or was its income.
 */
export interface RenewalFund {
  put: BookedAmount;
  used: BookedAmount;
}

const fundOf = (lines: Lines): Lines =>
  linesUnder(lines, ['549']).filter(({ accountName }) =>
    /\b(yenileme|sat\W+(geri )?kirala)/.test(foldChars(accountName)),
  );

export function renewalFundOf(lines: Lines, openingLines: Lines): RenewalFund {
  const growth = accountSum(fundOf(lines), ['549'], 'alacak').minus(
    accountSum(fundOf(openingLines), ['549'], 'alacak'),
  );
  const booked = (value: Decimal): BookedAmount => ({
    value: toMoney(Decimal.max(value, ZERO)),
    sources: value.greaterThan(0) ? fundOf(lines).map((line) => mizanRef(line, value)) : [],
  });
  // Without a sale it came from an earlier year's profit.
  return { put: booked(soldCost(lines).isZero() ? ZERO : growth), used: booked(growth.negated()) };
}
