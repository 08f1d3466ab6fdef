/*
 * Reads audit risk actions from their table in a single query. It narrows them to the given
 * companies and, if asked, to some statuses. The due date decides the order, and among equal dates
 * the newest action comes first.
 */
import { and } from 'drizzle-orm';
import type { AuditActionStatus } from '#shared/takvim/gorev/audit-actions.ts';
import type { Db } from '../../connection.ts';
import { auditRiskActions } from '../../schema/index.ts';
import { emptyLast, inList, newestFirst, ofKinds } from '../conditions.ts';

export type AuditRiskActionRow = typeof auditRiskActions.$inferSelect;

interface ActionFilter {
  /**
   * Required, unlike the statuses, so a caller has to say whose actions it wants.
   */
  companyIds: readonly string[];
  statuses?: readonly AuditActionStatus[];
}

/** What is due first, then what has no date. */
export const listAuditRiskActions = (db: Db, { companyIds, statuses }: ActionFilter): AuditRiskActionRow[] =>
  db
    .select()
    .from(auditRiskActions)
    .where(and(inList(auditRiskActions.companyId, companyIds), ofKinds(auditRiskActions.status, statuses)))
    .orderBy(emptyLast(auditRiskActions.dueDate), ...newestFirst(auditRiskActions))
    .all();
