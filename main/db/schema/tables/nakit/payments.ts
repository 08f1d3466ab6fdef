import { index, integer, text } from 'drizzle-orm/sqlite-core';
import type { ApprovalStatus, PaymentStatus } from '#shared/nakit/records/statuses.ts';
import { idColumn, minorColumn, recordColumns } from '../../columns.ts';
import { table } from '../../table.ts';
import { bankColumn } from '../banka/banks.ts';
import { installments, products } from '../banka/products.ts';
import { companyColumn } from '../sirket/companies.ts';

/** Requests to pay, which another user than the one who prepared them has to approve. */
export const paymentApprovals = table(
  'payment_approvals',
  {
    id: idColumn(),
    companyId: companyColumn(),
    productId: text().references(() => products.id),
    /** Empty for a product that is paid at its maturity. */
    installmentId: text().references(() => installments.id),
    amountMinor: minorColumn().notNull(),
    currency: text().notNull(),
    plannedDate: text().notNull(),
    description: text(),
    preparedBy: text().notNull(),
    preparedAt: text().notNull(),
    approvedBy: text(),
    approvedAt: text(),
    decisionReason: text(),
    /** The version of the instalment or product for which it was prepared. */
    sourceVersion: integer().notNull(),
    /** The last payment that the product had when the request was checked again; at first its own id tells. */
    checkedPaymentId: text(),
    /** The payment that carried it out. */
    paymentId: text(),
    ...recordColumns<ApprovalStatus>('hazirlandi'),
  },
  (t) => [index('payment_approvals_company_idx').on(t.companyId, t.status, t.plannedDate)],
);

/** Payments of credit products. A reversed one ("iptal") stays. */
export const payments = table(
  'payments',
  {
    id: idColumn(),
    companyId: companyColumn(),
    bankId: bankColumn(),
    productId: text()
      .notNull()
      .references(() => products.id),
    installmentId: text().references(() => installments.id),
    paidDate: text().notNull(),
    amountMinor: minorColumn().notNull(),
    currency: text().notNull(),
    description: text(),
    paidBy: text(),
    approvalId: text().references(() => paymentApprovals.id),
    reversedAt: text(),
    reversedBy: text(),
    reverseReason: text(),
    ...recordColumns<PaymentStatus>('gecerli'),
  },
  (t) => [index('payments_company_idx').on(t.companyId, t.status, t.paidDate)],
);
