/*
 * Builds one condition, that a run's trial balance has an active line under an account code
 * starting with 6 whose two balances differ, and hands it with the limits on company, period and
 * run number to latestCompletedRunRef, which picks the run.
 */
import { and, eq, exists, lt, ne, sql } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { analysisRuns, trialBalanceLines } from '../../schema/index.ts';
import { startsWith } from '../conditions.ts';
import { type AnalysisRunRow, latestCompletedRunRef, type RunRef } from './analysis-runs.ts';
import { isActiveLine } from './trial-balance-lines.ts';

/** The latest run before one, of the same period, whose income accounts weren't closed yet. */
export function openRunBefore(
  db: Db,
  { companyId, periodId, runNo }: Pick<AnalysisRunRow, 'companyId' | 'periodId' | 'runNo'>,
): RunRef | undefined {
  const { trialBalanceId, accountCode, debitBalanceMinor, creditBalanceMinor } = trialBalanceLines;
  // The subquery doesn't select from analysisRuns, so its trialBalanceId is that of the outer run
  // being tested. Equal sides don't count: 500 against 500 or 0 against 0 fails, 0 against 500
  // passes.
  const hasIncome = exists(
    db
      .select({ one: sql`1` })
      .from(trialBalanceLines)
      .where(
        and(
          eq(trialBalanceId, analysisRuns.trialBalanceId),
          isActiveLine,
          startsWith(accountCode, '6'),
          ne(debitBalanceMinor, creditBalanceMinor),
        ),
      ),
  );
  // The comparison is strict: for run 4 only runs 1 to 3 qualify.
  return latestCompletedRunRef(
    db,
    and(
      eq(analysisRuns.companyId, companyId),
      eq(analysisRuns.periodId, periodId),
      lt(analysisRuns.runNo, runNo),
      hasIncome,
    ),
  );
}
