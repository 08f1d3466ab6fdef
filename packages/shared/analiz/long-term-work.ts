import { Decimal, ZERO } from '../money/decimal.ts';
import { formatTRY } from '../text/display.ts';
import type { ParsedMizanLine } from './tablolar/lines/parsed-mizan.ts';
import { creditNetOf, linesUnder, sumOf } from './tablolar/lines/sums.ts';

const upTo = (first: number, last: number): string[] =>
  Array.from({ length: last - first + 1 }, (_, index) => `${first + index}`);

/** Costs and progress payments; the advances on 179 are no part of the result. */
export const WORK_COSTS = upTo(170, 178);
export const PROGRESS_PAYMENTS = upTo(350, 358);
export const WORK_ACCOUNTS = [...WORK_COSTS, ...PROGRESS_PAYMENTS];

/** Construction over several years is open in one of these trial balances. */
export const hasLongTermWork = (
  ...trialBalances: readonly (readonly ParsedMizanLine[] | null | undefined)[]
): boolean =>
  trialBalances.some((lines) =>
    linesUnder(lines ?? [], WORK_ACCOUNTS).some((line) => !creditNetOf(line).isZero()),
  );

export const LONG_TERM_WORK_NOTE =
  'Yıllara yaygın inşaat ve onarım işi var: işin hasılatı ve maliyeti, bittiği yılın sonucuna yazılır (GVK md. 42). Satışa, maliyete ya da kâra dayanan oranlar ve M-skoru bu yüzden şirketin gerçek temposunu göstermez.';

export const PROGRESS_PAYMENTS_NOTE =
  'Yıllara yaygın işin hakedişleri (35) iş bitene kadar borçlar arasında, maliyeti (17) varlıklar arasında durur: hakediş geri ödenecek borç değildir, oran şirketi olduğundan borçlu gösterebilir.';

/** The accounts whose turnovers tell what finished works have earned. */
export const FINISHED_WORK_ACCOUNTS = ['17', '35', '60', '62'];

/**
 * The profit of works over several years that ended in these months: then their progress payments go to sales, their costs
 * to the cost of sales, and both accounts are even. What other works take back or move reaches neither.
 */
export function finishedWorkProfit(
  accounts: readonly Omit<ParsedMizanLine, 'rowNo' | 'accountName'>[],
): Decimal {
  const ended = accounts.filter((account) => creditNetOf(account).isZero());
  const moved = (lines: typeof accounts, prefixes: readonly string[], side: 'debitTotal' | 'creditTotal') =>
    sumOf(linesUnder(lines, prefixes), (account) => account[side] ?? ZERO);
  const revenue = Decimal.min(
    moved(ended, PROGRESS_PAYMENTS, 'debitTotal'),
    moved(accounts, ['60'], 'creditTotal'),
  );
  const cost = Decimal.min(moved(ended, WORK_COSTS, 'creditTotal'), moved(accounts, ['62'], 'debitTotal'));
  return revenue.gt(0) ? revenue.minus(cost) : ZERO;
}

/** One that shares its accounts with works that go on may have ended: they gave to sales and to the cost of sales. */
export const mayHideFinishedWork = (accounts: readonly ParsedMizanLine[]): boolean => {
  const open = accounts.filter((account) => !creditNetOf(account).isZero());
  const hasMoved = (
    lines: typeof accounts,
    prefixes: readonly string[],
    side: 'debitTotal' | 'creditTotal',
  ) => linesUnder(lines, prefixes).some((account) => account[side]?.gt(0));
  return (
    hasMoved(open, PROGRESS_PAYMENTS, 'debitTotal') &&
    hasMoved(open, WORK_COSTS, 'creditTotal') &&
    hasMoved(accounts, ['60'], 'creditTotal') &&
    hasMoved(accounts, ['62'], 'debitTotal')
  );
};

export const HIDDEN_WORK_NOTE =
  'Süren yıllara yaygın işlerin hesaplarından (17, 35) çıkış var. Aynı hesapta biten bir iş de izleniyorsa kazancı geçici vergi matrahına girmez (GVK mükerrer md. 120); mizan bunu ayırmaz.';

/** Their VAT is due with each payment, long before the works are sold. */
export const hasProgressPayments = (lines: readonly ParsedMizanLine[]): boolean =>
  linesUnder(lines, PROGRESS_PAYMENTS).some(({ debitTotal, creditTotal }) =>
    [debitTotal, creditTotal].some((moved) => moved && !moved.isZero()),
  );

export const withoutFinishedWork = (profit: Decimal): string =>
  `Biten yıllara yaygın inşaat ve onarım işlerinin ${profit.lt(0) ? 'zararı' : 'kazancı'} (${formatTRY(profit.abs())}) geçici vergi matrahına girmez (GVK mükerrer md. 120).`;
