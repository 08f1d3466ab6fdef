import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import type { Decimal } from '#shared/money/decimal.ts';
import type { ParameterSet } from '#shared/parametre/versions.ts';
import type { Days } from '#shared/sirket/periods/fiscal-year.ts';

export interface InflationPeriod extends Days {
  fiscalYear: Days;
  /** The last day of the fiscal year after it. */
  nextYearEnd?: string;
  /** The period is the whole fiscal year. */
  closesYear: boolean;
}

export interface BalanceTotals {
  donen: Decimal;
  aktif: Decimal;
  kvyk: Decimal;
  uvyk: Decimal;
  ozkaynak: Decimal;
}

export interface InflationInput {
  lines: readonly ParsedMizanLine[];
  /** The end of the year before: it tells this period's adjustment of the capital from an earlier one. */
  openingLines: readonly ParsedMizanLine[] | null;
  period: InflationPeriod;
  parameters: ParameterSet;
  naceCode?: string | null;
  /** Those of the run's balance sheet; without them the lines are summed. */
  totals: BalanceTotals | null;
}
