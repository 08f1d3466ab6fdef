import { compareText } from '../text/folding.ts';

/** The currencies that lists name first, in their order. */
export const MAIN_CURRENCIES: readonly string[] = ['TRY', 'USD', 'EUR'];

/** The lira, the dollar and the euro, then the others by their codes. */
export function compareCurrency(a: string, b: string): number {
  const rank = (code: string) =>
    MAIN_CURRENCIES.includes(code) ? MAIN_CURRENCIES.indexOf(code) : MAIN_CURRENCIES.length;
  return rank(a) - rank(b) || compareText(a, b);
}

/** Each currency once, in the order of lists. */
export const orderedCurrencies = (codes: Iterable<string>): string[] =>
  [...new Set(codes)].sort(compareCurrency);

/** The items of each currency, in the order of lists. */
export const byCurrency = <Item extends { currency: string }>(items: readonly Item[]): [string, Item[]][] =>
  [...Map.groupBy(items, (item) => item.currency)].sort(([a], [b]) => compareCurrency(a, b));
