import { index, text } from 'drizzle-orm/sqlite-core';
import type { PayrollKind } from '#shared/bordro/kinds.ts';
import { basisColumn, flagColumn, idColumn, minorColumn, recordColumns } from '../../columns.ts';
import { table } from '../../table.ts';
import { companies } from '../sirket/companies.ts';

/** Saved payroll calculations. Only their status ever changes. */
export const payrollCalculations = table(
  'payroll_calculations',
  {
    id: idColumn(),
    companyId: text().references(() => companies.id),
    kind: text().$type<PayrollKind>().notNull(),
    title: text().notNull(),
    /** A month, a year or a day, as the kind has it. */
    period: text().notNull(),
    inputJson: text().notNull(),
    resultJson: text().notNull(),
    basisJson: basisColumn(),
    parametersJson: text().notNull(),
    unverified: flagColumn().notNull().default(false),
    headlineMinor: minorColumn(),
    ...recordColumns(),
  },
  (t) => [index('payroll_calculations_company_idx').on(t.companyId, t.kind, t.status)],
);
