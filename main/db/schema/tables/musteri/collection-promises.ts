import { index, text } from 'drizzle-orm/sqlite-core';
import type { PromiseChannel, PromisedReceivable, PromiseStage } from '#shared/musteri/promises.ts';
import { idColumn, minorColumn, recordColumns } from '../../columns.ts';
import { table } from '../../table.ts';
import { cashflowItems } from '../nakit/cashflow-items.ts';
import { companyColumn } from '../sirket/companies.ts';
import { customers } from './customers.ts';

/** Customers' promises to pay by a date. */
export const collectionPromises = table(
  'collection_promises',
  {
    id: idColumn(),
    companyId: companyColumn(),
    customerId: text().references(() => customers.id),
    counterpartyName: text().notNull(),
    receivableKind: text().$type<PromisedReceivable>().notNull().default('serbest'),
    /** The invoice's number, or what the open item is. */
    receivableRef: text(),
    /** The expected collection from which the cash plan takes the promised amount. */
    linkedCashflowItemId: text().references(() => cashflowItems.id),
    currency: text().notNull().default('TRY'),
    promisedDate: text().notNull(),
    originalPromisedDate: text().notNull(),
    /** The dates before the present one, each with when and why it was put off. */
    dateHistoryJson: text().notNull().default('[]'),
    amountMinor: minorColumn().notNull(),
    channel: text().$type<PromiseChannel>().notNull().default('telefon'),
    contactName: text(),
    stage: text().$type<PromiseStage>().notNull().default('bekliyor'),
    collectedDate: text(),
    collectedMinor: minorColumn(),
    closedAt: text(),
    closeReason: text(),
    ...recordColumns(),
  },
  (t) => [
    index('collection_promises_company_stage_idx').on(t.companyId, t.status, t.stage),
    index('collection_promises_due_idx').on(t.companyId, t.promisedDate),
    index('collection_promises_customer_idx').on(t.customerId),
    index('collection_promises_cashflow_idx').on(t.linkedCashflowItemId),
  ],
);
