import { index, text } from 'drizzle-orm/sqlite-core';
import { closedFromColumn, flagColumn, idColumn, minorColumn, recordColumns } from '../../columns.ts';
import { table } from '../../table.ts';
import { companyColumn } from '../sirket/companies.ts';

/** What one company of the group owes another. */
export const intercompanyEntries = table(
  'intercompany_entries',
  {
    id: idColumn(),
    creditorCompanyId: companyColumn(),
    debtorCompanyId: companyColumn(),
    entryDate: text().notNull(),
    currency: text().notNull(),
    amountMinor: minorColumn().notNull(),
    reference: text(),
    /** It stands in the management balance sheets of both companies. */
    inBothSheets: flagColumn().notNull().default(false),
    /** In liras, as the balance sheets carry it. */
    bookValueMinor: minorColumn(),
    ...closedFromColumn(),
    ...recordColumns<'aktif' | 'kapali' | 'arsiv'>(),
  },
  (t) => [
    index('intercompany_entries_creditor_idx').on(t.creditorCompanyId, t.status),
    index('intercompany_entries_debtor_idx').on(t.debtorCompanyId, t.status, t.entryDate),
  ],
);

/** What is taken off an account when the trial balances of a group are added up. */
export const groupEliminations = table(
  'group_eliminations',
  {
    id: idColumn(),
    /** The year and the length of the period. */
    periodLabel: text().notNull(),
    fromCompanyId: companyColumn(),
    toCompanyId: companyColumn(),
    accountCode: text().notNull(),
    amountMinor: minorColumn().notNull(),
    /** Companies with other fiscal years have another day under the same period's name; none: that of the group. */
    balanceDay: text(),
    reason: text().notNull(),
    ...recordColumns(),
  },
  (t) => [index('group_eliminations_period_idx').on(t.periodLabel, t.status, t.accountCode)],
);
