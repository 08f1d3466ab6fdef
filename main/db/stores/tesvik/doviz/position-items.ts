/*
 * Reads the position items of one file in the order they were entered, with the id settling equal
 * times; archived ones come only when asked for.
 */
import { and, asc, eq } from 'drizzle-orm';
import type { Db } from '../../../connection.ts';
import { ddPositionItems } from '../../../schema/index.ts';
import { unlessArchived } from '../../conditions.ts';

export type DdPositionItemRow = typeof ddPositionItems.$inferSelect;

export const listDdPositionItems = (db: Db, fileId: string, includeArchived = false): DdPositionItemRow[] =>
  db
    .select()
    .from(ddPositionItems)
    .where(and(eq(ddPositionItems.fileId, fileId), unlessArchived(ddPositionItems.status, includeArchived)))
    .orderBy(asc(ddPositionItems.createdAt), asc(ddPositionItems.id))
    .all();
