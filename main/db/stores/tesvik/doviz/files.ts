import { and, asc, desc, eq } from 'drizzle-orm';
import type { Db } from '../../../connection.ts';
import { ddFiles } from '../../../schema/index.ts';
import { ofCompanies, onlyActive } from '../../conditions.ts';

export type DdFileRow = typeof ddFiles.$inferSelect;

/** The company's files with the archived ones last; the first is shown when none is asked for. */
export const listDdFiles = (db: Db, companyId: string): DdFileRow[] =>
  db
    .select()
    .from(ddFiles)
    .where(eq(ddFiles.companyId, companyId))
    .orderBy(asc(ddFiles.status), desc(ddFiles.formDate), desc(ddFiles.createdAt), desc(ddFiles.id))
    .all();

/** The open files of several companies; without a list those of all. */
export const listOpenDdFiles = (db: Db, companyIds?: readonly string[]): DdFileRow[] =>
  db
    .select()
    .from(ddFiles)
    .where(and(ofCompanies(ddFiles.companyId, companyIds), onlyActive(ddFiles.status)))
    .orderBy(desc(ddFiles.formDate), desc(ddFiles.id))
    .all();
