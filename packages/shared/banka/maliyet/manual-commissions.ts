// Commissions that users enter for a bank and a month, spread over a window of months.
import type { Doubted } from '../../data/repeated.ts';
import { monthKey, monthOf } from '../../dates/months.ts';
import { liraConverter } from '../../kur/lira-value.ts';
import type { RateTableRow } from '../../kur/rate-lookup.ts';
import { byCurrency, orderedCurrencies } from '../../money/currency-order.ts';
import { ZERO } from '../../money/decimal.ts';
import { missing } from '../../money/figure.ts';
import { fromMinor } from '../../money/minor.ts';
import { src } from '../../money/source-ref.ts';
import { type Labeler, PLAIN_LABELER } from '../kredi/labeler.ts';
import { type BankScope, inScope } from '../kredi/scope.ts';
import type { MonthWindow } from '../risk/allocation.ts';
import { buildSeries, type MonthSeries, type SeriesItem } from './month-series.ts';

export interface ManualCommission extends Doubted {
  id: string;
  companyId: string;
  bankId: string;
  currency: string;
  year: number;
  month: number;
  /**
   * Counted in minor units; fromMinor turns it into the decimal amount without being told the
   * currency.
   */
  amountMinor: bigint | number;
  description: string | null;
}

/**
 * The key has to sort as text: buildSeries orders the months by it, and the report compares it
 * with the month of asOf.
 */
export const commissionMonthKey = ({ year, month }: Pick<ManualCommission, 'year' | 'month'>): string =>
  monthKey(year, month);

/**
 * Turns a row into an item in its own currency. The item doesn't name that currency, so a caller
 * that mixes currencies has to add it, as the report does.
 */
export function commissionItem(row: ManualCommission, labeler: Labeler): SeriesItem {
  const month = commissionMonthKey(row);
  const amount = fromMinor(row.amountMinor);
  const label = `${labeler.bank(row.bankId)} · manuel komisyon ${month}`;
  return {
    month,
    amount,
    sources: [src('kayit', row.id, label, { table: 'manual_commissions', amount, doubt: row.doubt })],
  };
}

export interface ManualCommissionInput extends BankScope, MonthWindow {
  rows: readonly ManualCommission[];
  rateTable: readonly RateTableRow[];
  asOf: string;
  labeler?: Labeler;
}

export interface ManualCommissionReport {
  byCurrency: (MonthSeries & { currency: string; banks: number })[];
  /** Missing as a whole when one rate is, never converted in part. */
  tryEquivalent: MonthSeries;
  /**
   * Empty exactly when the lira series was calculated; the error is then empty too.
   */
  missingCurrencies: string[];
  error: string;
}

export function manualCommissionReport(input: ManualCommissionInput): ManualCommissionReport {
  const { startMonth, endMonth, labeler = PLAIN_LABELER } = input;
  // Currency and bank travel with each item because SeriesItem has neither, and the grouping and
  // the count of banks below need them.
  const items = input.rows
    .filter((row) => inScope(input, row))
    .map((row) => ({ ...commissionItem(row, labeler), currency: row.currency, bankId: row.bankId }));
  // Banks are counted once each, over the items before and after the window too, and only if an
  // amount isn't zero. Rows of 100 and 50 for one bank and 0 for another give 1.
  const native = byCurrency(items).map(([currency, own]) => ({
    currency,
    banks: new Set(own.filter(({ amount }) => !amount.isZero()).map(({ bankId }) => bankId)).size,
    ...buildSeries(own, startMonth, endMonth),
  }));

  const toLira = liraConverter(input.rateTable, input.asOf);
  // A zero is converted as TRY, so a row of 0 in a currency without a rate can't hold up the whole
  // lira series.
  const priced = items.map((item) => ({
    item,
    lira: toLira(item.amount, item.amount.isZero() ? 'TRY' : item.currency),
  }));
  const missingCurrencies = orderedCurrencies(
    priced.flatMap(({ item, lira }) => (lira.value ? [] : item.currency)),
  );
  // One unpriced item is enough, even outside the window. With 1,000 TRY and 50 EUR without a
  // rate, the series by currency show both amounts, while the lira series shows no value at all,
  // not 1,000.
  if (missingCurrencies.length) {
    const error = `${missingCurrencies.join(', ')} manuel komisyon için güncel TCMB satış kuru bekleniyor; TL karşılığı hesaplanmadı.`;
    const none = missing(
      error,
      [],
      missingCurrencies.map((currency) => `${currency} kuru`),
      'para',
    );
    const tryEquivalent = { months: {}, before: none, after: none, total: none };
    return { byCurrency: native, tryEquivalent, missingCurrencies, error };
  }
  // Each item has a value here, since the branch above has returned otherwise. With asOf in March,
  // a USD item of February is an estimate; one of March is so only if its rate is.
  const converted = priced.map(({ item, lira }) => ({
    month: item.month,
    amount: lira.value ?? ZERO,
    sources: [...item.sources, ...lira.sources],
    // An earlier month's cost its own day's rate, not today's.
    estimated: lira.status === 'tahmini' || (item.currency !== 'TRY' && item.month < monthOf(input.asOf)),
  }));
  return {
    byCurrency: native,
    tryEquivalent: buildSeries(converted, startMonth, endMonth),
    missingCurrencies,
    error: '',
  };
}
