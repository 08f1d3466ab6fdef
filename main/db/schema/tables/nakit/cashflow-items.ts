import { index, text } from 'drizzle-orm/sqlite-core';
import { idColumn, minorColumn, recordColumns } from '../../columns.ts';
import { table } from '../../table.ts';
import { companyColumn } from '../sirket/companies.ts';

/** An expected collection, or a planned payment. */
export type CashflowKind = 'tahsilat' | 'odeme';

/** Money that is expected to come or go, beside bank products and cheques. */
export const cashflowItems = table(
  'cashflow_items',
  {
    id: idColumn(),
    companyId: companyColumn(),
    kind: text().$type<CashflowKind>().notNull(),
    /** Entered by a user, planned from the tax calendar, or by another module. */
    source: text().$type<'manuel' | 'vergi' | 'diger'>().notNull().default('manuel'),
    title: text().notNull(),
    counterparty: text(),
    dueDate: text().notNull(),
    amountMinor: minorColumn().notNull(),
    currency: text().notNull(),
    probability: text().$type<'kesin' | 'olasi'>().notNull().default('kesin'),
    /** The record for which it stands. */
    linkedTable: text(),
    linkedId: text(),
    ...recordColumns<'bekliyor' | 'gerceklesti' | 'iptal'>('bekliyor'),
  },
  (t) => [
    index('cashflow_items_company_idx').on(t.companyId, t.status, t.dueDate),
    index('cashflow_items_linked_idx').on(t.linkedTable, t.linkedId),
  ],
);
