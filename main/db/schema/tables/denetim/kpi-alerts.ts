import { index, text } from 'drizzle-orm/sqlite-core';
import { flagColumn, idColumn, recordColumns } from '../../columns.ts';
import { table } from '../../table.ts';
import { companyColumn } from '../sirket/companies.ts';

/** Limits of ratios that raise an alarm when an analysis crosses them. */
export const kpiAlerts = table(
  'kpi_alerts',
  {
    id: idColumn(),
    companyId: companyColumn(),
    ratioCode: text().notNull(),
    /** Above ("gt") or below ("lt") the threshold. */
    operator: text().$type<'gt' | 'lt'>().notNull(),
    /** Decimal text in the ratio's own scale. */
    threshold: text().notNull(),
    active: flagColumn().notNull().default(true),
    // The last evaluation.
    lastRunId: text(),
    lastValue: text(),
    lastTriggeredAt: text(),
    ...recordColumns<'aktif' | 'pasif' | 'arsiv'>(),
  },
  (t) => [index('kpi_alerts_company_idx').on(t.companyId, t.status)],
);
