import { index, integer, text } from 'drizzle-orm/sqlite-core';
import type { SatisTuru } from '#shared/beyanname/mutabakat/invoice-list.ts';
import { basisColumn, flagColumn, idColumn, minorColumn, recordColumns } from '../../columns.ts';
import { table } from '../../table.ts';
import { ledgerBatches } from '../belge/ledgers.ts';
import { companyColumn } from '../sirket/companies.ts';

/** Invoice lists to reconcile with a ledger: spreadsheets of the tax portal, or built from XML e-invoices. */
export const reconciliationFiles = table(
  'reconciliation_files',
  {
    id: idColumn(),
    companyId: companyColumn(),
    /** What the list holds. */
    kind: text().notNull(),
    fileName: text().notNull(),
    /** Of the file, or of the rows of a list that was built here. */
    sha256: text().notNull(),
    format: text().$type<'xlsx' | 'xls' | 'csv' | 'xml'>().notNull(),
    rowCount: integer().notNull().default(0),
    periodStart: text(),
    periodEnd: text(),
    baseMinor: minorColumn(),
    vatMinor: minorColumn(),
    totalMinor: minorColumn(),
    /** How the rows were read. */
    mappingJson: text(),
    warningsJson: text().notNull().default('[]'),
    ...recordColumns(),
    /** Empty: an earlier build kept the list's rows here (`moveListRows`). */
    rowsJson: text().notNull(),
  },
  (t) => [index('reconciliation_files_company_idx').on(t.companyId, t.status, t.sha256)],
);

/** The invoices of a list, in lira. Written once with it. */
export const reconciliationFileRows = table(
  'reconciliation_file_rows',
  {
    id: integer().primaryKey(),
    fileId: text()
      .notNull()
      .references(() => reconciliationFiles.id),
    /** As the list's source counts, from 1. */
    rowNo: integer().notNull(),
    belgeNo: text(),
    ettn: text(),
    tarih: text().notNull(),
    karsiVkn: text(),
    karsiUnvan: text(),
    matrahMinor: minorColumn(),
    kdvMinor: minorColumn(),
    toplamMinor: minorColumn().notNull(),
    iade: flagColumn().notNull(),
    matrahDisi: flagColumn(),
    satisTuru: text().$type<SatisTuru>(),
    /** The list has it as cancelled: it counts nowhere, and no longer in earlier lists. */
    iptal: flagColumn(),
  },
  (t) => [index('reconciliation_file_rows_row_idx').on(t.fileId, t.rowNo)],
);

/** Saved results of reconciling a list with a ledger. */
export const reconciliationMatches = table(
  'reconciliation_matches',
  {
    id: idColumn(),
    companyId: companyColumn(),
    fileId: text()
      .notNull()
      .references(() => reconciliationFiles.id),
    ledgerBatchId: text()
      .notNull()
      .references(() => ledgerBatches.id),
    accountPrefix: text().notNull(),
    periodStart: text().notNull(),
    periodEnd: text().notNull(),
    title: text().notNull(),
    matchedCount: integer().notNull().default(0),
    partialCount: integer().notNull().default(0),
    unmatchedCount: integer().notNull().default(0),
    differenceMinor: minorColumn(),
    declaredBaseMinor: minorColumn(),
    summary: text().notNull(),
    resultJson: text().notNull(),
    basisJson: basisColumn(),
    ...recordColumns(),
  },
  (t) => [index('reconciliation_matches_company_idx').on(t.companyId, t.status)],
);
