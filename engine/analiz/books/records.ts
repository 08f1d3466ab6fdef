import type {
  BookDocumentType,
  BookEntryKind,
  BookEntrySource,
  ExpenseCategory,
} from '#shared/analiz/defter/entries.ts';
import type { Decimal } from '#shared/money/decimal.ts';
import type { Figure } from '#shared/money/figure.ts';

/** A line of the book. */
export interface BookEngineEntry {
  id: string;
  date: string;
  documentNo: string | null;
  documentType: BookDocumentType;
  kind: BookEntryKind;
  /** Only on expenses. */
  expenseCategory: ExpenseCategory | null;
  counterparty: string | null;
  description: string;
  /** Without VAT. */
  amount: Decimal;
  /** A fraction: 0.20. */
  vatRate: Decimal;
  vat: Decimal;
  /** Kept back by the buyer of a sale, by the taxpayer himself on a purchase. */
  vatWithheld: Decimal;
  /** Of income tax. */
  withholding: Decimal;
  /** When it counts in the profit: a fee of the self-employed once it is collected (GVK md. 67), else not yet. */
  earnedOn: string | null;
  source: BookEntrySource;
}

export type BookTotal =
  | 'purchases'
  | 'expenses'
  | 'sales'
  | 'otherIncome'
  | 'collectedIncome'
  | 'vatCalculated'
  | 'vatDeductible'
  | 'withholding';

/** What the user entered for the span; none was not entered and is never zero. */
export interface BookBalances {
  summaryId: string | null;
  source: string;
  /** Goods on the inventory lists. */
  openingStock: Decimal | null;
  /** Why that amount no longer fits the inventory before it. */
  openingStockOutdated?: string | null | undefined;
  closingStock: Decimal | null;
  cash: Decimal | null;
  bank: Decimal | null;
  /** Short-term, at the end of the span. */
  receivables: Decimal | null;
  payables: Decimal | null;
  /** None when no total was entered. */
  totals: Readonly<Record<BookTotal, Decimal | null>> | null;
}

/** Computed from entries, taken from the entered summary, or neither exists. */
export type BookBasis = 'kayit' | 'ozet' | 'yok';

export interface VatRateSlice {
  /** None where one entry holds sales at several rates. */
  rate: string | null;
  base: Figure;
  vat: Figure;
}

export interface VatSummary {
  calculated: Figure;
  deductible: Figure;
  withheldOnSales: Figure;
  withheldOnPurchases: Figure;
  net: Figure;
  payable: Figure;
  carriedForward: Figure;
  salesBase: Figure;
  byRate: VatRateSlice[];
}

export interface WithholdingSummary {
  onIncome: Figure;
  onExpenses: Figure;
  /** The income that the tax kept back answers to. */
  impliedBase: Figure | null;
  warning: string | null;
}

export interface ProvisionalTaxEstimate {
  applicable: boolean;
  base: Figure;
  computed: Figure;
  estimate: Figure;
  note: string;
}

export interface BookIndicator {
  code: string;
  name: string;
  value: Figure;
  formula: string;
  basis: string;
}

export interface MonthlyPoint {
  month: string;
  income: Figure;
  expense: Figure;
}

export interface ExpenseSlice {
  category: ExpenseCategory;
  label: string;
  amount: Figure;
  share: Figure;
}

interface CommonSummary {
  basedOn: BookBasis;
  spanLabel: string;
  entryCount: number;
  expenses: Figure;
  profit: Figure;
  fixedAssetPurchases: Figure;
  /** What was spent and lowers no profit. */
  nonDeductible: Figure;
  vat: VatSummary;
  withholding: WithholdingSummary;
  provisionalTax: ProvisionalTaxEstimate | null;
  indicators: BookIndicator[];
  warnings: string[];
  monthly: MonthlyPoint[];
  expenseBreakdown: ExpenseSlice[];
}

export interface BusinessBookSummary extends Omit<CommonSummary, 'expenses'> {
  kind: 'isletme';
  expenseSide: { openingStock: Figure; purchases: Figure; expenses: Figure; total: Figure };
  incomeSide: { sales: Figure; otherIncome: Figure; closingStock: Figure; total: Figure };
  costOfGoodsSold: Figure;
  grossProfit: Figure;
  revenue: Figure;
}

export interface FreelanceBookSummary extends CommonSummary {
  kind: 'serbest_meslek';
  collectedIncome: Figure;
  uncollectedIncome: Figure;
  grossIncome: Figure;
  netCollection: Figure;
}

export type BookAccountSummary = BusinessBookSummary | FreelanceBookSummary;
