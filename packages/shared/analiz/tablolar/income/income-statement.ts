import type { Decimal } from '../../../money/decimal.ts';
import type { Figure } from '../../../money/figure.ts';
import type { LineSource, StatementWarning } from '../balance/balance-sheet.ts';
import type { IncomeLineCode } from './items.ts';

export interface IncomeLine {
  itemCode: IncomeLineCode;
  label: string;
  /** Income is positive, deductions and expenses are negative. */
  amount: Decimal;
  level: number;
  isTotal: boolean;
  /** Costs whose place in the statement the trial balance doesn't tell. */
  isSynthetic: boolean;
  sources: readonly LineSource[];
  figure: Figure;
}

/** The part of the statement that takes an open cost account: sales cost, operating or finance expense. */
export type UnreflectedTarget = 'SMM' | 'FAAL_GID' | 'FIN_GIDER' | 'DIGER';

/** Open cost accounts (class 7) and the line of the statement to which they belong. */
export interface UnreflectedAllocation {
  target: UnreflectedTarget;
  /** A cost is positive. */
  amount: Decimal;
  accounts: readonly string[];
  accountsLabel: string;
  /** A cost is negative, as in the statement. */
  sources: readonly LineSource[];
}

interface IncomeAmounts {
  lines: readonly IncomeLine[];
  netSales: Decimal;
  grossProfit: Decimal;
  operatingProfit: Decimal;
  /** A cost is positive, and so is the tax provision. */
  financeExpense: Decimal;
  profitBeforeTax: Decimal;
  taxProvision: Decimal;
  netProfit: Decimal;
  unreflectedCosts: Decimal;
  unreflectedAllocation: readonly UnreflectedAllocation[];
  estimated: boolean;
  /** False when costs were never carried to the cost of sales. */
  netProfitReliable: boolean;
  maliyetZinciriKopuk: boolean;
  /** The cost of sales that periodic inventory books at the end of the period is missing. */
  periodicInventory: boolean;
  profitEstimateNote: string | null;
  warnings: readonly StatementWarning[];
}

/** Ask `available` before reading an amount: an unavailable statement has zeros. */
export type IncomeStatement = IncomeAmounts &
  ({ available: true; reason?: undefined } | { available: false; reason: string });
