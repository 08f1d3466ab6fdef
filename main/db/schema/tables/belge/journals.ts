import { eq, type SQL, sql } from 'drizzle-orm';
import { index, integer, primaryKey, type SQLiteColumn, text, uniqueIndex } from 'drizzle-orm/sqlite-core';
import type { JournalLineClass } from '#shared/belge/yevmiye/line-class.ts';
import { flagColumn, idColumn, minorColumn, recordColumns } from '../../columns.ts';
import { removableTable, table } from '../../table.ts';
import { trialBalances } from '../analiz/trial-balances.ts';
import { dataSources } from '../kaynak/sources.ts';
import { companyPeriodColumns } from '../sirket/periods.ts';

/** The journal (yevmiye) of a company and period as an accounting program holds it. */
export const journalImports = table(
  'journal_imports',
  {
    id: idColumn(),
    ...companyPeriodColumns(),
    dataSourceId: text()
      .notNull()
      .references(() => dataSources.id),
    /** The trial balance that was derived with it. */
    trialBalanceId: text().references(() => trialBalances.id),
    /** Of the lines: a reading with the same digest is not written again. */
    sourceSha256: text().notNull(),
    lineCount: integer().notNull().default(0),
    /** The lines that enter the trial balance; the two totals are theirs. */
    mizanLineCount: integer().notNull().default(0),
    voucherCount: integer().notNull().default(0),
    openingCount: integer().notNull().default(0),
    closingCount: integer().notNull().default(0),
    totalDebitMinor: minorColumn().notNull().default(0),
    totalCreditMinor: minorColumn().notNull().default(0),
    firstDate: text(),
    lastDate: text(),
    /** How opening and closing lines were told apart, so that it can be repeated. */
    ruleJson: text().notNull().default('{}'),
    /** Results that are kept once they have been computed. */
    checkJson: text(),
    kasaJson: text(),
    /** The sums of its lines, which never change. */
    sumsJson: text(),
    importedAt: text().notNull(),
    ...recordColumns<'aktif' | 'eski'>(),
  },
  (t) => [
    index('journal_imports_company_period_idx').on(t.companyId, t.periodId, t.status),
    uniqueIndex('journal_imports_active_uq').on(t.companyId, t.periodId).where(eq(t.status, 'aktif')),
    index('journal_imports_sha_idx').on(t.dataSourceId, t.periodId, t.sourceSha256),
    index('journal_imports_status_idx').on(t.status, t.importedAt),
  ],
);

/** The few lines of opening and closing vouchers. */
export const carriesBalances = (lineClass: SQLiteColumn): SQL => sql`${lineClass} <> 'normal'`;

/** Written once with their import. A number for a key: there may be millions. */
export const journalLines = table(
  'journal_lines',
  {
    id: integer().primaryKey(),
    importId: text()
      .notNull()
      .references(() => journalImports.id),
    rowNo: integer().notNull(),
    txDate: text().notNull(),
    voucherNo: text(),
    voucherType: text(),
    lineClass: text().$type<JournalLineClass>().notNull(),
    accountCode: text().notNull(),
    mainCode: text().notNull(),
    debitMinor: minorColumn().notNull(),
    creditMinor: minorColumn().notNull(),
    description: text(),
    documentNo: text(),
    inTrialBalance: flagColumn().notNull(),
  },
  (t) => [
    uniqueIndex('journal_lines_row_uq').on(t.importId, t.rowNo),
    index('journal_lines_main_idx').on(t.importId, t.mainCode, t.rowNo),
    index('journal_lines_carried_idx')
      .on(t.importId, t.lineClass, t.txDate, t.rowNo)
      .where(carriesBalances(t.lineClass)),
  ],
);

/** The sums before every so many lines of an import, so that a page deep in it needs only the lines near it. */
export const journalMarks = removableTable(
  'journal_marks',
  {
    importId: text()
      .notNull()
      .references(() => journalImports.id),
    /** The lines before the marked one. */
    linesBefore: integer().notNull(),
    rowNo: integer().notNull(),
    debitMinor: minorColumn().notNull(),
    creditMinor: minorColumn().notNull(),
  },
  (t) => [primaryKey({ columns: [t.importId, t.linesBefore] })],
);
