/*
 * Formats a ratio by its unit; the number formats themselves come from the text helpers.
 */
import type { DecimalInput } from '../money/decimal.ts';
import { formatTRY } from '../text/display.ts';
import { formatFraction, formatNumberTR, formatRatio } from '../text/numbers.ts';

/** A ratio in its own unit: "1,50 kat", "%12,3", "45 gün", "1.250,00 ₺". */
export function formatRatioValue(unit: string, value: DecimalInput): string {
  // The percentage is stored as a fraction. Units not matched here fall through to "kat".
  if (unit === '%') return formatFraction(value);
  if (unit === 'gün') return `${formatNumberTR(value, 0)} gün`;
  if (unit === 'TL') return formatTRY(value);
  return `${formatRatio(value)} kat`;
}
