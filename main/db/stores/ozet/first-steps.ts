/*
 * Tells with yes or no which kinds of records the given companies have, as one object of flags.
 * The same small probe runs for each table, with a condition on status or origin where one is
 * needed, and some flags join several probes.
 */
import { and, inArray, isNull, like, ne, type SQL, sql } from 'drizzle-orm';
import type { SQLiteColumn, SQLiteTable } from 'drizzle-orm/sqlite-core';
import type { Db } from '../../connection.ts';
import {
  accountBalances,
  analysisRuns,
  bankAccounts,
  bookEntries,
  bookSummaries,
  fiscalPeriods,
  payments,
  products,
  trialBalances,
} from '../../schema/index.ts';
import { isNoBookAnchor } from '../analiz/trial-balances.ts';
import { inList, onlyActive } from '../conditions.ts';

/** Which kinds of records any of the companies has. */
export function firstRecordsOf(db: Db, companyIds: readonly string[]) {
  // One row is enough, so the probe selects a constant and stops at the first match; get() gives
  // undefined when there is none.
  const exists = (table: SQLiteTable & { companyId: SQLiteColumn }, condition?: SQL) =>
    db
      .select({ one: sql`1` })
      .from(table)
      .where(and(inList(table.companyId, companyIds), condition))
      .limit(1)
      .get() !== undefined;
  // || and some() stop at the first hit, so the tables after it aren't queried.
  return {
    period: exists(fiscalPeriods, ne(fiscalPeriods.status, 'arsiv')),
    trialBalance: exists(
      trialBalances,
      and(inArray(trialBalances.status, ['taslak', 'analiz_edildi']), isNoBookAnchor),
    ),
    bookEntry: exists(bookEntries, onlyActive(bookEntries.status)) || exists(bookSummaries),
    bookRun: exists(
      analysisRuns,
      and(isNull(analysisRuns.archivedAt), like(analysisRuns.templateVersion, 'defter/%')),
    ),
    bankOrCash: [bankAccounts, accountBalances, products, payments].some((table) => exists(table)),
  };
}
