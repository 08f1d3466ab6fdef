import { addDays } from '#shared/dates/iso-date.ts';
import { oldDeposits, stoodUntil } from '#shared/nakit/daily/standing-deposits.ts';
import { heldByStatements, withSharedEnds } from '#shared/nakit/daily/told-by-statements.ts';
import { STATEMENT_MAX_TOLERANCE_DAYS } from '#shared/nakit/ekstre/limits.ts';
import { type EngineBalance, toEngineBalance } from '#shared/nakit/records/engine-records.ts';
import { BALANCE_MAX_AGE_DAYS } from '#shared/nakit/thresholds.ts';
import type { Db } from '../../db/connection.ts';
import { type CashBalanceRow, cashBalancesSince } from '../../db/stores/nakit/account-balances.ts';
import { movementsSince } from '../../db/stores/nakit/bank-statement-lines.ts';
import { type BankStatementRow, statementsSince } from '../../db/stores/nakit/bank-statements.ts';

/** The balances with the days until which statements show that they stood. */
export function heldBalances(
  db: Db,
  rows: readonly CashBalanceRow[],
  statements: readonly BankStatementRow[],
  asOf: string,
): EngineBalance[] {
  const balances = rows.map(toEngineBalance).map(heldByStatements(statements));
  const deposits = oldDeposits(balances, asOf);
  const [oldest] = deposits.map(({ balanceDate }) => balanceDate).sort();
  if (!oldest) return balances;
  const companyIds = [...new Set(deposits.map(({ companyId }) => companyId))];
  const shown = withSharedEnds(statementsSince(db, companyIds, addDays(oldest, -BALANCE_MAX_AGE_DAYS.value)));
  const movements = movementsSince(db, companyIds, oldest);
  return balances.map((row) =>
    deposits.includes(row) ? { ...row, heldUntil: stoodUntil(row, balances, shown, movements) } : row,
  );
}

/** What the accounts of some companies held until a day, and since when a forecast starts from it. */
export function balancesUntil(db: Db, companyIds: readonly string[] | undefined, asOf: string) {
  // No forecast starts from an older balance.
  const oldestBalance = addDays(asOf, -BALANCE_MAX_AGE_DAYS.value);
  // What was noted since may have moved in the weeks before, also in parts.
  const weeksBefore = addDays(oldestBalance, -STATEMENT_MAX_TOLERANCE_DAYS.value);
  const statementsFrom = (day: string) => withSharedEnds(statementsSince(db, companyIds, day));
  const balances = heldBalances(
    db,
    cashBalancesSince(db, weeksBefore, { companyIds, to: asOf }),
    statementsFrom(weeksBefore),
    asOf,
  );
  const balanceDays = Map.groupBy(balances, ({ companyId, currency }) => `${companyId}:${currency}`);
  const balanceDayOf = (companyId: string, currency: string) =>
    balanceDays
      .get(`${companyId}:${currency}`)
      ?.map(({ balanceDate }) => balanceDate)
      .sort()
      .at(-1);
  /** In lira; without one from which a forecast starts it knows of all that was paid until now. */
  const lastBalanceOf = (companyId: string) => {
    const day = balanceDayOf(companyId, 'TRY') ?? asOf;
    return day < oldestBalance ? asOf : day;
  };
  return { balances, balanceDayOf, lastBalanceOf, oldestBalance, weeksBefore, statementsFrom };
}
