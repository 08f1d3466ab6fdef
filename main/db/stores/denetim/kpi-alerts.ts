/*
 * Lists KPI alerts and writes back what their last evaluation found. The list groups alerts of one
 * ratio together, the oldest first.
 */
import { and, asc, eq } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { kpiAlerts } from '../../schema/index.ts';
import { ofCompanies, ofKinds } from '../conditions.ts';

export type KpiAlertRow = typeof kpiAlerts.$inferSelect;

interface KpiAlertFilter {
  companyIds?: readonly string[] | null;
  statuses?: readonly KpiAlertRow['status'][];
}

export const listKpiAlerts = (db: Db, { companyIds, statuses }: KpiAlertFilter = {}): KpiAlertRow[] =>
  db
    .select()
    .from(kpiAlerts)
    .where(and(ofCompanies(kpiAlerts.companyId, companyIds), ofKinds(kpiAlerts.status, statuses)))
    .orderBy(asc(kpiAlerts.ratioCode), asc(kpiAlerts.createdAt))
    .all();

/** Overwritten in place: it is no change by a user, so the version stays. */
export function recordKpiEvaluation(
  db: Db,
  id: string,
  last: Partial<Pick<KpiAlertRow, 'lastRunId' | 'lastValue' | 'lastTriggeredAt'>>,
): void {
  // Only the columns named in `last` are written, so a key that is left out keeps its old value.
  // An id without a row changes nothing.
  db.update(kpiAlerts).set(last).where(eq(kpiAlerts.id, id)).run();
}
