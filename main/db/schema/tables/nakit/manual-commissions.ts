import { index, integer, text } from 'drizzle-orm/sqlite-core';
import { idColumn, minorColumn, recordColumns } from '../../columns.ts';
import { table } from '../../table.ts';
import { bankColumn } from '../banka/banks.ts';
import { companyColumn } from '../sirket/companies.ts';

/** A month's bank commission that no product carries. */
export const manualCommissions = table(
  'manual_commissions',
  {
    id: idColumn(),
    companyId: companyColumn(),
    bankId: bankColumn(),
    currency: text().notNull(),
    year: integer().notNull(),
    month: integer().notNull(),
    amountMinor: minorColumn().notNull(),
    description: text(),
    ...recordColumns(),
  },
  (t) => [index('manual_commissions_company_idx').on(t.companyId, t.status, t.year, t.month)],
);
