// Support for companies that sell foreign currency to the central bank.
import { index, integer, text, uniqueIndex } from 'drizzle-orm/sqlite-core';
import type { DdIslemDurumu, DdIslemTuru } from '#shared/parametre/doviz/islem-turleri.ts';
import type { DdAlanKaynagi } from '#shared/tesvik/doviz/alan-kaynaklari.ts';
import type { DdBelgeDurumu } from '#shared/tesvik/doviz/belgeler.ts';
import type { LimitKayitTuru, LimitKaynagi, LimitTuru } from '#shared/tesvik/doviz/limit.ts';
import type { DdOdemeTuru } from '#shared/tesvik/doviz/odemeler.ts';
import { flagColumn, idColumn, minorColumn, recordColumns } from '../../../columns.ts';
import { table } from '../../../table.ts';
import { banks } from '../../banka/banks.ts';
import { companyColumn } from '../../sirket/companies.ts';
import { uploadedFiles } from '../../uploaded-files.ts';

const sourceColumn = () => text().$type<DdAlanKaynagi>().notNull().default('elle');

/** Applications, each with the figures of its form (Ek-C). A figure that is missing is empty, never 0. */
export const ddFiles = table(
  'dd_files',
  {
    id: idColumn(),
    companyId: companyColumn(),
    label: text().notNull(),
    /** The day on which the balances are counted; the form is good for three months from it. */
    formDate: text().notNull(),
    /** Total assets. The ratio's denominator is the greater of them and the net sales. */
    denominatorMinor: minorColumn(),
    denominatorLabel: text().notNull().default('Payda tutarı'),
    denominatorSource: sourceColumn(),
    denominatorSourceNote: text(),
    netSalesMinor: minorColumn(),
    netSalesSource: sourceColumn(),
    netSalesSourceNote: text(),
    operatingProfitMinor: minorColumn(),
    operatingProfitSource: sourceColumn(),
    operatingProfitSourceNote: text(),
    laborCostMinor: minorColumn(),
    laborCostSource: sourceColumn(),
    laborCostSourceNote: text(),
    /** The user says that the form has no position items. */
    noItemsConfirmed: flagColumn().notNull().default(false),
    ...recordColumns(),
  },
  (t) => [index('dd_files_company_status_idx').on(t.companyId, t.status)],
);

const fileColumn = () =>
  text()
    .notNull()
    .references(() => ddFiles.id);

/** A rate as decimal text, for so many units of the currency. */
const rateColumns = () => ({ rate: text(), rateUnit: integer().notNull().default(1), rateSource: text() });

/** What the company holds and owes in foreign currencies. */
export const ddPositionItems = table(
  'dd_position_items',
  {
    id: idColumn(),
    companyId: companyColumn(),
    fileId: fileColumn(),
    /** Tells whether the amount counts as plus or minus. */
    kind: text().notNull(),
    description: text().notNull(),
    currency: text().notNull(),
    amountMinor: minorColumn().notNull(),
    ...rateColumns(),
    valuationDate: text(),
    source: sourceColumn(),
    sourceNote: text(),
    ...recordColumns(),
  },
  (t) => [index('dd_position_items_file_idx').on(t.fileId, t.status)],
);

/** The sales of currency. */
export const ddTransactions = table(
  'dd_transactions',
  {
    id: idColumn(),
    companyId: companyColumn(),
    fileId: fileColumn(),
    kind: text().$type<DdIslemTuru>().notNull(),
    state: text().$type<DdIslemDurumu>().notNull().default('hazirlik'),
    saleDate: text().notNull(),
    /** The document's date from which the sale period runs, for the kinds that have one. */
    basisDate: text(),
    currency: text().notNull(),
    amountMinor: minorColumn().notNull(),
    ...rateColumns(),
    bankId: text().references(() => banks.id),
    bankName: text(),
    principalBeneficiary: text(),
    supportBeneficiary: text(),
    /** Empty for the rate of the legal parameters. */
    commissionRate: text(),
    deductionsJson: text().notNull().default('[]'),
    reference: text(),
    /** Only of a realised sale: a receipt counts once. */
    dupKey: text(),
    realizedAt: text(),
    // Frozen when the sale was realised.
    usedSalesMinor: minorColumn(),
    usedSupportMinor: minorColumn(),
    frozenJson: text(),
    stateReason: text(),
    ...recordColumns(),
  },
  (t) => [
    index('dd_transactions_file_idx').on(t.fileId, t.state),
    index('dd_transactions_company_idx').on(t.companyId, t.state),
    uniqueIndex('dd_transactions_dup_uq').on(t.companyId, t.dupKey),
  ],
);

const transactionColumn = () =>
  text()
    .notNull()
    .references(() => ddTransactions.id);

/** What is there of the documents that a sale needs: one row for each of them. */
export const ddDocuments = table(
  'dd_documents',
  {
    id: idColumn(),
    companyId: companyColumn(),
    transactionId: transactionColumn(),
    code: text().notNull(),
    docState: text().$type<DdBelgeDurumu>().notNull(),
    reference: text(),
    uploadedFileId: text().references(() => uploadedFiles.id),
    draftAt: text(),
    registeredAt: text(),
    ...recordColumns(),
  },
  (t) => [uniqueIndex('dd_documents_code_uq').on(t.transactionId, t.code)],
);

/** Limits that a bank confirmed, and what the company used of them outside the program. */
export const ddLimitEntries = table(
  'dd_limit_entries',
  {
    id: idColumn(),
    companyId: companyColumn(),
    /** The file in which it was typed; it holds for the company. */
    fileId: fileColumn(),
    limitType: text().$type<LimitTuru>().notNull(),
    entryKind: text().$type<LimitKayitTuru>().notNull(),
    amountMinor: minorColumn().notNull(),
    entryDate: text().notNull(),
    source: text().$type<LimitKaynagi>().notNull(),
    bankId: text().references(() => banks.id),
    reference: text(),
    ...recordColumns(),
  },
  (t) => [index('dd_limit_entries_company_idx').on(t.companyId, t.status)],
);

/** What the bank paid of a sale's support, or is to pay. */
export const ddPayments = table(
  'dd_payments',
  {
    id: idColumn(),
    companyId: companyColumn(),
    transactionId: transactionColumn(),
    kind: text().$type<DdOdemeTuru>().notNull(),
    amountMinor: minorColumn().notNull(),
    paymentDate: text().notNull(),
    beneficiary: text(),
    reference: text(),
    ...recordColumns(),
  },
  (t) => [index('dd_payments_transaction_idx').on(t.transactionId, t.paymentDate)],
);
