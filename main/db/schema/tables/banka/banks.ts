import { index, text } from 'drizzle-orm/sqlite-core';
import type { ClosableStatus } from '#shared/banka/kayit/vocabulary.ts';
import { closedFromColumn, idColumn, recordColumns } from '../../columns.ts';
import { table } from '../../table.ts';
import { companyColumn } from '../sirket/companies.ts';

/** The banks that all companies work with. */
export const banks = table('banks', {
  id: idColumn(),
  name: text().notNull(),
  /** Stands in lists and choices. */
  shortName: text().notNull(),
  branch: text(),
  contactName: text(),
  contactPhone: text(),
  contactEmail: text(),
  ...closedFromColumn(),
  ...recordColumns<ClosableStatus>(),
});

/** The bank to which a record belongs. */
export const bankColumn = () =>
  text()
    .notNull()
    .references(() => banks.id);

export const bankAccounts = table(
  'bank_accounts',
  {
    id: idColumn(),
    companyId: companyColumn(),
    bankId: bankColumn(),
    label: text().notNull(),
    /** The whole IBAN is never stored. */
    ibanLast4: text(),
    currency: text().notNull(),
    accountType: text().notNull().default('vadesiz'),
    /** Its account below 102 in the company's books. */
    ledgerCode: text(),
    /** Those of earlier charts of accounts, each with the first day on which it was no longer the account's. */
    formerLedgerCodesJson: text().notNull().default('[]'),
    ...closedFromColumn(),
    ...recordColumns<ClosableStatus>(),
  },
  (t) => [index('bank_accounts_company_idx').on(t.companyId, t.status)],
);
