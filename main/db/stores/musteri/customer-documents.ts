/*
 * Reads customer documents together with their file and customer. One shared select holds the
 * joins, and the three readers add only conditions and order, so their rows have the same shape.
 * Both joins are inner ones: a document without its file or customer row doesn't appear. The
 * company comes from the customer.
 */
import { and, eq } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { customerDocuments, customers, uploadedFiles } from '../../schema/index.ts';
import { inList, newestFirst, ofCompanies, same, unlessArchived } from '../conditions.ts';

/** Documents with their file and customer; the caller adds conditions and order. */
export const documentSelect = (db: Db) =>
  db
    .select({
      document: customerDocuments,
      file: uploadedFiles,
      customerTitle: customers.title,
      companyId: customers.companyId,
    })
    .from(customerDocuments)
    .innerJoin(uploadedFiles, eq(uploadedFiles.id, customerDocuments.fileId))
    .innerJoin(customers, eq(customers.id, customerDocuments.customerId));

/**
 * Taken from the query itself, so a column added to the select shows up here too.
 */
export type CustomerDocumentDetail = ReturnType<ReturnType<typeof documentSelect>['all']>[number];

interface DocumentFilter {
  customerId?: string;
  companyIds?: readonly string[];
  includeArchived?: boolean;
}

export const listCustomerDocuments = (
  db: Db,
  { customerId, companyIds, includeArchived }: DocumentFilter,
): CustomerDocumentDetail[] =>
  documentSelect(db)
    .where(
      and(
        same(customerDocuments.customerId, customerId),
        ofCompanies(customers.companyId, companyIds),
        unlessArchived(customerDocuments.status, includeArchived),
      ),
    )
    .orderBy(...newestFirst(customerDocuments))
    .all();

/**
 * Finds an archived document as well, as the state isn't checked.
 */
export const getCustomerDocument = (db: Db, id: string): CustomerDocumentDetail | undefined =>
  documentSelect(db).where(eq(customerDocuments.id, id)).get();

/**
 * Archived documents are included here too.
 */
export const listDocumentsOfFiles = (db: Db, fileIds: readonly string[]): CustomerDocumentDetail[] =>
  documentSelect(db).where(inList(customerDocuments.fileId, fileIds)).orderBy(customerDocuments.id).all();
