import { and, eq, getTableColumns, sql } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { reconciliationFiles } from '../../schema/index.ts';
import { newestFirst, ofKinds } from '../conditions.ts';

export type ReconciliationFileRow = typeof reconciliationFiles.$inferSelect;

/** A list without its invoices, which may take megabytes. */
export type ReconciliationFileHead = Omit<ReconciliationFileRow, 'rowsJson'>;

const { rowsJson: _invoices, ...head } = getTableColumns(reconciliationFiles);

export const getReconciliationFile = (db: Db, id: string): ReconciliationFileHead | undefined =>
  db.select(head).from(reconciliationFiles).where(eq(reconciliationFiles.id, id)).get();

/** A list's rows as the bytes of their JSON: making one text of them would hold the thread. */
export const reconciliationRowsBytes = (db: Db, id: string): Uint8Array | undefined =>
  db
    .select({ bytes: sql<Uint8Array>`CAST(${reconciliationFiles.rowsJson} AS BLOB)` })
    .from(reconciliationFiles)
    .where(eq(reconciliationFiles.id, id))
    .get()?.bytes;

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
