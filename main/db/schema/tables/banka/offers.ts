import { index, integer, text } from 'drizzle-orm/sqlite-core';
import type { OfferFrequency, PrincipalMethod } from '#shared/banka/kredi/terms.ts';
import { idColumn, minorColumn, recordColumns } from '../../columns.ts';
import { table } from '../../table.ts';
import { companyColumn } from '../sirket/companies.ts';
import { bankColumn } from './banks.ts';

/** Loans that banks have offered. Rates are fractions as text. */
export const offers = table(
  'offers',
  {
    id: idColumn(),
    companyId: companyColumn(),
    bankId: bankColumn(),
    currency: text().notNull(),
    amountMinor: minorColumn().notNull(),
    termMonths: integer().notNull(),
    /** Yearly. */
    nominalRate: text().notNull(),
    frequency: text().$type<OfferFrequency>().notNull(),
    principalMethod: text().$type<PrincipalMethod>().notNull(),
    upfrontFeeMinor: minorColumn().notNull().default(0),
    /** The tax on interest. */
    taxRate: text().notNull().default('0'),
    collateralRequirement: text(),
    /** The totals of its plan on the day on which it was saved. */
    planJson: text(),
    ...recordColumns(),
  },
  (t) => [index('offers_company_idx').on(t.companyId, t.status)],
);
