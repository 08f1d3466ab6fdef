/*
 * Splits amounts by month into those before, in and after a window, and sums each part. The total
 * is summed from the items themselves and so covers all three parts. Nothing here looks at
 * currencies, so each call must get amounts of one currency.
 */
import { sumItems } from '../../money/bucket.ts';
import type { Decimal } from '../../money/decimal.ts';
import type { Figure } from '../../money/figure.ts';
import type { SourceRef } from '../../money/source-ref.ts';
import { placeMonth } from '../risk/allocation.ts';

export interface SeriesItem {
  month: string;
  amount: Decimal;
  sources: readonly SourceRef[];
  estimated?: boolean;
}

export interface MonthSeries extends Record<'before' | 'after' | 'total', Figure> {
  /** Only the months of the window that have an item. */
  months: Record<string, Figure>;
}

export function buildSeries(
  items: readonly SeriesItem[],
  startMonth: string,
  endMonth?: string | null,
): MonthSeries {
  // A part without items is absent from the grouping, hence the empty lists.
  const {
    oncesi = [],
    ay = [],
    sonrasi = [],
  } = Object.groupBy(items, ({ month }) => placeMonth(month, { startMonth, endMonth }));
  const months = Map.groupBy(ay, ({ month }) => month);
  return {
    months: Object.fromEntries(
      [...months.keys()].sort().map((month) => [month, sumItems(months.get(month) ?? [])]),
    ),
    before: sumItems(oncesi),
    after: sumItems(sonrasi),
    total: sumItems(items),
  };
}
