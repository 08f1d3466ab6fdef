/*
 * Reads what is stored for the periods of several companies in six queries and returns a function
 * that puts the data of one period together from memory. The queries run when donemVerileri is
 * called, so later writes don't show in a function that was already handed out. Trial balances,
 * runs, journals and summaries are looked up by period id. Book entries and declarations are
 * grouped by company instead, because they may belong to a period through their months. Ask the
 * returned function only about periods of the companies that were passed in.
 */
import { and, count, eq, isNull, sql } from 'drizzle-orm';
import type { DonemVerisi } from '#shared/data/period-health.ts';
import { monthsOfPeriod } from '#shared/sirket/periods/period-label.ts';
import type { Db } from '../../connection.ts';
import {
  analysisRuns,
  bookEntries,
  bookSummaries,
  declarations,
  fiscalPeriods,
  journalImports,
  trialBalances,
} from '../../schema/index.ts';
import { inList, onlyActive, unlessArchived } from '../conditions.ts';
import type { FiscalPeriodRow } from '../sirket/periods.ts';
import { isUsableMizan } from './trial-balances.ts';

/**
 * A later row replaces an earlier one with the same period id, so the queries should give one row
 * for each period. Rows without a period share the key null, which no period's id matches.
 */
const byPeriod = <Row extends { periodId: string | null }>(rows: readonly Row[]) =>
  new Map(rows.map((row) => [row.periodId, row]));

/** What is recorded for each period of the companies: one statement for each kind of data, whatever their number. */
export function donemVerileri(
  db: Db,
  companyIds: readonly string[],
): (period: FiscalPeriodRow) => DonemVerisi & {
  /** Some of the book was written into this very period. */
  ownBook: boolean;
} {
  const mizanlar = byPeriod(newestMizanlar(db, companyIds));
  const runs = byPeriod(newestRuns(db, companyIds));
  const journals = byPeriod(activeJournals(db, companyIds));
  const entries = Map.groupBy(entriesByMonth(db, companyIds), (row) => row.companyId);
  const summaries = byPeriod(summariesOf(db, companyIds));
  const returns = Map.groupBy(countDeclarations(db, companyIds), ({ companyId }) => companyId);
  return ({ id: periodId, companyId, startDate, endDate }) => {
    // Months have the form 2024-03, so the start date must be cut to its month: uncut, '2024-01'
    // sorts before '2024-01-01' and the first month would be lost. The end date needs no cut,
    // since '2024-03' sorts before '2024-03-31' and '2024-04' after it.
    const written = (entries.get(companyId) ?? []).filter(
      ({ month }) => month >= startDate.slice(0, 7) && month <= endDate,
    );
    // Summaries count for their own period alone, while the entries above may have been written
    // into another period of the company. That is why ownBook also compares the period id, and
    // asks for rows above zero: a month with only inactive entries still gives a row.
    const summed = summaries.get(periodId)?.rows ?? 0;
    // If two periods hold 40 and 55 entries of the same month, defterKaydi takes 55 for it, not
    // 95. A declaration counts once even if it both names the period and lies within its months,
    // and one that names another period still counts when its months fit.
    return {
      defterAt: latestOf(...written.map(({ at }) => at), summaries.get(periodId)?.at),
      mizanAt: mizanlar.get(periodId)?.at ?? null,
      analiz: runs.get(periodId) ?? null,
      yevmiye: journals.get(periodId) ?? null,
      defterKaydi: countedOnce(written) + summed,
      ownBook: summed > 0 || written.some((row) => row.periodId === periodId && row.rows > 0),
      beyanname: (returns.get(companyId) ?? [])
        .filter((row) => row.periodId === periodId || liesWithin(row.periodLabel, startDate, endDate))
        .reduce((sum, { rows }) => sum + rows, 0),
    };
  };
}

/** Two periods may hold the same month: of each the one that has more of it counts. */
const countedOnce = (written: readonly { month: string; rows: number }[]): number =>
  [...Map.groupBy(written, ({ month }) => month).values()].reduce(
    (sum, months) => sum + Math.max(...months.map(({ rows }) => rows)),
    0,
  );

/**
 * Periods without a usable trial balance give no row, which becomes a null mizanAt. The maximum
 * compares text, so timestamps must sort in order of time.
 */
const newestMizanlar = (db: Db, companyIds: readonly string[]) =>
  db
    .select({ periodId: trialBalances.periodId, at: sql<string>`max(${trialBalances.createdAt})` })
    .from(trialBalances)
    .where(and(inList(trialBalances.companyId, companyIds), isUsableMizan))
    .groupBy(trialBalances.periodId)
    .all();

/** SQLite takes the other columns from the row that holds the maximum. */
const newestRuns = (db: Db, companyIds: readonly string[]) =>
  db
    .select({
      periodId: analysisRuns.periodId,
      runNo: sql<number>`max(${analysisRuns.runNo})`,
      at: analysisRuns.createdAt,
      mizanAt: trialBalances.createdAt,
    })
    .from(analysisRuns)
    .innerJoin(trialBalances, eq(trialBalances.id, analysisRuns.trialBalanceId))
    .where(
      and(
        inList(analysisRuns.companyId, companyIds),
        eq(analysisRuns.status, 'tamamlandi'),
        isNull(analysisRuns.archivedAt),
      ),
    )
    .groupBy(analysisRuns.periodId)
    .all();

/**
 * Neither grouped nor sorted: if a period had two active imports, byPeriod would keep whichever
 * was read last.
 */
const activeJournals = (db: Db, companyIds: readonly string[]) =>
  db
    .select({
      periodId: journalImports.periodId,
      voucherCount: journalImports.voucherCount,
      at: journalImports.importedAt,
    })
    .from(journalImports)
    .where(and(inList(journalImports.companyId, companyIds), onlyActive(journalImports.status)))
    .all();

/**
 * Missing times are dropped before sorting as text; with none left, the result is null.
 */
const latestOf = (...times: (string | undefined)[]): string | null =>
  times
    .flatMap((time) => time ?? [])
    .sort()
    .at(-1) ?? null;

/** A year's book goes on through all periods that were made for it, so a period has the entries of its months. */
const entriesByMonth = (db: Db, companyIds: readonly string[]) => {
  // The same expression is selected and grouped by, so an entry of 2024-03-15 is counted under
  // 2024-03.
  const month = sql<string>`substr(${bookEntries.entryDate}, 1, 7)`;
  // The join leaves out entries of archived periods, which would otherwise count for other periods
  // with the same months.
  return db
    .select({
      companyId: bookEntries.companyId,
      periodId: bookEntries.periodId,
      month,
      ...booked(bookEntries),
    })
    .from(bookEntries)
    .innerJoin(fiscalPeriods, eq(fiscalPeriods.id, bookEntries.periodId))
    .where(and(inList(bookEntries.companyId, companyIds), unlessArchived(fiscalPeriods.status)))
    .groupBy(bookEntries.companyId, bookEntries.periodId, month)
    .all();
};

/**
 * Summaries aren't split by month, so unlike entries they can't be shared between periods that
 * overlap.
 */
const summariesOf = (db: Db, companyIds: readonly string[]) =>
  db
    .select({ periodId: bookSummaries.periodId, ...booked(bookSummaries) })
    .from(bookSummaries)
    .where(inList(bookSummaries.companyId, companyIds))
    .groupBy(bookSummaries.periodId)
    .all();

/** The active records, and the last change of any. */
const booked = (table: typeof bookEntries | typeof bookSummaries) => ({
  rows: sql<number>`count(*) FILTER (WHERE ${onlyActive(table.status)})`,
  at: sql<string>`max(${table.updatedAt})`,
});

/** Most returns name no fiscal period, only the months that they declare. */
function liesWithin(periodLabel: string, startDate: string, endDate: string): boolean {
  // A label that yields no months must be turned down first, for every() is true of an empty list
  // and the return would count in each period. One for January to June doesn't lie within the
  // first quarter, since all its months have to fit.
  const months = monthsOfPeriod(periodLabel);
  return months.length > 0 && months.every((month) => month >= startDate.slice(0, 7) && month <= endDate);
}

/**
 * The label is part of the grouping because liesWithin decides by it. Returns with different
 * labels come as separate rows, whose counts donemVerileri adds up.
 */
const countDeclarations = (db: Db, companyIds: readonly string[]) =>
  db
    .select({
      companyId: declarations.companyId,
      periodId: declarations.periodId,
      periodLabel: declarations.periodLabel,
      rows: count(),
    })
    .from(declarations)
    .where(
      and(inList(declarations.companyId, companyIds), inList(declarations.status, ['taslak', 'verildi'])),
    )
    .groupBy(declarations.companyId, declarations.periodId, declarations.periodLabel)
    .all();
