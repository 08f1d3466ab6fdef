import type { RatioSnapshot } from '#shared/analiz/snapshot/amounts.ts';
import { snapshotFromStatements } from '#shared/analiz/snapshot/ratio-snapshot.ts';
import type { BalanceSheet } from '#shared/analiz/tablolar/balance/balance-sheet.ts';
import { buildBalanceSheet } from '#shared/analiz/tablolar/balance/build.ts';
import type { PrintedResult } from '#shared/analiz/tablolar/balance/earlier-result.ts';
import { type NetResult, netResultFromBalance } from '#shared/analiz/tablolar/balance/net-result.ts';
import { buildIncomeStatement, incomeLine } from '#shared/analiz/tablolar/income/build.ts';
import type { IncomeStatement } from '#shared/analiz/tablolar/income/income-statement.ts';
import type { UncostedSales } from '#shared/analiz/tablolar/income/uncosted-sales.ts';
import { NET_PROFIT_ITEM_CODE } from '#shared/analiz/tablolar/item-codes.ts';
import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import { type Figure, missing } from '#shared/money/figure.ts';
import {
  type StatementBreakdown,
  type StatementTotals,
  statementBreakdown,
  statementTotals,
} from './totals.ts';

/** Everything that the lines of one period give by themselves. */
export interface PeriodStatements {
  sheet: BalanceSheet;
  income: IncomeStatement;
  /** The result as the balance sheet shows it. */
  netResult: NetResult;
  totals: StatementTotals;
  breakdown: StatementBreakdown;
  /** The result that the analysis goes by; missing where no profit can be relied on. */
  netProfit: Figure;
  snapshot: RatioSnapshot;
}

export function statementsOf(
  lines: readonly ParsedMizanLine[],
  periodMonths?: number | null,
  uncosted: UncostedSales | null = null,
  books: Omit<PrintedResult, 'income'> = { openingLines: [] },
): PeriodStatements {
  const sheet = buildBalanceSheet(lines);
  const income = buildIncomeStatement(lines, uncosted);
  const netResult = netResultFromBalance(sheet, lines, { ...books, income });
  const totals = statementTotals(sheet, income, netResult.value);
  const netProfit = totals.netKar ? resultFigure(netResult, income) : withoutResult(income, netResult);
  return {
    sheet,
    income,
    netResult,
    totals,
    breakdown: statementBreakdown(sheet, income),
    netProfit,
    // Nothing is judged by the result of a year that hasn't begun to earn.
    snapshot: snapshotFromStatements(sheet, income, books.isUnearned ? null : totals.netKar, {
      netProfitSources: netProfit.sources,
      isNetProfitEstimated: netProfit.status === 'tahmini',
      periodMonths,
      lines,
    }),
  };
}

/** Whether the statements hold derived amounts, so that the ratios made of them are estimates. */
export const restsOnEstimates = ({ sheet, income }: Pick<PeriodStatements, 'sheet' | 'income'>): boolean =>
  sheet.hasSyntheticPnl || income.estimated || income.periodicInventory;

const resultFigure = ({ value, figure }: NetResult, income: IncomeStatement): Figure =>
  value ? figure : (incomeLine(income, NET_PROFIT_ITEM_CODE)?.figure ?? figure);

const withoutResult = ({ netProfitReliable }: IncomeStatement, { figure }: NetResult): Figure =>
  netProfitReliable
    ? figure
    : missing(
        'Dönem sonu maliyet aktarımı yapılmadığı için dönem net kârı güvenilir değil.',
        figure.sources,
        ['dönem net kârı'],
        'para',
      );
