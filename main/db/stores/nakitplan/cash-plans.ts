/*
 * Lists the newest cash plans, narrowed by company and status.
 */
import { and } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { cashPlans } from '../../schema/index.ts';
import { newestFirst, ofCompanies, ofKinds } from '../conditions.ts';

export type CashPlanRow = typeof cashPlans.$inferSelect;

interface CashPlanFilter {
  companyIds?: readonly string[] | null;
  statuses?: readonly CashPlanRow['status'][];
  /**
   * Required, so each caller has to say how many plans it wants; it cuts after sorting, which
   * leaves out the oldest ones.
   */
  limit: number;
}

export const listCashPlans = (db: Db, { companyIds, statuses, limit }: CashPlanFilter): CashPlanRow[] =>
  db
    .select()
    .from(cashPlans)
    .where(and(ofCompanies(cashPlans.companyId, companyIds), ofKinds(cashPlans.status, statuses)))
    .orderBy(...newestFirst(cashPlans))
    .limit(limit)
    .all();
