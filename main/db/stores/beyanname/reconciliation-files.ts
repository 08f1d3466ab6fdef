import { and, eq, getTableColumns } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { reconciliationFiles } from '../../schema/index.ts';
import { newestFirst, ofKinds } from '../conditions.ts';

export type ReconciliationFileRow = typeof reconciliationFiles.$inferSelect;

/** A list without its invoices, which may take megabytes. */
export type ReconciliationFileHead = Omit<ReconciliationFileRow, 'rowsJson'>;

const { rowsJson: _invoices, ...head } = getTableColumns(reconciliationFiles);

interface FileFilter {
  companyId: string;
  statuses?: readonly ReconciliationFileRow['status'][] | undefined;
}

export const listReconciliationFiles = (
  db: Db,
  { companyId, statuses }: FileFilter,
): ReconciliationFileHead[] =>
  db
    .select(head)
    .from(reconciliationFiles)
    .where(and(eq(reconciliationFiles.companyId, companyId), ofKinds(reconciliationFiles.status, statuses)))
    .orderBy(...newestFirst(reconciliationFiles))
    .all();

/** The list in use with these contents; an archived one may be saved again. */
export const findReconciliationFileBySha = (
  db: Db,
  companyId: string,
  sha256: string,
): ReconciliationFileHead | undefined =>
  db
    .select(head)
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
