/*
 * Reads limit entries, newest first, either of one file or across a company's files, where
 * archived entries are left out.
 */
import { and, desc, eq } from 'drizzle-orm';
import type { Db } from '../../../connection.ts';
import { ddLimitEntries } from '../../../schema/index.ts';
import { unlessArchived } from '../../conditions.ts';

export type DdLimitEntryRow = typeof ddLimitEntries.$inferSelect;

/**
 * Shared by both lists. Entries of the same date fall back on createdAt and then on the id, so
 * that their order doesn't change between reads.
 */
const newestFirst = [desc(ddLimitEntries.entryDate), desc(ddLimitEntries.createdAt), desc(ddLimitEntries.id)];

export const listDdLimitEntries = (db: Db, fileId: string, includeArchived = false): DdLimitEntryRow[] =>
  db
    .select()
    .from(ddLimitEntries)
    .where(and(eq(ddLimitEntries.fileId, fileId), unlessArchived(ddLimitEntries.status, includeArchived)))
    .orderBy(...newestFirst)
    .all();

/** The active entries of all the company's files: limits hold for the company. */
export const listDdLimitEntriesOfCompany = (db: Db, companyId: string): DdLimitEntryRow[] =>
  db
    .select()
    .from(ddLimitEntries)
    .where(and(eq(ddLimitEntries.companyId, companyId), unlessArchived(ddLimitEntries.status)))
    .orderBy(...newestFirst)
    .all();
