// A meal card's firm pays for the meals of a month, or of some days, at once and keeps its share of them.
import { monthOf } from '../../../../dates/months.ts';
import { OF_MEAL_CARDS } from '../kinds/words.ts';
import { apart, isSales, type ListedEntry, PAID_WITHIN_DAYS, textOf } from './listed-entries.ts';
import type { DaysCards } from './sold-by-cards.ts';

const MOST_KEPT = 0.15;
/** Its share has one decimal, with its VAT or without: by chance hardly any sum comes to that. */
const RATE = 1000;

const isPaidFor = (wholeMinor: number, paidMinor: number): boolean => {
  const rate = Math.round((1 - paidMinor / wholeMinor) * RATE);
  return (
    rate > 0 &&
    rate <= MOST_KEPT * RATE &&
    Math.abs(Math.round((wholeMinor * (RATE - rate)) / RATE) - paidMinor) <= 1
  );
};

/** What the meals of a month, and those of each run of days before a payment, came to. */
function sumsFor(paid: ListedEntry, meals: readonly DaysCards[]): number[] {
  const isNear = ({ day }: DaysCards) => apart({ entryDate: day }, paid) <= PAID_WITHIN_DAYS;
  const months = [...Map.groupBy(meals, ({ day }) => monthOf(day)).values()].filter((own) =>
    own.some(isNear),
  );
  const before = meals
    .filter((one) => isNear(one) && one.day <= paid.entryDate)
    .toSorted((one, other) => one.day.localeCompare(other.day));
  const runs = before.flatMap((_, from) =>
    before.slice(from).map((_one, more) => before.slice(from, from + more + 1)),
  );
  return [...months, ...runs].map((some) => some.reduce((sum, { amountMinor }) => sum + amountMinor, 0));
}

/** What was kept of the payments, where no bill of such a firm tells it. */
export function keptOfMeals(
  money: readonly ListedEntry[],
  others: readonly ListedEntry[],
  meals: readonly DaysCards[],
): number {
  const isOfFirm = (entry: ListedEntry) => OF_MEAL_CARDS.test(textOf(entry));
  const ofFirms = money.filter((entry) => isOfFirm(entry) && isSales(entry));
  if ([...money, ...others].some((entry) => isOfFirm(entry) && !isSales(entry))) return 0;
  const ofCards = [...Map.groupBy(meals, ({ meal }) => meal).values()];
  return ofFirms.reduce((sum, paid) => {
    const sums = ofCards.flatMap((own) => sumsFor(paid, own));
    const whole = sums.includes(paid.amountMinor)
      ? paid.amountMinor
      : sums.find((minor) => isPaidFor(minor, paid.amountMinor));
    return sum + (whole ?? paid.amountMinor) - paid.amountMinor;
  }, 0);
}
