import { and, asc } from 'drizzle-orm';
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
