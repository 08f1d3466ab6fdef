/*
 * Lists a company's stored reconciliation matches, newest first and optionally narrowed by status,
 * reading each row without its result column.
 */
import { and, eq, getTableColumns } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { reconciliationMatches } from '../../schema/index.ts';
import { newestFirst, ofKinds } from '../conditions.ts';

export type ReconciliationMatchRow = typeof reconciliationMatches.$inferSelect;

interface MatchFilter {
  companyId: string;
  statuses?: readonly ReconciliationMatchRow['status'][];
}

/**
 * Derived from the table, so a column added to the schema is read here too; another large one must
 * be left out beside `resultJson`.
 */
const { resultJson: _result, ...head } = getTableColumns(reconciliationMatches);

/** Without their results, which may take megabytes. */
export const listReconciliationMatches = (
  db: Db,
  { companyId, statuses }: MatchFilter,
): Omit<ReconciliationMatchRow, 'resultJson'>[] =>
  db
    .select(head)
    .from(reconciliationMatches)
    .where(
      and(eq(reconciliationMatches.companyId, companyId), ofKinds(reconciliationMatches.status, statuses)),
    )
    .orderBy(...newestFirst(reconciliationMatches))
    .all();
