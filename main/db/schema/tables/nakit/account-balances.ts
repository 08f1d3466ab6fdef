import { index, text } from 'drizzle-orm/sqlite-core';
import { idColumn, minorColumn, recordColumns } from '../../columns.ts';
import { table } from '../../table.ts';
import { bankAccounts, banks } from '../banka/banks.ts';
import { companyColumn } from '../sirket/companies.ts';

/** What an account held on a day. Without an account it is a bank's, without a bank the cash on hand. */
export const accountBalances = table(
  'account_balances',
  {
    id: idColumn(),
    companyId: companyColumn(),
    bankId: text().references(() => banks.id),
    bankAccountId: text().references(() => bankAccounts.id),
    balanceDate: text().notNull(),
    currency: text().notNull(),
    totalMinor: minorColumn().notNull(),
    blockedMinor: minorColumn().notNull().default(0),
    /** Entered by a user, or read from a bank statement. */
    source: text().$type<'manuel' | 'ekstre'>().notNull().default('manuel'),
    ...recordColumns(),
  },
  (t) => [index('account_balances_company_idx').on(t.companyId, t.status, t.balanceDate)],
);
