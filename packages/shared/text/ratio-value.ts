import { D, type DecimalInput, HUNDRED } from '../money/decimal.ts';
import { formatTRY } from './display.ts';
import { formatFraction, formatNumberTR, formatSignedRatio } from './numbers.ts';

/** A ratio in its own unit: "1,50 kat", "%12,3", "45 gün", "1.250,00 ₺". */
export function formatRatioValue(unit: string, value: DecimalInput): string {
  if (unit === '%') return formatFraction(value);
  if (unit === 'gün') return `${formatNumberTR(value, 0)} gün`;
  if (unit === 'TL') return formatTRY(value);
  return `${formatSignedRatio(value)} kat`;
}

/** A difference between two values of a ratio, with its sign; percentages differ by points. */
export function formatRatioChange(unit: string, value: DecimalInput): string {
  const change = D(value);
  const text =
    unit === '%' ? `${formatNumberTR(change.times(HUNDRED), 1)} puan` : formatRatioValue(unit, change);
  return change.greaterThan(0) ? `+${text}` : text;
}

/** Numerators and denominators are amounts, but those of the cash conversion cycle are days themselves. */
export const termUnitOf = (ratioCode: string): 'gün' | 'TL' => (ratioCode === 'NAKIT_DONUSUM' ? 'gün' : 'TL');
