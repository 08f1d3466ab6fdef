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

const MOST_PLACES = 6;

/** A ratio and its threshold, as exactly as it takes to tell them apart: not "1,20 kat" below "1,20 kat". */
export function ratioAndThreshold(
  unit: string,
  value: DecimalInput,
  threshold: DecimalInput,
): [value: string, threshold: string] {
  const textsOf = (format: (amount: DecimalInput) => string): [string, string] => [
    format(value),
    format(threshold),
  ];
  let texts = textsOf((amount) => formatRatioValue(unit, amount));
  if (unit === 'TL' || D(value).equals(threshold)) return texts;
  for (let places = 1; texts[0] === texts[1] && places <= MOST_PLACES; places++)
    texts = textsOf((amount) =>
      unit === '%' ? formatFraction(amount, places) : `${formatNumberTR(amount, places)} ${unit}`,
    );
  return texts;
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
