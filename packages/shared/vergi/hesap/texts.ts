/*
 * Turns amounts and rates into Turkish text for formulas and into plain decimal text for table
 * cells. The two kinds treat an unknown value differently: formula text shows a bracketed
 * placeholder, while a cell becomes null.
 */
import {
  D,
  type Decimal,
  type DecimalInput,
  decimalText,
  HUNDRED,
  toMoney,
  toRatio,
} from '../../money/decimal.ts';
import { BILGI_BEKLENIYOR, formatNumber, formatTRY } from '../../text/display.ts';

const PERCENT_PLACES = 4;
const UNKNOWN = `[${BILGI_BEKLENIYOR.toLocaleLowerCase('tr')}]`;

/** An amount in a step's formula. */
export const tlMetni = (amount: Decimal | null | undefined): string => (amount ? formatTRY(amount) : UNKNOWN);

export const formatKurus = (amount: DecimalInput): string => formatNumber(amount);

/** With as many decimals as the rate has: 0.2 is "%20", 0.00948 is "%0,948". */
export function yuzdeMetni(fraction: DecimalInput | null | undefined): string {
  // Compared with null and undefined only, because a plain 0 is a known rate and must not read as
  // unknown.
  if (fraction === null || fraction === undefined) return UNKNOWN;
  return `%${formatNumber(D(fraction).times(HUNDRED), percentPlaces(fraction))}`;
}

/**
 * 0.00948 becomes 0.948 and needs three places; a third becomes 33.3333 and stops at four.
 */
export const percentPlaces = (fraction: DecimalInput): number =>
  D(fraction).times(HUNDRED).toDecimalPlaces(PERCENT_PLACES).decimalPlaces();

export const paraHucre = (amount: Decimal | null | undefined): string | null =>
  amount ? toMoney(amount).toFixed(2) : null;

export const oranHucre = (rate: Decimal | null | undefined): string | null =>
  rate ? decimalText(toRatio(rate)) : null;

export const VERGI_SORUMLULUK_NOTU =
  'Bu hesap karar desteği içindir; beyanname, tahakkuk ya da ödeme doğurmaz. Girilen tutarlardan ve Parametreler defterindeki değerlerden hesaplanır; beyandan önce güncel mevzuatla karşılaştırın.';

/** The summary sentence, or that the tool's main figure is missing. */
export const ozetCumlesi = (main: Decimal | null, what: string, sentence: string): string =>
  main ? sentence : `Gerekli bilgi eksik olduğu için ${what} hesaplanamadı.`;
