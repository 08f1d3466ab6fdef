import { integer, text, uniqueIndex } from 'drizzle-orm/sqlite-core';
import { idColumn, minorColumn, recordColumns } from '../../columns.ts';
import { table } from '../../table.ts';
import { companyColumn } from '../sirket/companies.ts';

/** A share of the turnover, or an amount. */
export type PlannedCostMode = 'yuzde' | 'tutar';

/** What a company means to earn and spend in a month. */
export const incomePlans = table(
  'income_plans',
  {
    id: idColumn(),
    companyId: companyColumn(),
    year: integer().notNull(),
    month: integer().notNull(),
    revenueMinor: minorColumn(),
    costMode: text().$type<PlannedCostMode>(),
    /** Decimal text: 0.65 of the turnover. */
    costPct: text(),
    costMinor: minorColumn(),
    // The cost under an inward processing permit (DİB).
    dibCostMode: text().$type<PlannedCostMode>(),
    dibCostPct: text(),
    dibCostMinor: minorColumn(),
    ...recordColumns(),
  },
  (t) => [uniqueIndex('income_plans_month_uq').on(t.companyId, t.year, t.month)],
);
