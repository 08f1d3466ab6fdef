import { index, integer, text } from 'drizzle-orm/sqlite-core';
import { idColumn, minorColumn, recordColumns } from '../../columns.ts';
import { table } from '../../table.ts';
import { companyColumn } from '../sirket/companies.ts';
import { bankColumn } from './banks.ts';
import { products } from './products.ts';

/** What banks charged, beside what was agreed with them. */
export const bankCosts = table(
  'bank_costs',
  {
    id: idColumn(),
    companyId: companyColumn(),
    bankId: bankColumn(),
    costDate: text().notNull(),
    year: integer().notNull(),
    costType: text().notNull(),
    agreedMinor: minorColumn().notNull(),
    chargedMinor: minorColumn().notNull(),
    currency: text().notNull(),
    statementRef: text(),
    linkedProductId: text().references(() => products.id),
    ...recordColumns(),
  },
  (t) => [index('bank_costs_company_idx').on(t.companyId, t.status, t.year)],
);
