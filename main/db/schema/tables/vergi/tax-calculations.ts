import { index, text } from 'drizzle-orm/sqlite-core';
import { basisColumn, flagColumn, idColumn, recordColumns } from '../../columns.ts';
import { table } from '../../table.ts';
import { companies } from '../sirket/companies.ts';

/** Saved results of the tax calculators. */
export const taxCalculations = table(
  'tax_calculations',
  {
    id: idColumn(),
    /** Empty when it was calculated for no company. */
    companyId: text().references(() => companies.id),
    /** The calculator. */
    kind: text().notNull(),
    title: text().notNull(),
    periodLabel: text().notNull(),
    asOf: text().notNull(),
    inputJson: text().notNull(),
    resultJson: text().notNull(),
    basisJson: basisColumn(),
    /** The legal parameters that it read or missed, and the amounts that were taken over from other records. */
    sourcesJson: text().notNull(),
    summary: text().notNull(),
    /** It used a parameter that nobody has approved yet. */
    unverified: flagColumn().notNull().default(false),
    ...recordColumns(),
  },
  (t) => [
    index('tax_calculations_company_idx').on(t.companyId, t.kind, t.periodLabel, t.status),
    // Holds all that a page is chosen by: the rows themselves carry long results.
    index('tax_calculations_list_idx').on(t.companyId, t.createdAt, t.id, t.kind, t.status),
  ],
);
