import { eq } from 'drizzle-orm';
import { integer, text, uniqueIndex } from 'drizzle-orm/sqlite-core';
import { idColumn, recordColumns } from '../../columns.ts';
import { table } from '../../table.ts';
import { companyColumn } from './companies.ts';

/** What the audit-risk questions ask once for each company, not for each period. */
export const companyProfile = table(
  'company_profile',
  {
    id: idColumn(),
    companyId: companyColumn(),
    foundedOn: text(),
    /** Other companies of the same owner. */
    sameOwnerCompanyCount: integer(),
    /** Whether the explanation given at an earlier invitation to explain (izaha davet) was refused. */
    previousIzahRejected: text().$type<'evet' | 'hayir' | 'bilinmiyor'>(),
    /** The old audit-risk answer from which the values were moved. */
    migratedFrom: text(),
    ...recordColumns(),
  },
  (t) => [uniqueIndex('company_profile_active_uq').on(t.companyId).where(eq(t.status, 'aktif'))],
);
