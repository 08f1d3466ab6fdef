// Single-entry books.
import { and, asc, eq, isNotNull, max, ne, sql } from 'drizzle-orm';
import { atOnce, type Steps } from '#shared/data/steps.ts';
import type { Db } from '../../connection.ts';
import { analysisRuns, bookEntries, bookSummaries, trialBalances } from '../../schema/index.ts';
import { ofPeriod, onlyActive } from '../conditions.ts';
import { countRows } from '../totals.ts';

export type BookEntryRow = typeof bookEntries.$inferSelect;
export type BookSummaryRow = typeof bookSummaries.$inferSelect;

interface OfPeriod {
  companyId: string;
  periodId?: string;
}

const READ_AT_ONCE = 2000;

/** In the order of the book. A busy shop's year at once would hold up the window. */
export function* bookEntriesInSteps(
  db: Db,
  { companyId, periodId, includeCancelled }: OfPeriod & { includeCancelled?: boolean },
): Steps<BookEntryRow[]> {
  const { entryDate, createdAt, id, status } = bookEntries;
  const entries: BookEntryRow[] = [];
  for (let last: BookEntryRow | undefined; ; last = entries.at(-1)) {
    const page = db
      .select()
      .from(bookEntries)
      .where(
        and(
          ofPeriod(bookEntries, companyId, periodId),
          onlyActive(status, includeCancelled),
          last &&
            sql`(${entryDate}, ${createdAt}, ${id}) > (${last.entryDate}, ${last.createdAt}, ${last.id})`,
        ),
      )
      .orderBy(asc(entryDate), asc(createdAt), asc(id))
      .limit(READ_AT_ONCE)
      .all();
    for (const entry of page) entries.push(entry);
    if (page.length < READ_AT_ONCE) return entries;
    yield;
  }
}

export const listBookEntries = (...of: Parameters<typeof bookEntriesInSteps>): BookEntryRow[] =>
  atOnce(bookEntriesInSteps(...of));

/** The numbers of a period's documents, as they were typed or imported; each form once. */
export const listBookDocuments = (db: Db, companyId: string, periodId: string) =>
  db
    .selectDistinct({ kind: bookEntries.kind, documentNo: bookEntries.documentNo })
    .from(bookEntries)
    .where(
      and(
        ofPeriod(bookEntries, companyId, periodId),
        onlyActive(bookEntries.status),
        isNotNull(bookEntries.documentNo),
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
