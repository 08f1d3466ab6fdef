import { index, integer, text, uniqueIndex } from 'drizzle-orm/sqlite-core';
import type { FiscalPeriodStatus } from '#shared/sirket/periods/periods.ts';
import { flagColumn, idColumn, recordColumns } from '../../columns.ts';
import { removableTable, table } from '../../table.ts';
import { companyColumn } from './companies.ts';

export const fiscalPeriods = removableTable(
  'fiscal_periods',
  {
    id: idColumn(),
    companyId: companyColumn(),
    year: integer().notNull(),
    /** Length of the period in months. */
    interimMonths: integer().notNull(),
    label: text().notNull(),
    startDate: text().notNull(),
    endDate: text().notNull(),
    /** The last day of the fiscal year in which the period lies, where a user has said it: `companyYears` tells it otherwise. */
    fiscalYearEnd: text(),
    /** While archived: the status to which the period returns. A closed one keeps its months closed meanwhile. */
    archivedFrom: text().$type<Exclude<FiscalPeriodStatus, 'arsiv'>>(),
    ...recordColumns<FiscalPeriodStatus>('acik'),
  },
  (t) => [index('fiscal_periods_scope_ix').on(t.companyId, t.year, t.interimMonths)],
);

/** The company and fiscal period to which a record belongs. */
export const companyPeriodColumns = () => ({
  companyId: companyColumn(),
  periodId: text()
    .notNull()
    .references(() => fiscalPeriods.id),
});

/** One row for each month that was ever closed; it is kept when the month is reopened. */
export const periodLocks = table(
  'period_locks',
  {
    id: idColumn(),
    companyId: companyColumn(),
    month: text().notNull(),
    closed: flagColumn().notNull().default(false),
    reason: text(),
    closedBy: text(),
    closedAt: text(),
    reopenedBy: text(),
    reopenedAt: text(),
    reopenReason: text(),
    ...recordColumns(),
  },
  (t) => [uniqueIndex('period_locks_month_uq').on(t.companyId, t.month)],
);
