import { addDays } from '#shared/dates/iso-date.ts';
import { oldDeposits, stoodUntil } from '#shared/nakit/daily/standing-deposits.ts';
import { heldByStatements, withSharedEnds } from '#shared/nakit/daily/told-by-statements.ts';
import { type EngineBalance, toEngineBalance } from '#shared/nakit/records/engine-records.ts';
import { BALANCE_MAX_AGE_DAYS } from '#shared/nakit/thresholds.ts';
import type { Db } from '../../db/connection.ts';
import type { CashBalanceRow } from '../../db/stores/nakit/account-balances.ts';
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
