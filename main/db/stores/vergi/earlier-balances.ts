// With what partners and related persons stood on the days with which earlier periods of the fiscal year closed.
import { and, eq, gte, lt } from 'drizzle-orm';
import { canonicalCode, extractMainAccountCode } from '#shared/analiz/accounts/account-code.ts';
import { hasBalance } from '#shared/analiz/tablolar/lines/group-sum.ts';
import { creditNetOf } from '#shared/analiz/tablolar/lines/sums.ts';
import type { Days } from '#shared/sirket/periods/fiscal-year.ts';
import { AFFILIATE_DEBTS, type DayBalances, PARTNER_ACCOUNTS } from '#shared/vergi/adat/year.ts';
import type { Db } from '../../connection.ts';
import { fiscalPeriods } from '../../schema/index.ts';
import { completedBooksOf } from '../analiz/analysis-runs.ts';
import { linesOfAccounts } from '../analiz/trial-balance-lines.ts';
import { linesWithMovements } from '../analiz/trial-balance-steps.ts';
import { companyYears } from '../sirket/fiscal-years.ts';

/** By the latest analysed trial balance of each period. */
export function earlierBalances(
  db: Db,
  { companyId, ...days }: Days & { companyId: string },
  marks: readonly { accountCode: string }[] = [],
): DayBalances[] {
  const { startDate } = companyYears(db, companyId).fiscalYearOf(days);
  const accounts = marks.map(({ accountCode }) => extractMainAccountCode(canonicalCode(accountCode)));
  // Marks count by their main account, so what is read isn't narrowed to the marked account
  // itself. A code without a main account drops out through `?? []`, and the set keeps an account
  // that is both standard and marked from being asked twice.
  const asked = [
    ...new Set([...PARTNER_ACCOUNTS, ...AFFILIATE_DEBTS, ...accounts.flatMap((code) => code ?? [])]),
  ];
  // The lower bound is inclusive, the upper one isn't: for a year from 2024-01-01 and days that
  // end on 2024-06-30, a period that closed on 2024-03-31 counts, but neither one of 2023-12-31
  // nor one that ends on 2024-06-30 itself.
  const books = completedBooksOf(
    db,
    and(
      eq(fiscalPeriods.companyId, companyId),
      gte(fiscalPeriods.endDate, startDate),
      lt(fiscalPeriods.endDate, days.endDate),
    ),
  );
  // A period whose accounts all stand at zero keeps its day with empty lines, which tells it from
  // a period without analysed books; the trace below leaves such days out.
  return books.map(({ trialBalanceId, endDate: day }) => ({
    day,
    lines: linesWithMovements(linesOfAccounts(db, trialBalanceId, asked)).filter(hasBalance),
  }));
}

/** Changes with what these balances tell; empty without any. */
export const earlierBalancesTrace = (...of: Parameters<typeof earlierBalances>) =>
  earlierBalances(...of)
    .filter(({ lines }) => lines.length)
    .map(({ day, lines }) => [day, lines.map((line) => [line.accountCode, creditNetOf(line).toString()])]);
