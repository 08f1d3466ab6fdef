// What partners and related persons had lent on the days with which earlier periods of the fiscal year closed.
import { and, eq, gte, lt } from 'drizzle-orm';
import { canonicalCode, extractMainAccountCode } from '#shared/analiz/accounts/account-code.ts';
import { creditNetOf } from '#shared/analiz/tablolar/lines/sums.ts';
import type { Days } from '#shared/sirket/periods/fiscal-year.ts';
import type { DayBalances } from '#shared/vergi/adat/year.ts';
import type { Db } from '../../connection.ts';
import { fiscalPeriods } from '../../schema/index.ts';
import { completedBooksOf } from '../analiz/analysis-runs.ts';
import { linesOfAccounts } from '../analiz/trial-balance-lines.ts';
import { linesWithMovements } from '../analiz/trial-balance-steps.ts';
import { companyYears } from '../sirket/fiscal-years.ts';

const DEBTS_TO_PARTNERS = ['331', '431'];

/** By the latest analysed trial balance of each period; a day without such a debt is left out. */
export function earlierDebts(
  db: Db,
  { companyId, ...days }: Days & { companyId: string },
  marks: readonly { accountCode: string }[],
): DayBalances[] {
  const { startDate } = companyYears(db, companyId).fiscalYearOf(days);
  const accounts = marks.map(({ accountCode }) => extractMainAccountCode(canonicalCode(accountCode)));
  const asked = [...new Set([...DEBTS_TO_PARTNERS, ...accounts.flatMap((code) => code ?? [])])];
  const books = completedBooksOf(
    db,
    and(
      eq(fiscalPeriods.companyId, companyId),
      gte(fiscalPeriods.endDate, startDate),
      lt(fiscalPeriods.endDate, days.endDate),
    ),
  );
  return books.flatMap(({ trialBalanceId, endDate: day }) => {
    const lines = linesWithMovements(linesOfAccounts(db, trialBalanceId, asked)).filter((line) =>
      creditNetOf(line).greaterThan(0),
    );
    return lines.length ? { day, lines } : [];
  });
}
