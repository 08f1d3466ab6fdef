/*
 * Stores which journal a period's books come from and replaces it when another arrives. A replaced
 * import isn't deleted but marked 'eski', and the lookups here pass over it. They count on one
 * active import per period, which createJournalImport keeps by retiring the former before it saves
 * the new one.
 */
import { and, asc, eq } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { type NewRecord, type RepoContext, saveWithHistory } from '../../history/save.ts';
import { journalImports } from '../../schema/index.ts';
import { ofPeriod } from '../conditions.ts';
import { arsivleYevmiyeMuavini } from './ledger-batches.ts';

export type JournalImportRow = typeof journalImports.$inferSelect;

const isActive = eq(journalImports.status, 'aktif');

/**
 * No order is given, since at most one row should match; undefined means that the period has no
 * active journal.
 */
export const getActiveJournalImport = (
  db: Db,
  companyId: string,
  periodId: string,
): JournalImportRow | undefined =>
  db
    .select()
    .from(journalImports)
    .where(and(ofPeriod(journalImports, companyId, periodId), isActive))
    .get();

/** At most one for each period. */
export const listActiveJournalImportsOfCompany = (db: Db, companyId: string): JournalImportRow[] =>
  db
    .select()
    .from(journalImports)
    .where(and(eq(journalImports.companyId, companyId), isActive))
    .orderBy(asc(journalImports.periodId))
    .all();

/** The active import whose lines are the same: they need not be written again. */
export const findActiveJournalImportBySha = (
  db: Db,
  dataSourceId: string,
  periodId: string,
  sha256: string,
): JournalImportRow | undefined =>
  db
    .select()
    .from(journalImports)
    .where(
      and(
        eq(journalImports.dataSourceId, dataSourceId),
        eq(journalImports.periodId, periodId),
        eq(journalImports.sourceSha256, sha256),
        isActive,
      ),
    )
    .get();

/** The journal takes the place of the period's former one, whose ledger goes to the archive. */
export function createJournalImport(
  repo: RepoContext,
  values: NewRecord<typeof journalImports>,
  reason: string,
  createId?: string,
): JournalImportRow {
  // Has to be read before the new import is saved, as the same query might then return the new
  // one.
  const former = getActiveJournalImport(repo.db, values.companyId, values.periodId);
  if (former) {
    const { id, version } = former;
    const superseded = 'Kaynak değişti: yevmiye içe aktarması eskiye alındı';
    saveWithHistory(journalImports, { id, version, status: 'eski' }, repo, superseded, { action: 'status' });
    // The ledger was derived from the former import and is found by that import's id. Left as it
    // was, it would stand beside the new journal with the old one's entries.
    arsivleYevmiyeMuavini(repo, id, 'Yevmiye kaynağı değişti: türetilmiş muavin arşive alındı');
  }
  return saveWithHistory(journalImports, values, repo, reason, { createId });
}
