import { sql } from 'drizzle-orm';
import { index, text, uniqueIndex } from 'drizzle-orm/sqlite-core';
import type { LimitSource } from '#shared/banka/kayit/vocabulary.ts';
import { idColumn, minorColumn, recordColumns } from '../../columns.ts';
import { table } from '../../table.ts';
import { companyColumn } from '../sirket/companies.ts';
import { bankColumn } from './banks.ts';

/** The limits and risks that a bank reports for a company. An empty amount is unknown, not zero. */
export const bankLimits = table(
  'bank_limits',
  {
    id: idColumn(),
    companyId: companyColumn(),
    bankId: bankColumn(),
    reportDate: text().notNull(),
    currency: text().notNull(),
    /** One figure for the whole group, which each company's report repeats. */
    groupLimitMinor: minorColumn(),
    groupRiskMinor: minorColumn(),
    totalLimitMinor: minorColumn(),
    totalRiskMinor: minorColumn(),
    cashLimitMinor: minorColumn(),
    cashRiskMinor: minorColumn(),
    noncashLimitMinor: minorColumn(),
    noncashRiskMinor: minorColumn(),
    source: text().$type<LimitSource>().notNull().default('findeks'),
    ...recordColumns(),
  },
  (t) => [
    index('bank_limits_company_idx').on(t.companyId, t.status),
    uniqueIndex('bank_limits_active_uq')
      .on(t.companyId, t.bankId, t.currency)
      .where(sql`${t.status} = 'aktif'`),
  ],
);
