/*
 * Keeps the latest comparison result of a company, period and tur, and tells the caller whether a
 * calculation brought something new. A save first looks for the stored row, then lets the input
 * hash decide between a write with history and a mere note that the result was calculated again.
 */
import { and, eq } from 'drizzle-orm';
import type { KarsilastirmaTuru } from '#shared/karsilastirma/kinds.ts';
import type { Db } from '../../connection.ts';
import { type RepoContext, saveWithHistory } from '../../history/save.ts';
import { comparisonResults } from '../../schema/index.ts';
import { ofPeriod } from '../conditions.ts';

export type ComparisonResultRow = typeof comparisonResults.$inferSelect;

export const listComparisonResults = (db: Db, companyId: string, periodId: string): ComparisonResultRow[] =>
  db
    .select()
    .from(comparisonResults)
    .where(ofPeriod(comparisonResults, companyId, periodId))
    .all();

export const getComparisonResult = (
  db: Db,
  companyId: string,
  periodId: string,
  tur: KarsilastirmaTuru,
): ComparisonResultRow | undefined =>
  db
    .select()
    .from(comparisonResults)
    .where(and(ofPeriod(comparisonResults, companyId, periodId), eq(comparisonResults.tur, tur)))
    .get();

/** Every value, so that a result without a reason or amounts clears those of the one before. */
export type NewComparison = Omit<
  ComparisonResultRow,
  | 'id'
  | 'calculatedAt'
  | 'version'
  | 'status'
  | 'createdAt'
  | 'createdBy'
  | 'updatedAt'
  | 'updatedBy'
  | 'note'
>;

export interface SavedComparison {
  row: ComparisonResultRow;
  outcome: 'created' | 'unchanged' | 'changed';
}

/** Keeps the latest result. One that says nothing new leaves the version and the history as they are. */
export function saveComparisonResult(repo: RepoContext, result: NewComparison): SavedComparison {
  const stored = getComparisonResult(repo.db, result.companyId, result.periodId, result.tur);
  // Used by the first save and by a changed result. A stored row of another status therefore
  // becomes 'aktif' again once its result changes.
  const values = { ...result, calculatedAt: repo.now, status: 'aktif' } as const;
  if (!stored) {
    const row = saveWithHistory(comparisonResults, values, repo, 'Karşılaştırma ilk kez hesaplandı');
    return { row, outcome: 'created' };
  }
  // Equal hashes are the whole test: the other values aren't compared and, apart from runId,
  // aren't written.
  if (stored.inputHash === result.inputHash)
    return { row: touch(repo, stored, result.runId), outcome: 'unchanged' };
  const { id, version } = stored;
  const reason = 'Karşılaştırma yeniden hesaplandı; sonuç değişti';
  // The stored id and version go along so that the save lands on the existing row instead of
  // adding a second one for the same comparison.
  return {
    row: saveWithHistory(comparisonResults, { ...values, id, version }, repo, reason),
    outcome: 'changed',
  };
}

/**
 * Updates the table directly, because saveWithHistory would record a change. The returned row is
 * put together from the stored one and the two new values, without another read.
 */
function touch({ db, now }: RepoContext, stored: ComparisonResultRow, runId: string | null) {
  const seen = { calculatedAt: now, runId };
  db.update(comparisonResults).set(seen).where(eq(comparisonResults.id, stored.id)).run();
  return { ...stored, ...seen };
}
