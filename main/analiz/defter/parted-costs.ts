// Costs of which the law deducts a part: the rest stands beside them as an expense that lowers no profit.
import type { BookEngineEntry } from '#engine/analiz/books/records.ts';
import { monthOf } from '#shared/dates/months.ts';
import { type Decimal, ONE, ZERO } from '#shared/money/decimal.ts';
import { monthNames } from '#shared/sirket/periods/quarter-names.ts';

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
 * The costs of those months that stand in them whole. What was only added beside a whole cost is its very part. Any other rest
 * is that of a car's costs, beside which there may be a van's; unless it fits those of its month, it may be of earlier ones, too.
 */
export function unpartedCosts(
  costs: readonly BookEngineEntry[],
  rests: readonly BookEngineEntry[],
  share: Decimal,
): BookEngineEntry[] {
  const isPart = (rest: Decimal, part: Decimal) => rest.minus(part).abs().lte(part.times(ROUNDED));
  const addedTo = (amount: Decimal) => amount.times(ONE.minus(share));
  const restOf = (amount: Decimal) => addedTo(amount).div(share);
  let whole: BookEngineEntry[] = [];
  for (const month of [...new Set([...costs, ...rests].map(({ date }) => monthOf(date)))].sort()) {
    const isOfMonth = ({ date }: BookEngineEntry) => monthOf(date) === month;
    const [left, taken] = [costs.filter(isOfMonth), rests.filter(isOfMonth)];
    const open = [...whole, ...left];
    const areOwn =
      isPart(sumOf(taken), restOf(sumOf(left))) ||
      taken.every((rest) => left.some(({ amount }) => isPart(rest.amount, restOf(amount))));
    const isAdded =
      !areOwn &&
      ([left, open].some((some) => isPart(sumOf(taken), addedTo(sumOf(some)))) ||
        taken.some((rest) => left.some(({ amount }) => isPart(rest.amount, addedTo(amount)))));
    if (!taken.length || isAdded) whole = open;
    else if (!areOwn) whole = [];
  }
  return whole;
}
