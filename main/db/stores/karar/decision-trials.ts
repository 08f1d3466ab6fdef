/*
 * Reads decision trials, narrowed by company, tool, product and status. The conditions are joined
 * with AND, so a trial has to meet each one that applies, and the shared newestFirst helper
 * decides the order.
 */
import { and } from 'drizzle-orm';
import type { DecisionTool } from '#shared/contracts/karar/trials.ts';
import type { Db } from '../../connection.ts';
import { decisionTrials } from '../../schema/index.ts';
import { newestFirst, ofCompanies, ofKinds, same } from '../conditions.ts';

export type DecisionTrialRow = typeof decisionTrials.$inferSelect;

interface TrialFilter {
  companyIds?: readonly string[] | null;
  tool?: DecisionTool;
  productId?: string;
  statuses?: readonly DecisionTrialRow['status'][];
}

/**
 * Called without a filter, the empty default passes undefined to the condition helpers. The query
 * has no limit, so the whole match is loaded at once.
 */
export const listDecisionTrials = (
  db: Db,
  { companyIds, tool, productId, statuses }: TrialFilter = {},
): DecisionTrialRow[] =>
  db
    .select()
    .from(decisionTrials)
    .where(
      and(
        ofCompanies(decisionTrials.companyId, companyIds),
        same(decisionTrials.tool, tool),
        same(decisionTrials.productId, productId),
        ofKinds(decisionTrials.status, statuses),
      ),
    )
    .orderBy(...newestFirst(decisionTrials))
    .all();
