// Support for companies that sell foreign currency to the central bank.
import { index, integer, text, uniqueIndex } from 'drizzle-orm/sqlite-core';
import { flagColumn, idColumn, minorColumn, recordColumns } from '../../../columns.ts';
import { table } from '../../../table.ts';
import { banks } from '../../banka/banks.ts';
import { companyColumn } from '../../sirket/companies.ts';

/** Where a figure of the application form was taken from. */
export type FormFigureSource = 'belge' | 'mizan' | 'elle' | 'kur' | 'banka_teyidi';

const sourceColumn = () => text().$type<FormFigureSource>().notNull().default('elle');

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

export type CurrencySaleState = 'simulasyon' | 'hazirlik' | 'gerceklesti' | 'iptal' | 'iade' | 'reddedildi';

/** The sales of currency. */
export const ddTransactions = table(
  'dd_transactions',
  {
    id: idColumn(),
    companyId: companyColumn(),
    fileId: fileColumn(),
    kind: text().notNull(),
    state: text().$type<CurrencySaleState>().notNull().default('hazirlik'),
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
