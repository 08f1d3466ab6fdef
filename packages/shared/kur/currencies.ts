import { compareText } from '../text/folding.ts';

/** The currencies of the central bank's bulletin, and the lira. */
const CURRENCY_NAMES: Readonly<Record<string, string>> = {
  TRY: 'Türk lirası',
  USD: 'ABD doları',
  EUR: 'Euro',
  GBP: 'İngiliz sterlini',
  CHF: 'İsviçre frangı',
  JPY: 'Japon yeni',
  AED: 'Birleşik Arap Emirlikleri dirhemi',
  AUD: 'Avustralya doları',
  AZN: 'Azerbaycan manatı',
  BGN: 'Bulgar levası',
  CAD: 'Kanada doları',
  CNY: 'Çin yuanı',
  DKK: 'Danimarka kronu',
  KRW: 'Güney Kore wonu',
  KWD: 'Kuveyt dinarı',
  KZT: 'Kazakistan tengesi',
  NOK: 'Norveç kronu',
  PKR: 'Pakistan rupisi',
  QAR: 'Katar riyali',
  RON: 'Rumen leyi',
  RUB: 'Rus rublesi',
  SAR: 'Suudi Arabistan riyali',
  SEK: 'İsveç kronu',
  XDR: 'Özel çekme hakkı',
};

export const FOREIGN_CURRENCIES = Object.keys(CURRENCY_NAMES).filter((code) => code !== 'TRY');

export const currencyName = (code: string): string => CURRENCY_NAMES[code] ?? code;

/** The currencies of which the top bar tells the rate, in its order. */
export const FX_STRIP_CURRENCIES: readonly string[] = ['USD', 'EUR', 'GBP'];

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
