// A period as far as a trial balance holds it: a program's books that were read before its end go no further, and a
// printed trial balance adds up income from the fiscal year's first day on.
import { eq, type SQL, sql } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { fiscalPeriods, trialBalances } from '../../schema/index.ts';
import { monthsUntil, periodColumns } from '../sirket/period-columns.ts';
import type { FiscalPeriodRow } from '../sirket/periods.ts';
import { onlyRow } from '../totals.ts';

/** Of a query that joins trial balances and their periods. */
export const heldEnd: SQL<string> = sql<string>`min(${fiscalPeriods.endDate},
  coalesce(json_extract(${trialBalances.sourceInfoJson}, '$.held.endDate'), ${fiscalPeriods.endDate}))`;
const heldStart = sql<string>`coalesce(json_extract(${trialBalances.sourceInfoJson}, '$.since'), ${fiscalPeriods.startDate})`;
export const heldMonths: SQL<number> = monthsUntil(heldEnd, heldStart);
export const heldPeriodColumns = {
  ...periodColumns,
  startDate: heldStart,
  endDate: heldEnd,
  interimMonths: heldMonths,
};

export const heldPeriod = (db: Db, trialBalanceId: string): FiscalPeriodRow =>
  onlyRow(
    db
      .select(heldPeriodColumns)
      .from(trialBalances)
      .innerJoin(fiscalPeriods, eq(fiscalPeriods.id, trialBalances.periodId))
      .where(eq(trialBalances.id, trialBalanceId))
      .get(),
  );
