/*
 * Turns amounts into lira at the rate for a date and says how reliable the result is. A converter
 * remembers the lookup for each currency, and atRate turns lookup and amount into an exact,
 * estimated or missing figure. sumTry runs its items through one such converter, merges their
 * sources and gives the total the weakest status that applies: missing before partial, partial
 * before estimated.
 */
import { type Decimal, toMoney, ZERO } from '../money/decimal.ts';
import { estimated, type Figure, figure, missing, partial } from '../money/figure.ts';
import { mergeSources } from '../money/merge-sources.ts';
import type { SourceRef } from '../money/source-ref.ts';
import { findRate, type RateLookup, type RateOptions, type RateTableRow, rateSource } from './rate-lookup.ts';

/** The value of an amount in lira on a date. */
export function convert(
  amount: Decimal,
  currency: string,
  table: readonly RateTableRow[],
  date: string,
  options: RateOptions = {},
): Figure {
  // Builds a converter for a single use; for several amounts on one date, keep one from
  // liraConverter so that its lookups are shared.
  return liraConverter(table, date, options)(amount, currency);
}

export type LiraConverter = (amount: Decimal, currency: string) => Figure;

/** Converts many amounts on one date; each currency's rate is looked up once. */
export function liraConverter(
  table: readonly RateTableRow[],
  date: string,
  options: RateOptions = {},
): LiraConverter {
  // A null is stored too, and the test below is has and not get, so a currency without a rate is
  // searched for once.
  const lookups = new Map<string, RateLookup | null>();
  return (amount, currency) => {
    // Lira needs no rate and therefore adds no source.
    if (currency === 'TRY') return figure(toMoney(amount), [], { unit: 'para' });
    if (!lookups.has(currency)) lookups.set(currency, findRate(table, currency, date, options));
    return atRate(amount, currency, lookups.get(currency), date, options);
  };
}

function atRate(
  amount: Decimal,
  currency: string,
  lookup: RateLookup | null | undefined,
  date: string,
  options: RateOptions,
): Figure {
  if (!lookup)
    return missing(
      `${currency} için ${date} tarihinde kullanılabilir kur bulunamadı; TL karşılığı hesaplanmadı.`,
      [],
      [`${currency} kuru`],
      'para',
    );
  // Each amount goes through toMoney by itself, so sumTry adds up the converted values and not
  // unrounded products.
  const value = toMoney(amount.times(lookup.rate));
  const sources = [rateSource(lookup, currency, options.rateField)];
  if (lookup.exact) return figure(value, sources, { unit: 'para' });
  const { row, targetDate } = lookup;
  // The rate used can lie on either side of the target date, and the note has to say which; the
  // dates are compared as text.
  const note =
    row.rateDate > targetDate
      ? `${currency} kuru ${row.rateDate} tarihi için elle girilmiştir; daha yeni bir kur olmadığından bu kur kullanıldı.`
      : `${currency} kuru ${row.rateDate} tarihlidir; ${targetDate} tarihli kur yayımlanmadığı için en yakın önceki kur kullanıldı.`;
  return estimated(value, sources, note, 'para');
}

export interface ConversionItem {
  currency: string;
  amount: Decimal;
  sources: readonly SourceRef[];
  /** The name under which an item without a known amount is reported as missing. */
  unknown?: string;
  /** The amount itself is an estimate. */
  estimated?: boolean;
}

/** The sum of amounts in several currencies in lira; without the rate of one of them there is no sum. */
export function sumTry(
  items: readonly ConversionItem[],
  table: readonly RateTableRow[],
  date: string,
  options?: RateOptions,
): Figure {
  // An item with a name in this field is left out of the sum whatever its amount says; it
  // contributes its sources and that name.
  const unknown = items.filter((item) => item.unknown !== undefined);
  const converted = convertItems(items, liraConverter(table, date, options));
  // Known items with a zero amount were filtered out before, so their sources do not appear.
  const sources = mergeSources([
    ...converted.flatMap(({ item }) => item.sources),
    ...converted.flatMap(({ lira }) => lira.sources),
    ...unknown.flatMap((item) => item.sources),
  ]);

  // A value of zero is still a Decimal object and passes; only a figure without a value counts as
  // unpriced.
  const unpriced = converted.filter(({ lira }) => !lira.value).map(({ item }) => item.currency);
  if (unpriced.length) {
    // Two USD items without a rate are reported once, and sorting makes the message independent of
    // the order of the items.
    const currencies = [...new Set(unpriced)].sort();
    return missing(
      `Kur eksik olduğu için TL karşılığı hesaplanmadı: ${currencies.join(', ')} kuru bekleniyor.`,
      sources,
      currencies.map((currency) => `${currency} kuru`),
      'para',
    );
  }
  // Starting from ZERO, an empty list or one with nothing but zero amounts gives a total of 0 and
  // not a missing figure.
  const total = converted.reduce((sum, { lira }) => sum.plus(lira.value ?? ZERO), ZERO);
  const names = [...new Set(unknown.flatMap((item) => item.unknown ?? []))];
  if (names.length) return partial(total, sources, names, 'para');
  // One estimated amount or one rate from another day is enough to make the whole total an
  // estimate.
  if (converted.some(({ item, lira }) => item.estimated || lira.status === 'tahmini'))
    return estimated(
      total,
      sources,
      'TL karşılığı en yakın önceki kurla veya tahmini kalemlerle hesaplandı.',
      'para',
    );
  return figure(total, sources, { unit: 'para' });
}

/** The items with a known amount, each with its value in lira; zero needs no rate. */
const convertItems = (
  items: readonly ConversionItem[],
  toLira: LiraConverter,
): { item: ConversionItem; lira: Figure }[] =>
  items
    .filter(({ unknown, amount }) => unknown === undefined && !amount.isZero())
    .map((item) => ({ item, lira: toLira(item.amount, item.currency) }));
