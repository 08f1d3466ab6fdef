// How lists name a currency: as its sign, its code or its name, alone, in a heading or beside an amount.
import { CURRENCY_NAMES } from '../money/currency-names.ts';
import { foldText } from '../text/folding.ts';
import { type Cell, cellText, type Row } from './sheet.ts';

const SIGNS: Readonly<Record<string, string>> = { '₺': 'TRY', $: 'USD', '€': 'EUR', '£': 'GBP' };
const ANY_SIGN = new RegExp(`[${Object.keys(SIGNS).join('')}]`, 'g');
/** Folded, as codes and names are. */
export const CURRENCY_WORDS: ReadonlyMap<string, string> = new Map([
  ...Object.entries(CURRENCY_NAMES).flatMap(([code, name]) => [
    [foldText(code), code] as const,
    [foldText(name), code] as const,
  ]),
  ['tl', 'TRY'],
  ['ytl', 'TRY'],
  ['trl', 'TRY'],
  ['lira', 'TRY'],
  ['turk lira', 'TRY'],
  ['turk parasi', 'TRY'],
  ['turkish lira', 'TRY'],
  ['yeni turk lirasi', 'TRY'],
  ['dolar', 'USD'],
  ['amerikan dolari', 'USD'],
  ['avro', 'EUR'],
  ['sterlin', 'GBP'],
  ['frank', 'CHF'],
]);
/** Within a text they may be a part of another name. */
const ALONE: Readonly<Record<string, string>> = {
  ...SIGNS,
  't l': 'TRY',
  yerel: 'TRY',
  'yerel para': 'TRY',
  'yerel para birimi': 'TRY',
  dolari: 'USD',
  dollar: 'USD',
  'us dollar': 'USD',
  sterlini: 'GBP',
};
/** Folded: "Frank" may be a customer, "Cad" a street. */
export const MAY_BE_NAME = /\b(?:frank|cad|sar|ron|nok)\b/g;
const LONGEST_FIRST = [...CURRENCY_WORDS.keys()].sort((a, b) => b.length - a.length);
/** "USD - ABD Doları" */
const LONGEST = (LONGEST_FIRST[0]?.length ?? 0) + ' - USD'.length;
/** Of folded texts. */
export const CURRENCY_NAMED = LONGEST_FIRST.join('|');
const ANY_WORD = new RegExp(`\\b(?:${CURRENCY_NAMED})\\b`, 'g');

/** The currency whose sign, code or name a cell is, and nothing else: "€", "EUR", "Euro (EUR)". */
export function currencyCalled(cell: Cell): string | null {
  const text = cellText(cell);
  if (!text || text.length > LONGEST) return null;
  const folded = foldText(text) || text;
  const known = CURRENCY_WORDS.get(folded) ?? ALONE[folded];
  if (known) return known;
  const [code = null, another] = withoutCurrencies(text) ? [] : currenciesIn(text);
  return another ? null : code;
}

/** Also what no list of countries' currencies has: metals, and the yuan that is traded abroad. */
const ALL_CODES: ReadonlySet<string> = new Set([
  ...Intl.supportedValuesOf('currency'),
  'XAU',
  'XAG',
  'XPT',
  'XPD',
  'CNH',
]);
const OTHER_NAMES =
  /\b(?:yens?|(?:dol+ar|kron[ae]?|koruna|fran[ckg]|peso|riyal|rial|ruble|rupi|rupee|dirh[ae]m|dinar|denar|manat|leva?|le[kuy]|zlot[iy]|forint|pound|yuan|renminbi|rmb|won|tenge|lari|dram|som|grivna|hryvnia|shekel|sekel|real|rand|baht|ringgit|rupiah|kuna|silin|shilling|altin|gold)(?:s?[iu]|s)?|(?:misir|suriye|lubnan|sudan) lirasi)\b/;
/** "Döviz", "YP", "Diğer": not which one. */
const SOME_CURRENCY = /^(?:(?:yabanci|foreign)\b.*|doviz(?:li)?|dvz|yp|fx|efektif|diger|other)$/;

/** A currency that the central bank doesn't quote: "PLN", "Polonya Zlotisi". "Yok" and "Nakit" are none. */
export const isOtherCurrency = (text: string): boolean =>
  ALL_CODES.has(text.toUpperCase()) || OTHER_NAMES.test(foldText(text));

/**
 * What a column of currencies says of a row's amounts: nothing, a code, or as it stands there what else is no lira: one
 * that isn't quoted, "Döviz", "EUR/TL".
 */
export function statedCurrency(cell: Cell): string | null {
  const text = cellText(cell);
  const isForeign = () =>
    isOtherCurrency(text) ||
    SOME_CURRENCY.test(foldText(text)) ||
    [...currenciesIn(text)].some((code) => code !== 'TRY');
  return currencyCalled(cell) ?? (isForeign() ? text : null);
}

/** Of "--" and "-" nothing is left when they are folded. */
const NO_CURRENCY = /^(?:yok|yoktur|hayir|0)?$/;

/** The column that names nothing but currencies, whatever its heading is, and holds none of the `known` fields. */
export function currencyColumn(
  rows: readonly Row[],
  known: Readonly<Record<string, number | undefined>>,
): number | undefined {
  // A customer called "Frank" is none.
  const [some, others] = [new Set<number>(), new Set(Object.values(known))];
  for (const row of rows)
    for (const [column, cell] of row.entries())
      if (currencyCalled(cell)) some.add(column);
      else if (!NO_CURRENCY.test(foldText(cellText(cell))) && !statedCurrency(cell)) others.add(column);
  return [...some].find((column) => !others.has(column));
}

/** Each currency that a text names once. */
export const currenciesIn = (text: string): ReadonlySet<string> =>
  new Set([
    ...(text.match(ANY_SIGN) ?? []).flatMap((sign) => SIGNS[sign] ?? []),
    ...(foldText(text).match(ANY_WORD) ?? []).flatMap((word) => CURRENCY_WORDS.get(word) ?? []),
  ]);

/** The folded text without the currencies that it names. */
export const withoutCurrencies = (text: string): string =>
  foldText(text).replace(ANY_WORD, '').replace(/\s+/g, ' ').trim();

const AMOUNT = /^(\D*)(\d(?:[\d.,'’\s]*\d)?)(\D*)$/;
/** "500-EUR" is no debt. */
const DASH = /^[-–—](?=[\p{L}€$£₺])/u;
const NAME = /[\p{L}₺$€£]+(?: \p{L}+)*/u;

/** "€500", "500 EURO", "CHF 500,00": the amount alone, and the currency that stands before or behind it. */
export function moneyCell(cell: Cell): { amount: Cell; currency: string | null } {
  const plain = { amount: cell, currency: null };
  if (typeof cell !== 'string') return plain;
  const [, before = '', digits, behind = ''] = AMOUNT.exec(cell) ?? [];
  const names = [before, behind].flatMap((part) => NAME.exec(part)?.[0] ?? []);
  const [currency, another] = new Set(names.map(currencyCalled));
  if (!digits || !currency || another !== undefined) return plain;
  return { amount: before.replace(NAME, '') + digits + behind.replace(DASH, '').replace(NAME, ''), currency };
}

/** The currency other than the lira that an amount's own cell names. */
export function foreignCurrencyIn(cell: Cell): string | null {
  const { currency } = moneyCell(cell);
  return currency === 'TRY' ? null : currency;
}
