import { index, integer, text, uniqueIndex } from 'drizzle-orm/sqlite-core';
import type { Department } from '#shared/musteri/dosya/codes.ts';
import { closedFromColumn, idColumn, minorColumn, recordColumns } from '../../columns.ts';
import { table } from '../../table.ts';
import { companyColumn } from '../sirket/companies.ts';
import { uploadedFiles } from '../uploaded-files.ts';

/** The customers and suppliers of a company. */
export const customers = table(
  'customers',
  {
    id: idColumn(),
    companyId: companyColumn(),
    title: text().notNull(),
    taxNo: text(),
    segment: text(),
    establishedYear: integer(),
    // As the credit bureau (KKB) reports them.
    chequeScore: integer(),
    kkbLimitMinor: minorColumn(),
    kkbRiskMinor: minorColumn(),
    kkbSummary: text(),
    contactName: text(),
    phone: text(),
    city: text(),
    sector: text(),
    ...recordColumns<'aktif' | 'kapali'>(),
  },
  (t) => [
    index('customers_company_idx').on(t.companyId, t.title),
    uniqueIndex('customers_tax_no_uq').on(t.companyId, t.taxNo),
  ],
);

/** The customer to whom a record belongs. */
const customerColumn = () =>
  text()
    .notNull()
    .references(() => customers.id);

/** Dated notes: what was heard of a customer, what a colleague thinks. */
export const customerEntries = table(
  'customer_entries',
  {
    id: idColumn(),
    customerId: customerColumn(),
    kind: text().notNull(),
    /** The day of which the note tells. */
    at: text().notNull(),
    title: text().notNull(),
    text: text().notNull(),
    source: text(),
    /** The author's name when the note was written. */
    by: text().notNull(),
    ...recordColumns(),
  },
  (t) => [index('customer_entries_customer_idx').on(t.customerId, t.at)],
);

/** Limits that the company grants a customer, and what is used of them. */
export const customerLimits = table(
  'customer_limits',
  {
    id: idColumn(),
    customerId: customerColumn(),
    limitKind: text().notNull(),
    /** Tells several limits of one kind apart. */
    label: text().notNull().default(''),
    currency: text().notNull(),
    limitMinor: minorColumn(),
    riskMinor: minorColumn(),
    asOf: text(),
    ...recordColumns(),
  },
  (t) => [uniqueIndex('customer_limits_uq').on(t.customerId, t.limitKind, t.label, t.currency)],
);

/** A customer's own balance sheet and results, one row for each period. */
export const customerFinancials = table(
  'customer_financials',
  {
    id: idColumn(),
    customerId: customerColumn(),
    periodLabel: text().notNull(),
    /** Kuruş by item; null for one that is known to be empty. */
    itemsJson: text().notNull(),
    ...recordColumns(),
  },
  (t) => [uniqueIndex('customer_financials_period_uq').on(t.customerId, t.periodLabel)],
);

export const customerDocuments = table('customer_documents', {
  id: idColumn(),
  customerId: customerColumn(),
  fileId: text()
    .notNull()
    .references(() => uploadedFiles.id),
  title: text().notNull(),
  docType: text().notNull(),
  ...recordColumns(),
});

/** The codes under which a customer stands in the company's ledgers. A new year may give one to another firm. */
export const customerLedgerLinks = table(
  'customer_ledger_links',
  {
    id: idColumn(),
    companyId: companyColumn(),
    customerId: customerColumn(),
    counterpartyCode: text().notNull(),
    /** The first day on which the code is the customer's; empty where it always was. */
    validFrom: text().notNull().default(''),
    ...closedFromColumn(),
    ...recordColumns(),
  },
  (t) => [uniqueIndex('customer_ledger_links_code_uq').on(t.companyId, t.counterpartyCode, t.validFrom)],
);

/** What each department thinks of a customer; changed, never archived. */
export const customerOpinions = table(
  'customer_opinions',
  {
    id: idColumn(),
    customerId: customerColumn(),
    department: text().$type<Department>().notNull(),
    decision: text().notNull(),
    opinion: text(),
    score: integer(),
    at: text().notNull(),
    /** Who saved it last. */
    by: text().notNull(),
    ...recordColumns(),
  },
  (t) => [uniqueIndex('customer_opinions_department_uq').on(t.customerId, t.department)],
);
