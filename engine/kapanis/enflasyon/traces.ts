import {
  type GroupSum,
  incomeAccountsOpen,
  sumBy,
  wasUsed,
} from '#shared/analiz/tablolar/lines/group-sum.ts';
import { lacksBalanceSheet } from '#shared/analiz/tablolar/lines/income-alone.ts';
import { type InflationApplication, lawYearOf } from './application.ts';
import { INFLATION_ADJUSTMENT_FIRST_YEAR } from './law.ts';
import type { InflationInput } from './records.ts';

const ADJUSTMENT_ACCOUNT = ['698'];
const RESULT_ACCOUNTS = ['648', '658'];
const CAPITAL_DIFFERENCES = ['502', '503'];
const CAPITAL = ['500'];

/** "ilk": the first balance sheet, whose differences go to equity. "donem": they go to the period's result. */
export type AdjustmentDuty = 'ilk' | 'donem' | 'yok';

/** What an adjustment leaves in a trial balance. Amounts are credit balances. */
export interface Traces {
  duty: AdjustmentDuty;
  interim: boolean;
  /** The period follows years in which adjustments were due. */
  afterAdjustments: boolean;
  incomeOpen: boolean;
  adjustmentAccount: GroupSum;
  adjustmentAccountUsed: boolean;
  result: GroupSum;
  resultUsed: boolean;
  hasCapital: boolean;
  isIncomeAlone: boolean;
  capitalDifferences: GroupSum;
  /** They stand as the opening balance sheet had them, so they are of earlier years. */
  capitalDifferencesCarried: boolean;
}

export function tracesOf(
  { lines, openingLines, period }: InflationInput,
  { status }: InflationApplication,
): Traces {
  const firstYear = INFLATION_ADJUSTMENT_FIRST_YEAR.value;
  const capitalDifferences = sumBy(lines, CAPITAL_DIFFERENCES, 'alacak');
  const year = lawYearOf(period);
  const dueAs = year < firstYear ? 'ilk' : 'donem';
  return {
    duty: status === 'uygulama' ? dueAs : 'yok',
    interim: !period.closesYear,
    afterAdjustments: year > firstYear,
    incomeOpen: incomeAccountsOpen(lines),
    adjustmentAccount: sumBy(lines, ADJUSTMENT_ACCOUNT, 'alacak'),
    adjustmentAccountUsed: wasUsed(lines, ADJUSTMENT_ACCOUNT),
    result: sumBy(lines, RESULT_ACCOUNTS, 'alacak'),
    resultUsed: wasUsed(lines, RESULT_ACCOUNTS),
    hasCapital: sumBy(lines, CAPITAL, 'alacak').found,
    isIncomeAlone: lacksBalanceSheet(lines),
    capitalDifferences,
    capitalDifferencesCarried:
      openingLines !== null &&
      sumBy(openingLines, CAPITAL_DIFFERENCES, 'alacak').value.equals(capitalDifferences.value),
  };
}

/** Whether this period's adjustment is in the figures. A balance on 502 alone stays from any earlier one. */
export function looksAdjusted(traces: Traces): boolean {
  const { duty, adjustmentAccount, result, capitalDifferences } = traces;
  if (adjustmentAccount.found || result.found) return true;
  // Open income accounts would show its gain or loss; mere turnover is then an adjustment that was taken back.
  if (traces.incomeOpen && duty !== 'ilk') return false;
  if (traces.adjustmentAccountUsed || traces.resultUsed) return true;
  return duty !== 'yok' && !traces.interim && capitalDifferences.found && !traces.capitalDifferencesCarried;
}
