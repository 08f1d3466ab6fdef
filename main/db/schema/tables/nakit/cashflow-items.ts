import { index, text } from 'drizzle-orm/sqlite-core';
import type {
  CashflowKind,
  CashflowSource,
  CashflowStatus,
  Probability,
} from '#shared/nakit/records/statuses.ts';
import { idColumn, minorColumn, recordColumns } from '../../columns.ts';
import { table } from '../../table.ts';
import { companyColumn } from '../sirket/companies.ts';

/** Money that is expected to come or go, beside bank products and cheques. */
export const cashflowItems = table(
  'cashflow_items',
  {
    id: idColumn(),
    companyId: companyColumn(),
    kind: text().$type<CashflowKind>().notNull(),
    source: text().$type<CashflowSource>().notNull().default('manuel'),
    title: text().notNull(),
    counterparty: text(),
    dueDate: text().notNull(),
    amountMinor: minorColumn().notNull(),
    currency: text().notNull(),
    probability: text().$type<Probability>().notNull().default('kesin'),
    /** The record for which it stands. */
    linkedTable: text(),
    linkedId: text(),
    /** The day on which its money moved; none of those settled before it was kept. */
    settledOn: text(),
    ...recordColumns<CashflowStatus>('bekliyor'),
  },
  (t) => [
    index('cashflow_items_company_idx').on(t.companyId, t.status, t.dueDate),
    index('cashflow_items_linked_idx').on(t.linkedTable, t.linkedId),
  ],
);
