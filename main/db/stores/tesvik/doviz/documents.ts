/*
 * Reads the documents of sales, either one by its code or those of many sales with their file
 * names; a left join keeps documents without an upload, whose fileName is then null.
 */
import { and, eq } from 'drizzle-orm';
import type { Db } from '../../../connection.ts';
import { ddDocuments, uploadedFiles } from '../../../schema/index.ts';
import { inList } from '../../conditions.ts';

export type DdDocumentRow = typeof ddDocuments.$inferSelect;

/**
 * Archived or not, the first match is returned, so a code should occur once per sale.
 */
export const findDdDocument = (db: Db, transactionId: string, code: string): DdDocumentRow | undefined =>
  db
    .select()
    .from(ddDocuments)
    .where(and(eq(ddDocuments.transactionId, transactionId), eq(ddDocuments.code, code)))
    .get();

/** The documents of these sales, each with the name of its uploaded file. */
export const listDdDocuments = (db: Db, transactionIds: readonly string[]) =>
  db
    .select({ document: ddDocuments, fileName: uploadedFiles.originalName })
    .from(ddDocuments)
    .leftJoin(uploadedFiles, eq(uploadedFiles.id, ddDocuments.uploadedFileId))
    .where(inList(ddDocuments.transactionId, transactionIds))
    .all();
export type ListedDdDocument = ReturnType<typeof listDdDocuments>[number];
