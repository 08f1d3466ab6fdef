/*
 * Finds the recorded copies of source backups. Two lookups share one condition and see only copies
 * with the status 'geri_yuklendi': one searches by the file's hash within a company, the other
 * gives a source's remaining copies. The general list isn't tied to that condition and takes its
 * statuses from the caller.
 */
import { and, desc, eq, ne } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { sourceBackups } from '../../schema/index.ts';
import { ofCompanies, ofKinds, same } from '../conditions.ts';

export type SourceBackupRow = typeof sourceBackups.$inferSelect;

/** Its copy still exists. */
const isActive = eq(sourceBackups.status, 'geri_yuklendi');

/** The company's copy of a backup file that is restored already. */
export const findActiveBackupBySha = (
  db: Db,
  companyId: string,
  sha256: string,
): SourceBackupRow | undefined =>
  db
    .select()
    .from(sourceBackups)
    .where(and(eq(sourceBackups.companyId, companyId), eq(sourceBackups.sha256, sha256), isActive))
    .get();

/** The source's copies beside the given one. */
export const listOtherActiveBackups = (db: Db, dataSourceId: string, id: string): SourceBackupRow[] =>
  db
    .select()
    .from(sourceBackups)
    .where(and(eq(sourceBackups.dataSourceId, dataSourceId), ne(sourceBackups.id, id), isActive))
    .all();

/**
 * The fields narrow the list together; companyId doesn't replace companyIds.
 */
export interface SourceBackupFilter {
  companyIds?: readonly string[];
  companyId?: string;
  dataSourceId?: string;
  statuses?: readonly SourceBackupRow['status'][];
}

/**
 * The copy recorded last comes first, and the id orders those with the same creation time.
 */
export const listSourceBackups = (
  db: Db,
  { companyIds, companyId, dataSourceId, statuses }: SourceBackupFilter = {},
): SourceBackupRow[] =>
  db
    .select()
    .from(sourceBackups)
    .where(
      and(
        ofCompanies(sourceBackups.companyId, companyIds),
        same(sourceBackups.companyId, companyId),
        same(sourceBackups.dataSourceId, dataSourceId),
        ofKinds(sourceBackups.status, statuses),
      ),
    )
    .orderBy(desc(sourceBackups.createdAt), desc(sourceBackups.id))
    .all();
