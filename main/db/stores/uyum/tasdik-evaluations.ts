/*
 * Lists the stored evaluations that meet the company, period and status conditions together,
 * newest first. The id breaks ties between rows created at the same moment, so that their order
 * stays the same from one call to the next.
 */
import { and, desc } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { tasdikEvaluations } from '../../schema/index.ts';
import { ofCompaniesOrNone, ofKinds, same } from '../conditions.ts';

export type TasdikEvaluationRow = typeof tasdikEvaluations.$inferSelect;

interface Filter {
  /** Checks of these companies and of none. */
  companyIds?: readonly string[] | null;
  periodId?: string | undefined;
  statuses?: readonly TasdikEvaluationRow['status'][];
}

export const listTasdikEvaluations = (
  db: Db,
  { companyIds, periodId, statuses }: Filter,
): TasdikEvaluationRow[] =>
  db
    .select()
    .from(tasdikEvaluations)
    .where(
      and(
        ofCompaniesOrNone(tasdikEvaluations.companyId, companyIds),
        same(tasdikEvaluations.periodId, periodId),
        ofKinds(tasdikEvaluations.status, statuses),
      ),
    )
    .orderBy(desc(tasdikEvaluations.createdAt), desc(tasdikEvaluations.id))
    .all();
