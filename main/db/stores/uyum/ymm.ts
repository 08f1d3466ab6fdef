/*
 * Reads files by company and status, and the items of many files in one query, so that the ids of
 * listed files can be passed on at once. Items come in the order of their own ids, not file by
 * file; whoever needs them per file groups them by `fileId`.
 */
import { and, asc, desc } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { ymmFiles, ymmItems } from '../../schema/index.ts';
import { inList, ofCompanies, ofKinds } from '../conditions.ts';

export type YmmFileRow = typeof ymmFiles.$inferSelect;
export type YmmItemRow = typeof ymmItems.$inferSelect;

interface FileFilter {
  companyIds?: readonly string[] | undefined;
  statuses?: readonly YmmFileRow['status'][] | undefined;
}

export const listYmmFiles = (db: Db, { companyIds, statuses }: FileFilter): YmmFileRow[] =>
  db
    .select()
    .from(ymmFiles)
    .where(and(ofCompanies(ymmFiles.companyId, companyIds), ofKinds(ymmFiles.status, statuses)))
    .orderBy(desc(ymmFiles.year), desc(ymmFiles.createdAt), asc(ymmFiles.id))
    .all();

export const listYmmItems = (db: Db, fileIds: readonly string[]): YmmItemRow[] =>
  db.select().from(ymmItems).where(inList(ymmItems.fileId, fileIds)).orderBy(asc(ymmItems.id)).all();
