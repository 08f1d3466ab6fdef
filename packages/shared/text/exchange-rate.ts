const GROUPED = /^(?!0\.)\d{1,3}(\.\d{3})+,/;
const RATE = /^\d{1,9}(\.\d{1,8})?$/;

export const EXCHANGE_RATE_HINT = 'Kuru sıfırdan büyük bir sayı olarak yazın (örneğin 41,9277).';

/**
 * A typed rate, "41,9277" or "1.234,56", or one that a program sends, "41.9277", as decimal text; none when it is no
 * rate. A lone point stands before the decimals even when three digits follow: no currency costs tens of thousands of
 * lira.
 */
export function readExchangeRate(text: string): string | null {
  const typed = text.trim();
  const plain = (GROUPED.test(typed) ? typed.replaceAll('.', '') : typed).replace(',', '.');
  return RATE.test(plain) && /[1-9]/.test(plain) ? plain : null;
}

/** The same for a form: none for an empty field; what is no rate raises the sentence that belongs beside it. */
export function exchangeRateOf(text: string): string | null {
  if (!text.trim()) return null;
  const rate = readExchangeRate(text);
  if (!rate) throw new RangeError(EXCHANGE_RATE_HINT);
  return rate;
}
