import { index, integer, text } from 'drizzle-orm/sqlite-core';
import { idColumn, recordColumns } from '../../columns.ts';
import { table } from '../../table.ts';
import { companyColumn } from '../sirket/companies.ts';
import { bankColumn } from './banks.ts';

/** Agreements for taking card payments. */
export const merchants = table(
  'merchants',
  {
    id: idColumn(),
    companyId: companyColumn(),
    bankId: bankColumn(),
    merchantNo: text().notNull(),
    terminalNo: text(),
    /** A fraction as text. */
    commissionPct: text().notNull(),
    /** Days until the proceeds are credited. */
    valueDays: integer().notNull(),
    iban: text(),
    ...recordColumns(),
  },
  (t) => [index('merchants_company_idx').on(t.companyId, t.status)],
);
