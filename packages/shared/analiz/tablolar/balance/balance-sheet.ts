import type { Decimal } from '../../../money/decimal.ts';
import type { Figure } from '../../../money/figure.ts';
import type { Section } from '../chart/sections.ts';
import type { ParsedMizanLine } from '../lines/parsed-mizan.ts';

/** What a trial-balance line adds to a statement line. */
export interface LineSource {
  lineRef: ParsedMizanLine;
  amount: Decimal;
}

export interface BalanceGroup {
  itemCode: string;
  groupCode: string;
  label: string;
  amount: Decimal;
  /** The period result that was derived from open income and expense accounts. */
  isSynthetic: boolean;
  sources: readonly LineSource[];
  figure: Figure;
}

export interface BalanceSection {
  section: Section;
  itemCode: string;
  label: string;
  total: Decimal;
  groups: readonly BalanceGroup[];
  figure: Figure;
}

export interface StatementWarning {
  code: string;
  message: string;
  detail?: Record<string, unknown>;
}

export interface BalanceSheet {
  sections: readonly BalanceSection[];
  totalAssets: Decimal;
  totalLiabilitiesEquity: Decimal;
  totalAssetsFigure: Figure;
  totalLiabilitiesEquityFigure: Figure;
  balanced: boolean;
  /** Net result of the income and expense accounts that still carry a balance; a profit is positive. */
  openPnl: Decimal;
  /** `openPnl` stands in equity as a group of its own. */
  hasSyntheticPnl: boolean;
  /** The two totals differ by what the off-balance accounts (class 9) lack among themselves. */
  imbalanceFromOffBalance: boolean;
  warnings: readonly StatementWarning[];
}
