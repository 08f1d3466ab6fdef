/*
 * Turns a covenant's rule and its last measurement into the Turkish texts that users read. The
 * unit of the ratio decides how a number is written, and threshold, value and margin all pass
 * through formatUnitValue, so that they look alike within a sentence. covenantExplanation puts
 * these pieces together and picks its advice by the measured result.
 */
import type { Covenant } from '../../contracts/banka/covenants.ts';
import { D } from '../../money/decimal.ts';
import { findRatioDefinition } from '../../oran/library/library.ts';
import { formatDays, formatMoney, formatPercent, formatRatio, MINUS_SIGN } from '../../text/display.ts';
import { COVENANT_OPERATOR_LABELS, type CovenantResult } from '../kayit/vocabulary.ts';
import { COVENANT_DEFAULT_WARN_BUFFER } from './measure.ts';

export function formatUnitValue(value: string, unit: string | null | undefined): string {
  if (unit === '%') return formatPercent(value);
  if (unit === 'gün') return formatDays(value);
  // Asks for two decimals at least and three at most: 1.2 gets two, 1.255 gets three, and so does
  // 1.23456.
  return unit === 'TL'
    ? formatMoney(value)
    : formatRatio(value, Math.max(2, Math.min(D(value).decimalPlaces(), 3)));
}

/** A breach without a value is that of a ratio whose base is negative. */
export function formatMeasuredValue(
  value: string | null,
  unit: string | null,
  result: CovenantResult,
): string {
  if (value !== null) return formatUnitValue(value, unit);
  return result === 'ihlal' ? 'Payda negatif' : 'Ölçülemedi';
}

export function formatMargin(margin: string, unit: string | null): string {
  // The sign is set apart and the magnitude formatted without it, so that a minus is written as
  // MINUS_SIGN. A margin of zero bears no sign.
  const distance = D(margin);
  const sign = distance.lessThan(0) ? MINUS_SIGN : '+';
  return (distance.isZero() ? '' : sign) + formatUnitValue(distance.abs().toString(), unit);
}

/** "en az 1,20" */
export const ruleText = ({
  metricCode,
  operator,
  threshold,
}: Pick<Covenant, 'metricCode' | 'operator' | 'threshold'>): string =>
  `${COVENANT_OPERATOR_LABELS[operator]} ${formatUnitValue(threshold, findRatioDefinition(metricCode)?.unit)}`;

/** Only there a covenant is measured and kept. */
export const MEASURE_AGAIN =
  'güncel kural için Banka Görüşme Dosyası ekranında Kovenant ölçümlerini kaydet düğmesine basın.';

const STALE = ` Eşik bu ölçümden sonra değişti; ${MEASURE_AGAIN}`;

/** What the last measurement means; none where there is nothing to say. */
export function covenantExplanation(
  { name, bankId, lastMeasurement: last }: Covenant,
  bankName: string,
): string | null {
  if (!last) return null;
  const { result, unit, margin, periodLabel, operator } = last;
  const subject = bankId ? `${name} (${bankName})` : name;
  // Each piece brings its own leading space, since they are joined and appended without one. An
  // empty result is what lets a kept covenant go without a text.
  const stale = [last.leftOut && ` ${last.leftOut}`, last.stale && STALE].filter(Boolean).join('');
  // Stays null without a margin: a breach then leaves the distance out, and a borderline result
  // calls it 'bilinmiyor'.
  const distance = margin && formatUnitValue(D(margin).abs().toString(), unit);
  const noValue = result === 'ihlal' ? 'oranın paydası negatif' : 'değer ölçülemedi';
  const value = last.value === null ? noValue : `değer ${formatUnitValue(last.value, unit)}`;
  // The rule comes from the measurement, not from the covenant, whose threshold may have changed
  // since; STALE says so.
  const measured = `${subject}: son ölçümde (${periodLabel}) ${value}; kural ${ruleText(last)}.`;
  switch (result) {
    case 'ihlal':
      return `${measured} Değer eşiğin ${distance ? `${distance} ` : ''}${operator === '>=' ? 'altında' : 'üstünde'} olduğu için kovenant ihlal durumunda görünüyor. Sözleşmedeki bildirim ve düzeltme süresini kontrol edin ve Banka Görüşme Dosyası'nda bu kovenant için açıklama hazırlayın.${stale}`;
    case 'sinirda':
      return `${measured} Eşiğe uzaklık ${distance ?? 'bilinmiyor'} ve uyarı tamponu (${formatPercent(last.warnBufferPct ?? COVENANT_DEFAULT_WARN_BUFFER.value, 0)}) içinde kaldığı için kovenant sınırda. Bir sonraki dönem sonundan önce oranı etkileyen kalemleri izleyin.${stale}`;
    case 'olculemedi':
      return `${subject}: ${last.metricCode} oranı son analiz çalıştırmasında (${periodLabel}) hesaplanamadığı için kovenant ölçülemedi. Oranın hesaplanması için gereken mali tablo verisini tamamlayın.${stale}`;
    case 'uygun':
      return stale ? `${subject}:${stale}` : null;
  }
}
