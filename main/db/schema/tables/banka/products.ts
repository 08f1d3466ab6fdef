import { isNotNull } from 'drizzle-orm';
import { index, integer, text, uniqueIndex } from 'drizzle-orm/sqlite-core';
import type { ClosableStatus } from '#shared/banka/kayit/vocabulary.ts';
import type {
  CashNoncash,
  CommissionPeriod,
  DayBasis,
  InstallmentFrequency,
  InstallmentStatus,
  PrincipalMethod,
  RatePeriod,
} from '#shared/banka/kredi/terms.ts';
import { closedFromColumn, idColumn, minorColumn, recordColumns } from '../../columns.ts';
import { table } from '../../table.ts';
import { companyColumn } from '../sirket/companies.ts';
import { uploadedFiles } from '../uploaded-files.ts';
import { bankColumn } from './banks.ts';

/** Credit products: loans, letters of guarantee, DBS lines, letters of credit. Rates are fractions as text. */
export const products = table(
  'products',
  {
    id: idColumn(),
    companyId: companyColumn(),
    bankId: bankColumn(),
    productType: text().notNull(),
    cashNoncash: text().$type<CashNoncash>(),
    contractNo: text(),
    currency: text().notNull(),
    usedAmountMinor: minorColumn(),
    usedDate: text(),
    currentRiskMinor: minorColumn(),
    riskDate: text(),
    /** The last payment that was booked when the current risk was corrected: it holds that one already. */
    riskPaymentId: text(),
    /** What the bank's list that brought the current risk had taken off already: a payment of its day may be that one. */
    listPaidMinor: minorColumn(),
    maturityDate: text(),
    interestRate: text(),
    ratePeriod: text().$type<RatePeriod>(),
    dayBasis: integer().$type<DayBasis>(),
    interestStartDate: text(),
    /** Never beside a commission amount. */
    commissionRate: text(),
    commissionAmountMinor: minorColumn(),
    commissionPeriod: text().$type<CommissionPeriod>(),
    commissionDate: text(),
    commissionStartDate: text(),
    /** Without instalments: the day to which its follow-up was put off. The maturity stays. */
    followupDate: text(),
    installmentFrequency: text().$type<InstallmentFrequency>().notNull().default('yok'),
    principalMethod: text().$type<PrincipalMethod>(),
    counterparty: text(),
    /** Tells the spreadsheet row from which it was imported, so that no row is imported twice. */
    importKey: text(),
    importFileId: text().references(() => uploadedFiles.id),
    ...closedFromColumn(),
    ...recordColumns<ClosableStatus>(),
  },
  (t) => [
    index('products_company_status_idx').on(t.companyId, t.status),
    index('products_bank_idx').on(t.bankId),
    index('products_maturity_idx').on(t.maturityDate),
    uniqueIndex('products_import_key_uq').on(t.companyId, t.importKey).where(isNotNull(t.importKey)),
  ],
);

export const installments = table(
  'installments',
  {
    id: idColumn(),
    productId: text()
      .notNull()
      .references(() => products.id),
    seqNo: integer().notNull(),
    dueDate: text().notNull(),
    totalMinor: minorColumn().notNull(),
    principalMinor: minorColumn(),
    interestMinor: minorColumn(),
    commissionMinor: minorColumn(),
    otherMinor: minorColumn(),
    paidMinor: minorColumn().notNull().default(0),
    followupDate: text(),
    ...recordColumns<InstallmentStatus>('bekliyor'),
  },
  (t) => [
    index('installments_product_idx').on(t.productId, t.dueDate, t.seqNo),
    // The cash views count the plans and find what is unpaid without reading the rows.
    index('installments_unpaid_idx').on(
      t.productId,
      t.status,
      t.paidMinor,
      t.totalMinor,
      t.dueDate,
      t.followupDate,
    ),
  ],
);
