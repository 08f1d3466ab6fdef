/*
 * Defines the table of companies. The unique index on `code` has no condition on the status, so an
 * archived or closed company still holds its code.
 */
import { index, integer, text, uniqueIndex } from 'drizzle-orm/sqlite-core';
import { idColumn, recordColumns } from '../columns.ts';
import { removableTable } from '../table.ts';

export type CompanyStatus = 'aktif' | 'kapali' | 'arsiv';

export const companies = removableTable(
  'companies',
  {
    id: idColumn(),
    code: text().notNull(),
    name: text().notNull(),
    sortOrder: integer().notNull().default(0),
    ...recordColumns<CompanyStatus>(),
  },
  (t) => [uniqueIndex('companies_code_uq').on(t.code), index('companies_status_idx').on(t.status)],
);
