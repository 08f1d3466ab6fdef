import { HUNDRED } from '../money/decimal.ts';
import { formatDateTR } from '../text/dates.ts';
import { formatMoney } from '../text/display.ts';
import { formatFraction, formatNumberTR } from '../text/numbers.ts';
import type { LegalValueType } from './record-values.ts';
import { parameterDecimal } from './versions.ts';

const MOST_PERCENT_PLACES = 3;

/** A stored value as users read it; a rate also as a percentage. What is no number stays as it is written. */
export function formatParameterValue(
  valueType: LegalValueType,
  value: string,
  unit: string | null = null,
): string {
  if (valueType === 'tarih') return formatDateTR(value);
  const number = valueType === 'metin' ? null : parameterDecimal({ value });
  if (!number) return value;
  if (valueType === 'tutar') return formatMoney(number, unit && /^[A-Z]{3}$/.test(unit) ? unit : 'TRY');
  const written = value.includes('/') ? value : formatNumberTR(number, value.split('.')[1]?.length ?? 0);
  if (valueType === 'katsayi') return unit ? `${written} ${unit}` : written;
  const places = Math.min(number.times(HUNDRED).decimalPlaces(), MOST_PERCENT_PLACES);
  return `${written} (${formatFraction(number, places)})`;
}
