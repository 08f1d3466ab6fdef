// A period as far as a trial balance holds it: a program's books that were read before its end go no further.
import { eq, type SQL, sql } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { fiscalPeriods, trialBalances } from '../../schema/index.ts';
import { monthsUntil, periodColumns } from '../sirket/period-columns.ts';
import type { FiscalPeriodRow } from '../sirket/periods.ts';
import { onlyRow } from '../totals.ts';

/** Of a query that joins trial balances and their periods. */
export const heldEnd: SQL<string> = sql<string>`min(${fiscalPeriods.endDate},
  coalesce(json_extract(${trialBalances.sourceInfoJson}, '$.held.endDate'), ${fiscalPeriods.endDate}))`;
export const heldMonths: SQL<number> = monthsUntil(heldEnd);
export const heldPeriodColumns = { ...periodColumns, endDate: heldEnd, interimMonths: heldMonths };

export const heldPeriod = (db: Db, trialBalanceId: string): FiscalPeriodRow =>
  onlyRow(
    db
      .select(heldPeriodColumns)
      .from(trialBalances)
      .innerJoin(fiscalPeriods, eq(fiscalPeriods.id, trialBalances.periodId))
      .where(eq(trialBalances.id, trialBalanceId))
      .get(),
  );
