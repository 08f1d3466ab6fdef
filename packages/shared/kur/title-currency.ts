import { CURRENCY_NAMED, currencyCalled, isOtherCurrency, MAY_BE_NAME } from '../sheets/money-cell.ts';
import { cellText, type Row } from '../sheets/sheet.ts';
import { foldChars, foldText } from '../text/folding.ts';

const UNSURE = `(?!${MAY_BE_NAME.source})`;
const SECTION = new RegExp(
  `^(?:(?:doviz|para) ?(?:cinsi|turu|birimi)? )?${UNSURE}(${CURRENCY_NAMED})(?: (?:hareket|kasa|hesa[bp]|ekstre|cari|bakiye|fatura|satis|alis|liste|akreditif|ithalat)\\w*)*$`,
);

/** "USD Hareketleri", "Döviz Cinsi: EUR": alone in its row, above the movements in that currency. */
export function currencyOfSection(row: Row): string | null {
  const [only = '', another] = row.flatMap((cell) => cellText(cell) || []);
  return another === undefined ? currencyCalled(SECTION.exec(foldText(only))?.[1]) : null;
}

const NAMED = `(${CURRENCY_NAMED})`;
const CURRENCY = `${UNSURE}${NAMED}`;
const TITLED_CURRENCY = [
  `^[^(]*\\((?:[^)]{0,20} )?${CURRENCY}\\)`,
  `\\b(?:para birimi|dovizi?(?: cinsi| turu| kodu)?|currency)\\b\\W*${NAMED}\\b`,
  `\\b${CURRENCY} (?:olarak|cinsinden|uzerinden|bazinda|bazli)(?:dir)?\\b`,
  `\\b(?:tutar|ucret|bakiye)\\w*\\W+${CURRENCY}(?:\\W?d[iu]r\\b|\\W*$)`,
  ` [-–] ${CURRENCY}\\W*$`,
  `\\b(?:pb|kur|birim): ?${CURRENCY}\\W*$`,
].map((pattern) => new RegExp(pattern));

/** Of a text as it is written: the code of a currency that the central bank doesn't quote. */
const OTHER_CODE =
  /(?:para b[iİ]r[iİ]m[iİ]|döv[iİ]z(?: c[iİ]ns[iİ]| türü| kodu)?|currency)\s*:[:\s]*((?!ALL\b)[A-Z]{3})(?![\p{L}\d])/iu;

/** "Cari Ekstre (EUR)", "Para Birimi: ABD Doları", "Satışlar - USD": the currency of all amounts below. */
export function currencyOfTitle(title: readonly Row[]): string | null {
  for (const row of title) {
    const text = row.map((cell) => foldChars(cellText(cell))).join(' ');
    const name = TITLED_CURRENCY.map((pattern) => pattern.exec(text)?.[1]).find(Boolean);
    const currency = currencyOfSection(row) ?? currencyCalled(name);
    if (currency && currency !== 'TRY') return currency;
    const [, code = ''] = OTHER_CODE.exec(row.flatMap((cell) => cellText(cell) || []).join(': ')) ?? [];
    if (code === code.toUpperCase() && !currencyCalled(code) && isOtherCurrency(code)) return code;
  }
  return null;
}
