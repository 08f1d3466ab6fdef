import { index, text } from 'drizzle-orm/sqlite-core';
import { basisColumn, idColumn, recordColumns } from '../../columns.ts';
import { table } from '../../table.ts';
import { companyColumn } from '../sirket/companies.ts';

/** Cash plans as they were computed on one day; only their status ever changes. */
export const cashPlans = table(
  'cash_plans',
  {
    id: idColumn(),
    companyId: companyColumn(),
    title: text().notNull(),
    /** The plan's first day. */
    startWeek: text().notNull(),
    assumptionsJson: text().notNull(),
    resultJson: text().notNull(),
    basisJson: basisColumn(),
    ...recordColumns(),
  },
  (t) => [index('cash_plans_company_idx').on(t.companyId, t.status, t.createdAt)],
);
