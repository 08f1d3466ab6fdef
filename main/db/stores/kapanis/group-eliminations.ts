/*
 * Lists group eliminations in a single query that can be narrowed by period label and status. Rows
 * are ordered by account code, and those of one account by when they were created, the oldest
 * first.
 */
import { and, asc } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { groupEliminations } from '../../schema/index.ts';
import { ofKinds, same } from '../conditions.ts';

export type GroupEliminationRow = typeof groupEliminations.$inferSelect;

interface EliminationFilter {
  periodLabel?: string;
  statuses?: readonly GroupEliminationRow['status'][];
}

export const listGroupEliminations = (
  db: Db,
  { periodLabel, statuses }: EliminationFilter = {},
): GroupEliminationRow[] =>
  db
    .select()
    .from(groupEliminations)
    .where(and(same(groupEliminations.periodLabel, periodLabel), ofKinds(groupEliminations.status, statuses)))
    .orderBy(asc(groupEliminations.accountCode), asc(groupEliminations.createdAt))
    .all();
