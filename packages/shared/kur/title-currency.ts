import { cellText, type Row } from '../sheets/sheet.ts';
import { foldChars, foldText } from '../text/folding.ts';
import { currencyOfHeading } from './heading-currency.ts';

/** "USD Hareketleri", "Döviz Cinsi: EUR": alone in its row, above the movements in that currency. */
export function currencyOfSection(row: Row): string | null {
  const [only = '', another] = row.flatMap((cell) => cellText(cell) || []);
  const isHeading =
    /^((doviz|para) ?(cinsi|turu|birimi)? )?(tl|try|usd|eur|gbp|dolar|euro|avro|sterlin)( (hareket|kasa|hesa[bp]|ekstre|cari|bakiye|fatura|satis|alis|liste)\w*)*$/;
  return another === undefined && isHeading.test(foldText(only)) ? currencyOfHeading(only) : null;
}

const CURRENCY = '(usd|eur|gbp|chf|dolar|euro|avro|sterlin)';
const TITLED_CURRENCY = [
  `^[^(]*\\((?:[^)]{0,20} )?${CURRENCY}\\)`,
  `\\b(?:para birimi|dovizi?(?: cinsi| turu| kodu)?|currency)\\b\\W*${CURRENCY}\\b`,
  `\\b${CURRENCY} (?:olarak|cinsinden|uzerinden|bazinda|bazli)\\b`,
].map((pattern) => new RegExp(pattern));

/** "Cari Ekstre (EUR)", "Para Birimi: USD": the currency of all amounts below. */
export function currencyOfTitle(title: readonly Row[]): string | null {
  for (const row of title) {
    const text = row.map((cell) => foldChars(cellText(cell))).join(' ');
    const name = TITLED_CURRENCY.map((pattern) => pattern.exec(text)?.[1]).find(Boolean);
    const currency = currencyOfSection(row) ?? (name ? currencyOfHeading(name) : null);
    if (currency && currency !== 'TRY') return currency;
  }
  return null;
}
