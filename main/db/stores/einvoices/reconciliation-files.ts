/*
 * Finds a company's reconciliation files, either as a list by status or as the one with a given
 * SHA-256. Both queries stay within one company, so the same contents saved for another are no
 * match. Both put the newest first, which means that the lookup by hash gives the newest of
 * several active matches, and undefined when there is none.
 */
import { and, eq } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { reconciliationFiles } from '../../schema/index.ts';
import { newestFirst, ofKinds } from '../conditions.ts';

export type ReconciliationFileRow = typeof reconciliationFiles.$inferSelect;

interface FileFilter {
  companyId: string;
  statuses?: readonly ReconciliationFileRow['status'][];
}

export const listReconciliationFiles = (
  db: Db,
  { companyId, statuses }: FileFilter,
): ReconciliationFileRow[] =>
  db
    .select()
    .from(reconciliationFiles)
    .where(and(eq(reconciliationFiles.companyId, companyId), ofKinds(reconciliationFiles.status, statuses)))
    .orderBy(...newestFirst(reconciliationFiles))
    .all();

/** The list in use with these contents; an archived one may be saved again. */
export const findReconciliationFileBySha = (
  db: Db,
  companyId: string,
  sha256: string,
): ReconciliationFileRow | undefined =>
  db
    .select()
    .from(reconciliationFiles)
    .where(
      and(
        eq(reconciliationFiles.companyId, companyId),
        eq(reconciliationFiles.status, 'aktif'),
        eq(reconciliationFiles.sha256, sha256),
      ),
    )
    .orderBy(...newestFirst(reconciliationFiles))
    .get();
