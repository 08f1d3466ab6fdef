import { and, eq } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { reconciliationMatches } from '../../schema/index.ts';
import { newestFirst, ofKinds } from '../conditions.ts';

export type ReconciliationMatchRow = typeof reconciliationMatches.$inferSelect;

interface MatchFilter {
  companyId: string;
  statuses?: readonly ReconciliationMatchRow['status'][];
}

export const listReconciliationMatches = (
  db: Db,
  { companyId, statuses }: MatchFilter,
): ReconciliationMatchRow[] =>
  db
    .select()
    .from(reconciliationMatches)
    .where(
      and(eq(reconciliationMatches.companyId, companyId), ofKinds(reconciliationMatches.status, statuses)),
    )
    .orderBy(...newestFirst(reconciliationMatches))
    .all();
