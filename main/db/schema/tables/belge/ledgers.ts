import { index, integer, text } from 'drizzle-orm/sqlite-core';
import { idColumn, minorColumn, recordColumns } from '../../columns.ts';
import { table } from '../../table.ts';
import { companyColumn } from '../sirket/companies.ts';
import { fiscalPeriods } from '../sirket/periods.ts';
import { uploadedFiles } from '../uploaded-files.ts';
import { journalImports } from './journals.ts';

/** A general ledger, or a list of invoices to reconcile one with. */
export type LedgerKind = 'muavin' | 'fatura';

/** Uploaded from a spreadsheet, or derived from a journal import. */
export type LedgerSource = 'excel' | 'yevmiye';

export const ledgerBatches = table(
  'ledger_batches',
  {
    id: idColumn(),
    companyId: companyColumn(),
    kind: text().$type<LedgerKind>().notNull(),
    source: text().$type<LedgerSource>().notNull().default('excel'),
    fileId: text().references(() => uploadedFiles.id),
    journalImportId: text().references(() => journalImports.id),
    /** Set on derived batches. */
    periodId: text().references(() => fiscalPeriods.id),
    currency: text().notNull().default('TRY'),
    periodStart: text(),
    periodEnd: text(),
    /** The days that a file's title names: its first and last entry may lie within them. */
    statedStart: text(),
    statedEnd: text(),
    /** The day of an opening voucher that holds nothing in the upload's currency. */
    openedOn: text(),
    rowCount: integer().notNull().default(0),
    totalDebitMinor: minorColumn().notNull().default(0),
    totalCreditMinor: minorColumn().notNull().default(0),
    /** The layout by which the file was read. */
    mappingJson: text(),
    warningsJson: text().notNull().default('[]'),
    ...recordColumns(),
  },
  (t) => [
    index('ledger_batches_company_idx').on(t.companyId, t.kind, t.status),
    index('ledger_batches_journal_idx').on(t.journalImportId),
  ],
);

/** Written once with their batch. */
export const ledgerEntries = table(
  'ledger_entries',
  {
    id: integer().primaryKey(),
    batchId: text()
      .notNull()
      .references(() => ledgerBatches.id),
    /** The row of the sheet, or of the journal line from which the entry was derived. */
    rowNo: integer().notNull(),
    txDate: text().notNull(),
    accountCode: text().notNull(),
    accountName: text(),
    counterpartyCode: text(),
    counterpartyName: text(),
    description: text(),
    documentNo: text(),
    debitMinor: minorColumn().notNull(),
    creditMinor: minorColumn().notNull(),
  },
  (t) => [
    index('ledger_entries_row_idx').on(t.batchId, t.rowNo),
    // With the amounts in it, sums over millions of entries needn't read the entries.
    index('ledger_entries_account_idx').on(t.batchId, t.accountCode, t.txDate, t.debitMinor, t.creditMinor),
  ],
);
