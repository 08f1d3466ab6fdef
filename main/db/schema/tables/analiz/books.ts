// The books of taxpayers who keep single-entry books and so have no trial balance.
import { eq } from 'drizzle-orm';
import { index, integer, text, uniqueIndex } from 'drizzle-orm/sqlite-core';
import type { BookDocumentType, BookEntryKind, BookEntrySource } from '#shared/analiz/defter/entries.ts';
import type { FigureStatus } from '#shared/money/figure.ts';
import { flagColumn, idColumn, minorColumn, recordColumns } from '../../columns.ts';
import { table } from '../../table.ts';
import { dataSources } from '../kaynak/sources.ts';
import { companyColumn } from '../sirket/companies.ts';
import { companyPeriodColumns } from '../sirket/periods.ts';

export const bookEntries = table(
  'book_entries',
  {
    id: idColumn(),
    ...companyPeriodColumns(),
    entryDate: text().notNull(),
    documentNo: text(),
    documentType: text().$type<BookDocumentType>().notNull(),
    kind: text().$type<BookEntryKind>().notNull(),
    /** Only on expenses. */
    expenseCategory: text(),
    counterparty: text(),
    description: text().notNull(),
    /** Without VAT. */
    amountMinor: minorColumn().notNull(),
    /** A fraction with six decimals. */
    vatRate: text().notNull().default('0.000000'),
    vatMinor: minorColumn().notNull().default(0),
    /** Kept back by the buyer, who declares it. */
    vatWithheldMinor: minorColumn().notNull().default(0),
    /** Of income tax. */
    withholdingMinor: minorColumn().notNull().default(0),
    /** The self-employed are taxed on what they were paid. */
    collected: flagColumn().notNull().default(true),
    /** Where they were paid on another day than the document's. */
    collectedOn: text(),
    source: text().$type<BookEntrySource>().notNull(),
    /** The file and row, or the program's table. */
    sourceRef: text(),
    ...recordColumns<'aktif' | 'iptal'>(),
  },
  (t) => [
    index('book_entries_company_period_status_idx').on(t.companyId, t.periodId, t.status),
    index('book_entries_company_date_idx').on(t.companyId, t.entryDate),
    index('book_entries_company_document_idx').on(t.companyId, t.documentNo),
  ],
);

/** What the user enters for a part of the year; an empty amount was not entered. */
export const bookSummaries = table(
  'book_summaries',
  {
    id: idColumn(),
    ...companyPeriodColumns(),
    /** The part of the year: "yil" for the whole. */
    span: text().notNull(),
    openingStockMinor: minorColumn(),
    closingStockMinor: minorColumn(),
    purchasesMinor: minorColumn(),
    expensesMinor: minorColumn(),
    salesMinor: minorColumn(),
    otherIncomeMinor: minorColumn(),
    collectedIncomeMinor: minorColumn(),
    vatCalculatedMinor: minorColumn(),
    vatDeductibleMinor: minorColumn(),
    withholdingMinor: minorColumn(),
    cashMinor: minorColumn(),
    bankMinor: minorColumn(),
    receivablesMinor: minorColumn(),
    payablesMinor: minorColumn(),
    /** As computed when the summary was saved. */
    profitMinor: minorColumn(),
    source: text().notNull(),
    ...recordColumns(),
  },
  (t) => [
    uniqueIndex('book_summaries_active_uq').on(t.companyId, t.periodId, t.span).where(eq(t.status, 'aktif')),
    index('book_summaries_company_idx').on(t.companyId, t.periodId, t.span),
  ],
);

/** What a company's user has said of the columns of a list that comes again each month. */
export const bookListAnswers = table(
  'book_list_answers',
  {
    id: idColumn(),
    companyId: companyColumn(),
    /** The kind of book and the list's headings. */
    list: text().notNull(),
    answersJson: text().notNull(),
    /** As what its amounts were read when it was imported. */
    readingsJson: text(),
    /** What the book has of it, by which its entries are known. */
    monthsJson: text(),
    /** Which lists tell other money. */
    othersJson: text(),
    /** What it left out as moved between one's own accounts: another list has its other side. */
    movedJson: text(),
    /** What its user left out by its words: the next month leaves it out, too. */
    refusedJson: text(),
    /** Which documents the payments among it settled: no other payment is theirs. */
    paidJson: text(),
    /** What of it came by cards and was left out: the money of sales, which another list has to bring. */
    proceedsJson: text(),
    /** Which columns and kind its user chose for it. */
    choiceJson: text(),
    ...recordColumns(),
  },
  (t) => [uniqueIndex('book_list_answers_list_uq').on(t.companyId, t.list)],
);

/** Income and expense of a period as an accounting program has them: a row for each month and one for the year. */
export const gelirGiderOzeti = table(
  'gelir_gider_ozeti',
  {
    id: idColumn(),
    ...companyPeriodColumns(),
    dataSourceId: text()
      .notNull()
      .references(() => dataSources.id),
    /** The copy that was read; without its digest nobody can tell whether the summary is still fresh. */
    backupId: text(),
    sourceSha256: text(),
    year: integer().notNull(),
    /** 0 for the year. */
    month: integer().notNull(),
    gelirMinor: minorColumn(),
    giderMinor: minorColumn(),
    gelirKdvMinor: minorColumn(),
    giderKdvMinor: minorColumn(),
    gelirToplamMinor: minorColumn(),
    giderToplamMinor: minorColumn(),
    gelirRows: integer(),
    giderRows: integer(),
    gelirDurumu: text().$type<FigureStatus>().notNull().default('eksik'),
    giderDurumu: text().$type<FigureStatus>().notNull().default('eksik'),
    /** The whole summary; only on the year's row. */
    ozetJson: text(),
    calculatedAt: text().notNull(),
    ...recordColumns<'aktif' | 'eski'>(),
  },
  (t) => [
    uniqueIndex('gelir_gider_ozeti_uq').on(t.companyId, t.periodId, t.dataSourceId, t.month),
    index('gelir_gider_ozeti_period_idx').on(t.companyId, t.periodId, t.status),
  ],
);
