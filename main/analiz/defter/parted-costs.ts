// Costs of which the law deducts a part: the rest stands beside them as an expense that lowers no profit.
import type { BookEngineEntry } from '#engine/analiz/books/records.ts';
import { monthOf } from '#shared/dates/months.ts';
import { type Decimal, ONE, ZERO } from '#shared/money/decimal.ts';
import { monthNames } from '#shared/sirket/periods/fiscal-year.ts';

/** Whoever parts an amount may round it to the lira. */
const ROUNDED = 0.01;

/** "Ocak, Mart" */
export const monthsOf = (entries: readonly BookEngineEntry[]): string =>
  [...new Set(entries.map(({ date }) => monthOf(date)))]
    .sort()
    .map((month) => monthNames({ startDate: month, endDate: month }))
    .join(', ');

const sumOf = (entries: readonly BookEngineEntry[]): Decimal =>
  entries.reduce((sum, { amount }) => sum.plus(amount), ZERO);

/**
 * The costs of those months that stand in them whole. What was only added beside a whole cost is too little to be the rest
 * of it; the rest of several months may be booked at their end.
 */
export function unpartedCosts(
  costs: readonly BookEngineEntry[],
  rests: readonly BookEngineEntry[],
  share: Decimal,
): BookEngineEntry[] {
  const restOf = (amount: Decimal) => amount.times(ONE.minus(share)).div(share);
  const isOfWhole = (rest: Decimal, amount: Decimal) => {
    const added = amount.times(ONE.minus(share));
    return rest.minus(added).abs().lte(added.times(ROUNDED));
  };
  let whole: BookEngineEntry[] = [];
  let lacking = ZERO;
  for (const month of [...new Set([...costs, ...rests].map(({ date }) => monthOf(date)))].sort()) {
    const isOfMonth = ({ date }: BookEngineEntry) => monthOf(date) === month;
    const [left, taken] = [costs.filter(isOfMonth), rests.filter(isOfMonth)];
    const missing = restOf(sumOf(left)).minus(sumOf(taken));
    // Beside a car's parted fuel there may be that of a van: only the very part of a whole cost was merely added to it.
    const isParted =
      taken.length > 0 &&
      missing.gt(0) &&
      !isOfWhole(sumOf(taken), sumOf(left)) &&
      !taken.some((rest) => left.some(({ amount }) => isOfWhole(rest.amount, amount)));
    if (!isParted && missing.gt(0)) whole.push(...left);
    if (!isParted) lacking = lacking.plus(missing);
    if (lacking.lte(restOf(sumOf(whole)).times(ROUNDED))) [whole, lacking] = [[], ZERO];
  }
  return whole;
}
