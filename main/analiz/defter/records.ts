/*
 * Turns stored rows of entries and summaries into what the contracts and the book engine take.
 * Amounts leave kuruş on the way to the engine, while the records for the contracts keep the row's
 * own fields. An expense without a category gets one from its words for the engine alone; the
 * entry sent to the user still shows it open. For the self-employed the day of earning is that of
 * the payment, so an owed fee has none.
 */
import type { BookBalances, BookEngineEntry } from '#engine/analiz/books/records.ts';
import { type ExpenseCategory, expenseCategoryOf, kindInBook } from '#shared/analiz/defter/entries.ts';
import { costCategoryOf } from '#shared/analiz/defter/import/headings/cells.ts';
import { spanOf } from '#shared/analiz/defter/spans.ts';
import type { BookEntryDto, BookSummaryAmounts, BookSummaryRecord } from '#shared/contracts/analiz/defter.ts';
import { D } from '#shared/money/decimal.ts';
import { fromMinor, minorToLira } from '#shared/money/minor.ts';
import type { BookType } from '#shared/sirket/companies/book-types.ts';
import type { BookEntryRow, BookSummaryRow } from '../../db/stores/analiz/books.ts';
import type { KeptEntry } from './former-books.ts';

/**
 * The row is spread first so that the two narrowed fields replace its raw ones. A status other
 * than "iptal" counts as active.
 */
export const toBookEntryDto = (row: BookEntryRow): BookEntryDto => ({
  ...row,
  expenseCategory: expenseCategoryOf(row.expenseCategory),
  status: row.status === 'iptal' ? 'iptal' : 'aktif',
});

/** The day on which a fee was paid; none while it is owed. */
export const collectionOf = ({
  collected,
  collectedOn,
  entryDate,
}: Pick<BookEntryRow, 'collected' | 'collectedOn' | 'entryDate'>): string | null =>
  collectedOn ?? (collected ? entryDate : null);

/** Who types an expense may leave its category open; its words tell it as they do in a list. */
const categoryOf = (row: BookEntryRow): ExpenseCategory | null =>
  row.kind === 'gider' ? (expenseCategoryOf(row.expenseCategory) ?? costCategoryOf(row)) : null;

/** Goods are no business of the self-employed, who earn what they were paid (GVK md. 65, 67). */
export const toEngineEntry = (row: BookEntryRow, bookType: BookType): BookEngineEntry => ({
  id: row.id,
  date: row.entryDate,
  documentNo: row.documentNo,
  documentType: row.documentType,
  kind: kindInBook(row.kind, bookType),
  expenseCategory: categoryOf(row),
  counterparty: row.counterparty,
  description: row.description,
  amount: fromMinor(row.amountMinor),
  vatRate: D(row.vatRate),
  vat: fromMinor(row.vatMinor),
  vatWithheld: fromMinor(row.vatWithheldMinor),
  withholding: fromMinor(row.withholdingMinor),
  earnedOn: bookType === 'serbest_meslek' ? collectionOf(row) : row.entryDate,
  source: row.source,
});

/**
 * An engine entry that also keeps when its row was created and last changed.
 */
export const toKeptEntry = (row: BookEntryRow, bookType: BookType): KeptEntry => ({
  ...toEngineEntry(row, bookType),
  writtenAt: row.createdAt,
  changedAt: row.updatedAt,
});

export const toBookSummaryRecord = (row: BookSummaryRow): BookSummaryRecord => ({
  ...row,
  span: spanOf(row.span),
});

/**
 * Takes the typed amounts of an input as well as those of a stored row; the id is null while the
 * summary has never been saved.
 */
export function balancesFromMinor(
  amounts: BookSummaryAmounts,
  summaryId: string | null,
  source: string,
): BookBalances {
  // These eight are held apart from the stocks and balances below because they are kept or dropped
  // together.
  const totals = {
    purchases: minorToLira(amounts.purchasesMinor),
    expenses: minorToLira(amounts.expensesMinor),
    sales: minorToLira(amounts.salesMinor),
    otherIncome: minorToLira(amounts.otherIncomeMinor),
    collectedIncome: minorToLira(amounts.collectedIncomeMinor),
    vatCalculated: minorToLira(amounts.vatCalculatedMinor),
    vatDeductible: minorToLira(amounts.vatDeductibleMinor),
    withholding: minorToLira(amounts.withholdingMinor),
  };
  // If not one of the totals holds a value other than zero, they become null as a whole rather
  // than a set of zeros. Stocks, cash, bank and debts don't weigh in this: with a cash balance
  // alone, the totals are still null.
  return {
    summaryId,
    source,
    openingStock: minorToLira(amounts.openingStockMinor),
    closingStock: minorToLira(amounts.closingStockMinor),
    cash: minorToLira(amounts.cashMinor),
    bank: minorToLira(amounts.bankMinor),
    receivables: minorToLira(amounts.receivablesMinor),
    payables: minorToLira(amounts.payablesMinor),
    totals: Object.values(totals).some(Boolean) ? totals : null,
  };
}
