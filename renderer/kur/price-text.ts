import type { CryptoQuote } from '#shared/contracts/kur/kripto.ts';
import type { CryptoStripCurrency } from '#shared/kur/kripto.ts';
import type { Decimal, DecimalInput } from '#shared/money/decimal.ts';
import { EMPTY_VALUE, formatNumber, MINUS_SIGN, readDecimal } from '#shared/text/display.ts';
import { formatDecimal } from '#shared/text/numbers.ts';

/** Below one a price or a result needs its small digits: 0,00000024. */
const SMALL_PLACES = 8;

/** A number without the zeros that end its fraction: "1.234,5". */
export function formatTrimmed(value: Decimal, mostDecimals: number): string {
  const { text, negative } = formatDecimal(value, mostDecimals);
  const trimmed = text.includes(',') ? text.replace(/,?0+$/, '') : text;
  return negative ? MINUS_SIGN + trimmed : trimmed;
}

/** A crypto asset costs a whole lot of lira, or a tiny part of one. */
export function formatPrice(price: DecimalInput | null): string {
  const value = readDecimal(price);
  if (!value) return EMPTY_VALUE;
  return value.lessThan(1) ? formatTrimmed(value, SMALL_PLACES) : formatNumber(value);
}

export const priceIn = (currency: CryptoStripCurrency, { priceTry, priceUsd }: CryptoQuote): string | null =>
  currency === 'TRY' ? priceTry : priceUsd;
