// A period as far as a trial balance holds it: a program's books that were read before its end, or a file that names an earlier
// last day, go no further, and a printed trial balance adds up income from the fiscal year's first day on.
import { eq, type SQL, sql } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { fiscalPeriods, trialBalances } from '../../schema/index.ts';
import { monthsUntil, periodColumns } from '../sirket/period-columns.ts';
import type { FiscalPeriodRow } from '../sirket/periods.ts';
import { onlyRow } from '../totals.ts';

/** Of a query that joins trial balances and their periods. */
export const heldEnd: SQL<string> = sql<string>`min(${fiscalPeriods.endDate},
  coalesce(json_extract(${trialBalances.sourceInfoJson}, '$.held.endDate'),
    json_extract(${trialBalances.sourceInfoJson}, '$.endsOn'), ${fiscalPeriods.endDate}))`;
/** Until when its books went: their last month may still run. */
export const lastBooked: SQL<string> = sql<string>`min(${heldEnd},
  coalesce(json_extract(${trialBalances.sourceInfoJson}, '$.held.until'), ${heldEnd}))`;
const heldStart = sql<string>`coalesce(json_extract(${trialBalances.sourceInfoJson}, '$.since'), ${fiscalPeriods.startDate})`;
/** A company's first day within the period. Books that ended before it prove the recorded one wrong, as for `beganOn`. */
const foundedWithin = sql<string | null>`(SELECT profile.founded_on FROM company_profile profile
  WHERE profile.company_id = ${fiscalPeriods.companyId} AND profile.status = 'aktif'
    AND profile.founded_on BETWEEN ${heldStart} AND ${heldEnd}
    AND profile.founded_on <= (SELECT first.end_date FROM fiscal_periods first
      WHERE first.company_id = profile.company_id AND first.status <> 'arsiv'
      ORDER BY first.start_date, first.end_date DESC LIMIT 1))`;
/** In how many months it earned: those of a new company begin with it, though its period is mostly the usual year. */
export const heldMonths: SQL<number> = monthsUntil(heldEnd, sql`coalesce(${foundedWithin}, ${heldStart})`);
export const heldPeriodColumns = {
  ...periodColumns,
  startDate: heldStart,
  endDate: heldEnd,
  interimMonths: heldMonths,
};

const periodWith =
  (columns: typeof heldPeriodColumns) =>
  (db: Db, trialBalanceId: string): FiscalPeriodRow =>
    onlyRow(
      db
        .select(columns)
        .from(trialBalances)
        .innerJoin(fiscalPeriods, eq(fiscalPeriods.id, trialBalances.periodId))
        .where(eq(trialBalances.id, trialBalanceId))
        .get(),
    );

export const heldPeriod = periodWith(heldPeriodColumns);

/** As far as its books went, though a month that still runs counts as whole elsewhere. */
export const bookedPeriod = periodWith({ ...heldPeriodColumns, endDate: lastBooked });
