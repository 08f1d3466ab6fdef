import { foldText } from '../text/folding.ts';
import { KNOWN_CURRENCIES } from './currencies.ts';

const CURRENCY_WORDS: Readonly<Record<string, string>> = {
  tl: 'TRY',
  lira: 'TRY',
  dolar: 'USD',
  avro: 'EUR',
};

const codeOf = (word: string): string | undefined => {
  const code = CURRENCY_WORDS[word] ?? word.toUpperCase();
  return KNOWN_CURRENCIES.includes(code) ? code : undefined;
};

/** The one currency that a heading names: "Tutar (TL)". */
export function currencyOfHeading(heading: string): string | null {
  const [code = null, another] = new Set(
    foldText(heading)
      .split(' ')
      .flatMap((word) => codeOf(word) ?? []),
  );
  return another ? null : code;
}

/** The folded heading without its currency, which is no part of what it names. */
export const headingWithoutCurrency = (heading: string): string =>
  foldText(heading)
    .split(' ')
    .filter((word) => !codeOf(word))
    .join(' ');

/** How little a heading speaks of lira, in which the books are kept: beside it stand other currencies and quantities. */
export function liraDoubt(heading: string): number {
  const currency = currencyOfHeading(heading);
  const isOther = /doviz|dvz|karsilig|raporlama|miktar/.test(foldText(heading));
  if (isOther || (currency && currency !== 'TRY')) return 2;
  return currency ? 0 : 1;
}
