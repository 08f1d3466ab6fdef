import { readNumber } from '../sheets/list-cells.ts';
import { CURRENCY_WORDS, currenciesIn, withoutCurrencies } from '../sheets/money-cell.ts';
import { type Cell, cellText, type Row } from '../sheets/sheet.ts';
import { foldChars, foldText } from '../text/folding.ts';

/** Folded headings of the column that tells each row's currency. */
export const CURRENCY_HEADINGS: readonly string[] = [
  'para birimi',
  'para cinsi',
  'para',
  'pb',
  'doviz cinsi',
  'doviz turu',
  'doviz tipi',
  'doviz kodu',
  'doviz adi',
  'currency',
  'ccy',
];

/** Some currency other than the lira; which one stands elsewhere, or only the user knows. */
export const FOREIGN = 'doviz';
const FOREIGN_WORDS = /^(doviz\p{L}*|dvz|dov)$/u;

/** What headings call the books' own currency; in a title it may be part of a name. */
const OWN = /\byerel\b/g;

/** The one currency that a heading names: "Tutar (TL)", "$ Borç", "Bakiye (ABD Doları)". */
export function currencyOfHeading(heading: string): string | null {
  const named = new Set(currenciesIn(heading));
  if (foldText(heading).match(OWN)) named.add('TRY');
  const [code = null, another] = named;
  return another ? null : code;
}

/** Nobody is called so. */
const TITLE_CODES = /\b(?:tl|try|usd|eur|gbp)\b/g;
/** "Euro Cam" is a company: a currency's name counts where it ends its part of the title, or a list's own words follow. */
const LISTED =
  '(?:dbs|fatura|akreditif|ithalat|ihracat|vesaik|odeme|borc|kredi|banka|limit|risk|liste|tutar|bakiye|cins|olarak|uzerinden|dir|dur)';
const TITLE_NAMES = Array.from(
  CURRENCY_WORDS,
  ([name, code]) => [new RegExp(`\\b${name}(?= ${LISTED}|$)`), code] as const,
);
const IS_SUM = /\d[.,]\d{3}(?!\d)|\d,\d/;

/** The one currency that the texts above a table name for all of it: "DBS Faturaları (TL)", "Para Birimi: ABD Doları". */
export function currencyOfTitles(titles: readonly string[]): string | null {
  const parts = titles
    .flatMap((title) => title.split(/[()[\]:;/|\n–-]/))
    .filter((part) => !IS_SUM.test(part));
  const found = parts.flatMap((part) => {
    const text = foldText(part);
    return [
      ...currenciesIn(part.replace(/[^₺$€£]/g, '')),
      ...(text.match(TITLE_CODES) ?? []).flatMap((word) => CURRENCY_WORDS.get(word) ?? []),
      ...TITLE_NAMES.flatMap(([name, code]) => (name.test(text) ? [code] : [])),
    ];
  });
  const [code = null, another] = new Set(found);
  return another ? null : code;
}

/** The folded heading without its currency, which is no part of what it names. */
export const headingWithoutCurrency = (heading: string): string =>
  withoutCurrencies(heading).replace(OWN, '').trim();

const isForeignWord = (heading: string) =>
  foldText(heading)
    .split(' ')
    .some((word) => FOREIGN_WORDS.test(word));

/** How little a heading speaks of lira, in which the books are kept: beside it stand other currencies and quantities. */
export function liraDoubt(heading: string): number {
  const currency = currencyOfHeading(heading);
  if (currency === 'TRY' && !/raporlama|miktar/.test(foldText(heading))) return 0;
  const isOther = /karsilig|raporlama|miktar/.test(foldText(heading)) || isForeignWord(heading);
  return isOther || currency ? 2 : 1;
}

/** A currency's code, `FOREIGN`, or null where nothing tells. */
export type ColumnCurrency = string | null;

export const namedCurrency = (heading: string): ColumnCurrency =>
  currencyOfHeading(heading) ?? (isForeignWord(heading) ? FOREIGN : null);

/** Whether a heading is that of an exchange rate. */
export const isRate = (heading: string) =>
  /(?<!\bbag[ -])\b(kur|kuru|parite|paritesi)\b/.test(foldChars(heading));

const COMPARED_ROWS = 200;
/** A rate may be printed with two digits, and an amount was rounded. */
const RATE_ERROR = 0.005;
const MOST_ERROR = 0.001;

/** Whether one column times the rate is the other, in most of the rows that have all three. */
export function isConverted(rows: readonly Row[], from: number, rate: number, into: number): boolean {
  let [told, proven] = [0, 0];
  for (const row of rows) {
    const [amount, price, lira] = [from, rate, into].map((column) => readNumber(row[column]).value?.abs());
    // What is in lira already has the rate 1, which tells nothing.
    if (!amount?.gt(0) || !price?.gt(0) || !lira?.gt(0) || price.eq(1)) continue;
    told++;
    const error = amount.times(RATE_ERROR).plus(0.01);
    const most = lira.times(MOST_ERROR).plus(0.01);
    if (
      amount
        .times(price)
        .minus(lira)
        .abs()
        .lte(error.lt(most) ? error : most)
    )
      proven++;
  }
  return proven * 2 > told;
}

/** The column that holds a foreign one's amounts in lira, whatever it is called: the rate beside them proves it. */
export function convertedInto(headings: readonly Cell[], from: number, below: readonly Row[]): number | null {
  const columns = [...headings.keys()].filter((column) => column !== from);
  const rates = columns.filter((column) => isRate(cellText(headings[column])));
  const rows = below.slice(0, COMPARED_ROWS);
  const into = columns.find((column) =>
    rates.some((rate) => rate !== column && isConverted(rows, from, rate, column)),
  );
  return into ?? null;
}

/**
 * In which currency each of the amount columns is. Where a rate stands beside them, arithmetic decides; else what the
 * headings name, and beside a column in another currency the plain ones are in lira.
 */
export function columnCurrencies(
  headings: readonly Cell[],
  amounts: readonly number[],
  below: readonly Row[],
): ReadonlyMap<number, ColumnCurrency> {
  const texts = Array.from(headings, cellText);
  const found = new Map(amounts.map((column) => [column, namedCurrency(texts[column] ?? '')]));
  const plain = amounts.filter((column) => !found.get(column));
  const rows = below.slice(0, COMPARED_ROWS);
  const rates = [...texts.keys()].filter((column) => !found.has(column) && isRate(texts[column] ?? ''));
  for (const rate of rates)
    for (const from of amounts)
      for (const into of amounts) {
        if (from === into || !isConverted(rows, from, rate, into)) continue;
        const named = found.get(from);
        found.set(from, named && named !== 'TRY' ? named : FOREIGN);
        found.set(into, 'TRY');
      }
  // Headings that name no currency mean the same one.
  const [common, another] = new Set(plain.flatMap((column) => found.get(column) ?? []));
  const besideForeign = [...found.values()].some((currency) => currency && currency !== 'TRY') ? 'TRY' : null;
  const ofPlain = another ? null : (common ?? besideForeign);
  for (const column of plain) found.set(column, found.get(column) ?? ofPlain);
  return found;
}

/** Whether a column may hold amounts in a currency; one of which nothing tells may hold any. */
export const mayHold = (column: ColumnCurrency | undefined, currency: string): boolean =>
  !column || column === currency || (column === FOREIGN && currency !== 'TRY');
