import { eq } from 'drizzle-orm';
import { index, integer, text, uniqueIndex } from 'drizzle-orm/sqlite-core';
import type { InvoiceDirection } from '#shared/beyanname/efatura/invoice.ts';
import { flagColumn, idColumn, minorColumn, recordColumns } from '../../columns.ts';
import { table } from '../../table.ts';
import { companyColumn } from '../sirket/companies.ts';

/** E-invoices that were imported from XML files. */
export const reconciliationEinvoices = table(
  'reconciliation_einvoices',
  {
    id: idColumn(),
    companyId: companyColumn(),
    /** The invoice's UUID in lower case. */
    ettn: text().notNull(),
    invoiceNo: text().notNull(),
    issueDate: text().notNull(),
    direction: text().$type<InvoiceDirection>().notNull(),
    /** Told from the tax numbers, or chosen by the user. */
    directionSource: text().$type<'vkn' | 'kullanici'>().notNull().default('vkn'),
    profileId: text(),
    invoiceType: text(),
    isReturn: flagColumn().notNull().default(false),
    supplierTaxNo: text().notNull(),
    supplierTaxKind: text(),
    supplierName: text(),
    customerTaxNo: text(),
    customerTaxKind: text(),
    customerName: text(),
    currency: text().notNull().default('TRY'),
    /** Liras for one unit of the currency; empty when the invoice names none. */
    exchangeRate: text(),
    // In the currency of the invoice.
    baseMinor: minorColumn().notNull(),
    vatMinor: minorColumn(),
    grossMinor: minorColumn(),
    withholdingMinor: minorColumn(),
    payableMinor: minorColumn().notNull(),
    baseTryMinor: minorColumn(),
    vatTryMinor: minorColumn(),
    payableTryMinor: minorColumn(),
    /** Its totals disagree or something is missing: a user has to look at it. */
    needsReview: flagColumn().notNull().default(false),
    linesJson: text().notNull().default('[]'),
    taxJson: text().notNull().default('{}'),
    findingsJson: text().notNull().default('[]'),
    sourceFileName: text().notNull(),
    sourceSha256: text().notNull(),
    lineCount: integer().notNull().default(0),
    ...recordColumns(),
  },
  (t) => [
    uniqueIndex('reconciliation_einvoices_company_ettn_uq')
      .on(t.companyId, t.ettn)
      .where(eq(t.status, 'aktif')),
    index('reconciliation_einvoices_company_date_idx').on(t.companyId, t.status, t.issueDate),
    index('reconciliation_einvoices_company_no_idx').on(t.companyId, t.invoiceNo),
  ],
);
