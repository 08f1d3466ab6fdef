import { Decimal, ZERO } from '../money/decimal.ts';
import { formatTRY } from '../text/display.ts';
import type { ParsedMizanLine } from './tablolar/lines/parsed-mizan.ts';
import { creditNetOf, linesUnder, sumOf } from './tablolar/lines/sums.ts';

const upTo = (first: number, last: number): string[] =>
  Array.from({ length: last - first + 1 }, (_, index) => `${first + index}`);

/** Costs and progress payments; the advances on 179 are no part of the result. */
const COSTS = upTo(170, 178);
const PAYMENTS = upTo(350, 358);
const WORK_ACCOUNTS = [...COSTS, ...PAYMENTS];

/** Construction over several years is open in one of these trial balances. */
export const hasLongTermWork = (
  ...trialBalances: readonly (readonly ParsedMizanLine[] | null | undefined)[]
): boolean =>
  trialBalances.some((lines) =>
    linesUnder(lines ?? [], WORK_ACCOUNTS).some((line) => !creditNetOf(line).isZero()),
  );

export const LONG_TERM_WORK_NOTE =
  'Yıllara yaygın inşaat ve onarım işi var: işin hasılatı ve maliyeti, bittiği yılın sonucuna yazılır (GVK md. 42). Satışa, maliyete ya da kâra dayanan oranlar ve M-skoru bu yüzden şirketin gerçek temposunu göstermez.';

/** The accounts whose turnovers tell what finished works have earned. */
export const FINISHED_WORK_ACCOUNTS = ['17', '35', '60', '62'];

/**
 * The profit of works over several years that ended in these months: then their progress payments go to sales, and their
 * costs to the cost of sales. What merely moves between their own accounts, or is sent back, reaches neither.
 */
export function finishedWorkProfit(
  accounts: readonly Pick<ParsedMizanLine, 'accountCode' | 'debitTotal' | 'creditTotal'>[],
): Decimal {
  const moved = (prefixes: readonly string[], side: 'debitTotal' | 'creditTotal') =>
    sumOf(linesUnder(accounts, prefixes), (account) => account[side] ?? ZERO);
  const revenue = Decimal.min(moved(PAYMENTS, 'debitTotal'), moved(['60'], 'creditTotal'));
  return revenue.gt(0)
    ? revenue.minus(Decimal.min(moved(COSTS, 'creditTotal'), moved(['62'], 'debitTotal')))
    : ZERO;
}

/** Their VAT is due with each payment, long before the works are sold. */
export const hasProgressPayments = (lines: readonly ParsedMizanLine[]): boolean =>
  linesUnder(lines, PAYMENTS).some(({ debitTotal, creditTotal }) =>
    [debitTotal, creditTotal].some((moved) => moved && !moved.isZero()),
  );

export const withoutFinishedWork = (profit: Decimal): string =>
  `Biten yıllara yaygın inşaat ve onarım işlerinin ${profit.lt(0) ? 'zararı' : 'kazancı'} (${formatTRY(profit.abs())}) geçici vergi matrahına girmez (GVK mükerrer md. 120).`;
