import { eq } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { customerDocuments, customers, uploadedFiles } from '../../schema/index.ts';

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
