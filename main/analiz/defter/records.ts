import type { BookBalances, BookEngineEntry } from '#engine/analiz/books/records.ts';
import { expenseCategoryOf } from '#shared/analiz/defter/entries.ts';
import { spanOf } from '#shared/analiz/defter/spans.ts';
import type { BookEntryDto, BookSummaryAmounts, BookSummaryRecord } from '#shared/contracts/analiz/defter.ts';
import { D, type Decimal } from '#shared/money/decimal.ts';
import { fromMinor } from '#shared/money/minor.ts';
import type { BookEntryRow, BookSummaryRow } from '../../db/stores/analiz/books.ts';

export const toBookEntryDto = (row: BookEntryRow): BookEntryDto => ({
  ...row,
  expenseCategory: expenseCategoryOf(row.expenseCategory),
  status: row.status === 'iptal' ? 'iptal' : 'aktif',
});

export const toEngineEntry = (row: BookEntryRow): BookEngineEntry => ({
  id: row.id,
  date: row.entryDate,
  documentNo: row.documentNo,
  documentType: row.documentType,
  kind: row.kind,
  expenseCategory: expenseCategoryOf(row.expenseCategory),
  counterparty: row.counterparty,
  description: row.description,
  amount: fromMinor(row.amountMinor),
  vatRate: D(row.vatRate),
  vat: fromMinor(row.vatMinor),
  vatWithheld: fromMinor(row.vatWithheldMinor),
  withholding: fromMinor(row.withholdingMinor),
  collected: row.collected,
  source: row.source,
});

export const toBookSummaryRecord = (row: BookSummaryRow): BookSummaryRecord => ({
  ...row,
  span: spanOf(row.span),
});

const entered = (minor: number | null): Decimal | null => (minor === null ? null : fromMinor(minor));

export function balancesFromMinor(
  amounts: BookSummaryAmounts,
  summaryId: string | null,
  source: string,
): BookBalances {
  const totals = {
    purchases: entered(amounts.purchasesMinor),
    expenses: entered(amounts.expensesMinor),
    sales: entered(amounts.salesMinor),
    otherIncome: entered(amounts.otherIncomeMinor),
    collectedIncome: entered(amounts.collectedIncomeMinor),
    vatCalculated: entered(amounts.vatCalculatedMinor),
    vatDeductible: entered(amounts.vatDeductibleMinor),
    withholding: entered(amounts.withholdingMinor),
  };
  return {
    summaryId,
    source,
    openingStock: entered(amounts.openingStockMinor),
    closingStock: entered(amounts.closingStockMinor),
    cash: entered(amounts.cashMinor),
    bank: entered(amounts.bankMinor),
    receivables: entered(amounts.receivablesMinor),
    payables: entered(amounts.payablesMinor),
    totals: Object.values(totals).some(Boolean) ? totals : null,
  };
}
