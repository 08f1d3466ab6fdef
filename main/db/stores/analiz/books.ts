// Single-entry books.
import { and, asc, eq, max, ne } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { analysisRuns, bookEntries, bookSummaries, trialBalances } from '../../schema/index.ts';
import { inList, ofPeriod, onlyActive } from '../conditions.ts';
import { countRows } from '../totals.ts';

export type BookEntryRow = typeof bookEntries.$inferSelect;
export type BookSummaryRow = typeof bookSummaries.$inferSelect;

interface OfPeriod {
  companyId: string;
  periodId?: string;
}

export const listBookEntries = (
  db: Db,
  { companyId, periodId, includeCancelled }: OfPeriod & { includeCancelled?: boolean },
): BookEntryRow[] =>
  db
    .select()
    .from(bookEntries)
    .where(and(ofPeriod(bookEntries, companyId, periodId), onlyActive(bookEntries.status, includeCancelled)))
    .orderBy(asc(bookEntries.entryDate), asc(bookEntries.createdAt), asc(bookEntries.id))
    .all();

export const findBookEntriesByDocument = (
  db: Db,
  companyId: string,
  periodId: string,
  documentNos: readonly string[],
): BookEntryRow[] =>
  db
    .select()
    .from(bookEntries)
    .where(
      and(
        ofPeriod(bookEntries, companyId, periodId),
        onlyActive(bookEntries.status),
        inList(bookEntries.documentNo, documentNos),
      ),
    )
    .all();

export const countBookEntries = (db: Db, companyId: string, periodId?: string): number =>
  countRows(db, bookEntries, and(ofPeriod(bookEntries, companyId, periodId), onlyActive(bookEntries.status)));

export const listBookSummaries = (
  db: Db,
  { companyId, periodId, includeArchived }: OfPeriod & { includeArchived?: boolean },
): BookSummaryRow[] =>
  db
    .select()
    .from(bookSummaries)
    .where(
      and(ofPeriod(bookSummaries, companyId, periodId), onlyActive(bookSummaries.status, includeArchived)),
    )
    .orderBy(asc(bookSummaries.periodId), asc(bookSummaries.span))
    .all();

/** When an entry or summary of the period last changed, also by being cancelled. */
export const lastBookChange = (db: Db, { companyId, periodId }: OfPeriod): string | undefined =>
  [bookEntries, bookSummaries]
    .flatMap(
      (table) =>
        db
          .select({ at: max(table.updatedAt) })
          .from(table)
          .where(ofPeriod(table, companyId, periodId))
          .get()?.at ?? [],
    )
    .sort()
    .at(-1);

export const findActiveBookSummary = (
  db: Db,
  companyId: string,
  periodId: string,
  span: string,
): BookSummaryRow | undefined =>
  listBookSummaries(db, { companyId, periodId }).find((summary) => summary.span === span);

/** What a company recorded in all its periods; with any record its book type changes only for a reason. */
export const countPeriodRecords = (db: Db, companyId: string): number =>
  countRows(
    db,
    trialBalances,
    and(eq(trialBalances.companyId, companyId), ne(trialBalances.status, 'reddedildi')),
  ) +
  countRows(db, analysisRuns, eq(analysisRuns.companyId, companyId)) +
  countBookEntries(db, companyId) +
  listBookSummaries(db, { companyId }).length;
