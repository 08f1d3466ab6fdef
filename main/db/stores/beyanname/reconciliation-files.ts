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

const BYTES_AT_ONCE = 4_000_000;

/** A list's rows as the bytes of their JSON, piece by piece: all at once would hold the thread. */
export function* reconciliationRowsBytes(db: Db, id: string): Generator<Uint8Array> {
  const { rowsJson } = reconciliationFiles;
  const pieceAt = (start: number) =>
    db
      .select({ bytes: sql<Uint8Array>`substr(CAST(${rowsJson} AS BLOB), ${start + 1}, ${BYTES_AT_ONCE})` })
      .from(reconciliationFiles)
      .where(eq(reconciliationFiles.id, id))
      .get()?.bytes;
  let read = 0;
  for (let bytes = pieceAt(read); bytes?.length; bytes = pieceAt(read)) {
    yield bytes;
    read += bytes.length;
  }
}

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
