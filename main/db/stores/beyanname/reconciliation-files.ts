import {
  and,
  asc,
  between,
  eq,
  exists,
  getTableColumns,
  gt,
  gte,
  isNotNull,
  isNull,
  lte,
  notExists,
  or,
  type SQL,
} from 'drizzle-orm';
import type { FaturaSatiri } from '#shared/beyanname/mutabakat/invoice-list.ts';
import type { Db } from '../../connection.ts';
import { recordTable } from '../../record-table.ts';
import { reconciliationEinvoices, reconciliationFileRows, reconciliationFiles } from '../../schema/index.ts';
import { inList, newestFirst, ofKinds } from '../conditions.ts';

export type ReconciliationFileRow = typeof reconciliationFiles.$inferSelect;

/** Without the text in which an earlier build kept the list's rows. */
export type ReconciliationFileHead = Omit<ReconciliationFileRow, 'rowsJson'>;

const { rowsJson: _invoices, ...head } = getTableColumns(reconciliationFiles);

export const getReconciliationFile = (db: Db, id: string): ReconciliationFileHead | undefined =>
  db.select(head).from(reconciliationFiles).where(eq(reconciliationFiles.id, id)).get();

/** Whether a list or an e-invoice of these days was loaded, archived or brought back since. */
export function invoicesTouchedSince(
  db: Db,
  companyId: string,
  { baslangic, bitis }: { baslangic: string; bitis: string },
  since: string,
): boolean {
  const [files, invoices] = [reconciliationFiles, reconciliationEinvoices];
  const list = db
    .select({ id: files.id })
    .from(files)
    .where(
      and(
        eq(files.companyId, companyId),
        gt(files.updatedAt, since),
        lte(files.periodStart, bitis),
        gte(files.periodEnd, baslangic),
      ),
    );
  const single = db
    .select({ id: invoices.id })
    .from(invoices)
    .where(
      and(
        eq(invoices.companyId, companyId),
        inList(invoices.status, ['aktif', 'arsiv']),
        between(invoices.issueDate, baslangic, bitis),
        gt(invoices.updatedAt, since),
      ),
    );
  return [list, single].some((query) => query.limit(1).get() !== undefined);
}

const { id: _id, fileId, iptal, ...invoice } = getTableColumns(reconciliationFileRows);

/** Takes the rows of a list one by one. There may be hundreds of thousands. */
export function listRowWriter(db: Db, listId: string): (row: FaturaSatiri & { iptal?: true }) => void {
  const rows = recordTable(db, reconciliationFileRows);
  return (row) => void rows.insert({ ...row, fileId: listId });
}

/** What a list names as cancelled. */
export const cancelledRows = (db: Db, listId: string): FaturaSatiri[] =>
  db
    .select(invoice)
    .from(reconciliationFileRows)
    .where(and(eq(fileId, listId), isNotNull(iptal)))
    .all();

/** A list that was built from the stored e-invoices leaves out those that were archived since. */
function inUse(db: Db, listId: string): SQL | undefined {
  const list = getReconciliationFile(db, listId);
  if (list?.format !== 'xml') return undefined;
  const { companyId, ettn, direction, status } = reconciliationEinvoices;
  const stored = (condition?: SQL) =>
    db
      .select({ ettn })
      .from(reconciliationEinvoices)
      .where(and(eq(companyId, list.companyId), eq(ettn, reconciliationFileRows.ettn), condition));
  const side = list.kind === 'efatura_alis' ? 'alis' : 'satis';
  return or(exists(stored(and(eq(status, 'aktif'), eq(direction, side)))), notExists(stored()));
}

/** About as many as are read within a frame. */
const PAGE_ROWS = 2000;

/** A list's invoices in the order of their rows. */
export function* listRowPages(db: Db, listId: string): Generator<FaturaSatiri[]> {
  const { rowNo } = reconciliationFileRows;
  const counted = inUse(db, listId);
  const pageAfter = (last = 0): FaturaSatiri[] =>
    db
      .select(invoice)
      .from(reconciliationFileRows)
      .where(and(eq(fileId, listId), gt(rowNo, last), isNull(iptal), counted))
      .orderBy(asc(rowNo))
      .limit(PAGE_ROWS)
      .all();
  for (let page = pageAfter(); page.length; page = pageAfter(page.at(-1)?.rowNo)) yield page;
}

/** A list's invoices that bear one of the numbers, as they are written. */
export const listRowsNumbered = (db: Db, listId: string, numbers: readonly string[]): FaturaSatiri[] =>
  db
    .select(invoice)
    .from(reconciliationFileRows)
    .where(
      and(
        eq(fileId, listId),
        inList(reconciliationFileRows.belgeNo, numbers),
        isNull(iptal),
        inUse(db, listId),
      ),
    )
    .orderBy(asc(reconciliationFileRows.rowNo))
    .all();

export const hasListRows = (db: Db, listId: string): boolean =>
  db
    .select({ rowNo: reconciliationFileRows.rowNo })
    .from(reconciliationFileRows)
    .where(eq(fileId, listId))
    .limit(1)
    .get() !== undefined;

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
