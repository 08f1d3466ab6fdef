import { decimalText } from '../../money/decimal.ts';
import { BILGI_BEKLENIYOR, formatNumber, readDecimal } from '../../text/display.ts';
import { parseAmount } from '../../text/number-cell.ts';
import { formatNumberTR } from '../../text/numbers.ts';
import { RATING_BIRIM_ETIKETLERI, type RatingBirimi } from './template.ts';

export const RATING_TITLE = 'Banka Derecelendirme Cetveli';
export const SABLON_YOK_MESAJI =
  'Derecelendirme şablonu yüklenmemiş. Bankanın cetvelinden hazırlanmış şablon dosyasını (JSON) yükleyin; dosyanın biçimi bu ekranın yardımında gösterilir.';
export const BANKA_RATING_SORUMLULUK =
  'Bu cetvel resmî bir kredi derecelendirmesi değildir; karar destek ve görüşme hazırlığı içindir.';

/** With at most two decimals, and none that it doesn't need. */
export function shortNumber(value: string): string {
  const number = readDecimal(value)?.toDecimalPlaces(2);
  return number ? formatNumber(number, number.decimalPlaces()) : value;
}

/** A typed value as it is stored, with a point before its decimals; what is no number stays as it was typed. */
export const saklananDeger = (typed: string): string =>
  decimalText(parseAmount(typed.replace(/^\s*%|%\s*$/, ''))) ?? typed.trim();

/** A stored value as its field shows it. */
export function yazilanDeger(stored: string): string {
  const number = readDecimal(stored.trim().replace(',', '.'));
  return number ? formatNumberTR(number, number.decimalPlaces()) : stored;
}

export const degerMetni = (value: string | null | undefined, unit: RatingBirimi | null): string =>
  value
    ? [shortNumber(value), unit && RATING_BIRIM_ETIKETLERI[unit]].filter(Boolean).join(' ')
    : BILGI_BEKLENIYOR;
