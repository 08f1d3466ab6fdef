// How lists name a currency: as its sign, its code or its name, alone, in a heading or beside an amount.
import { CURRENCY_NAMES } from '../money/currency-names.ts';
import { foldText } from '../text/folding.ts';
import { type Cell, cellText } from './sheet.ts';

const SIGNS: Readonly<Record<string, string>> = { '₺': 'TRY', $: 'USD', '€': 'EUR', '£': 'GBP' };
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
  ['dolar', 'USD'],
  ['amerikan dolari', 'USD'],
  ['avro', 'EUR'],
  ['sterlin', 'GBP'],
  ['frank', 'CHF'],
]);
/** Within a text they may end another currency's name. */
const ALONE: Readonly<Record<string, string>> = { ...SIGNS, dolari: 'USD', sterlini: 'GBP' };
const LONGEST_FIRST = [...CURRENCY_WORDS.keys()].sort((a, b) => b.length - a.length);
const ANY_WORD = new RegExp(`\\b(?:${LONGEST_FIRST.join('|')})\\b`, 'g');

/** The currency whose sign, code or name a cell is, and nothing else. */
export function currencyCalled(cell: Cell): string | null {
  const text = cellText(cell);
  if (text.length > (LONGEST_FIRST[0]?.length ?? 0)) return null;
  const folded = foldText(text) || text;
  return CURRENCY_WORDS.get(folded) ?? ALONE[folded] ?? null;
}

/** Each currency that a text names once. */
export const currenciesIn = (text: string): ReadonlySet<string> =>
  new Set([
    ...Array.from(text, (sign) => SIGNS[sign] ?? []).flat(),
    ...(foldText(text).match(ANY_WORD) ?? []).flatMap((word) => CURRENCY_WORDS.get(word) ?? []),
  ]);

/** The folded text without the currencies that it names. */
export const withoutCurrencies = (text: string): string =>
  foldText(text).replace(ANY_WORD, '').replace(/\s+/g, ' ').trim();

const AMOUNT = /^(\D*)(\d(?:[\d.,'’\s]*\d)?)(\D*)$/;
const NAME = /[\p{L}₺$€£]+(?: \p{L}+)*/u;

/** "€500", "500 EURO", "CHF 500,00": the amount alone, and the currency that stands before or behind it. */
export function moneyCell(cell: Cell): { amount: Cell; currency: string | null } {
  const plain = { amount: cell, currency: null };
  if (typeof cell !== 'string') return plain;
  const [, before = '', digits, behind = ''] = AMOUNT.exec(cell) ?? [];
  const names = [before, behind].flatMap((part) => NAME.exec(part)?.[0] ?? []);
  const [currency, another] = new Set(names.map(currencyCalled));
  // "500,00-EUR": a minus or a mere dash.
  if (!digits || !currency || another !== undefined || /^[-–]\p{L}/u.test(behind)) return plain;
  return { amount: before.replace(NAME, '') + digits + behind.replace(NAME, ''), currency };
}

/** The currency other than the lira that an amount's own cell names. */
export function foreignCurrencyIn(cell: Cell): string | null {
  const { currency } = moneyCell(cell);
  return currency === 'TRY' ? null : currency;
}
