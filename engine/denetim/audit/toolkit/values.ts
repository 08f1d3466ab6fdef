// How values are compared and worded.
import {
  AUDIT_THRESHOLD_UNITS,
  type AuditUnit,
  type ThresholdCode,
} from '#shared/denetim/audit/thresholds.ts';
import { type Decimal, type DecimalInput, ONE, toRatio, ZERO } from '#shared/money/decimal.ts';
import type { FigureUnit } from '#shared/money/figure.ts';
import { formatFraction, formatNumberTR } from '#shared/text/numbers.ts';

export const pct = (ratio: DecimalInput): string => formatFraction(ratio, 1);
export const tl = (amount: Decimal | { value: Decimal }): string =>
  `${formatNumberTR('value' in amount ? amount.value : amount, 2)} ₺`;
export const count = (value: DecimalInput): string => formatNumberTR(value, 0);

/**
 * Units with no branch of their own (adet, ay, gun, yil) end as whole numbers. The unit's word is
 * not added here but by valueTextByUnit, so a threshold from formatThreshold stands without it.
 */
export function formatByUnit(value: Decimal, unit: AuditUnit): string {
  if (unit === 'yuzde') return pct(value);
  if (unit === 'kat') return formatNumberTR(value, 2);
  if (unit === 'para') return tl(value);
  return unit === 'metin' ? value.toString() : count(value);
}

const UNIT_WORDS: Partial<Record<AuditUnit, string>> = { kat: ' kat', ay: ' ay', gun: ' gün', yil: ' yıl' };
export const valueTextByUnit = (value: Decimal, unit: AuditUnit): string =>
  formatByUnit(value, unit) + (UNIT_WORDS[unit] ?? '');

export const formatThreshold = (code: ThresholdCode, value: Decimal): string =>
  formatByUnit(value, AUDIT_THRESHOLD_UNITS[code]);

export const FIGURE_UNIT: Readonly<Record<AuditUnit, FigureUnit>> = {
  yuzde: 'yuzde',
  kat: 'kat',
  para: 'para',
  adet: 'adet',
  ay: 'adet',
  gun: 'gun',
  yil: 'adet',
  metin: 'metin',
};

/**
 * Has no guard of its own: whoever calls it must rule out a zero whole first. growth hands over
 * the absolute earlier value, so going from -100 to -50 is +0.5 and not -0.5.
 */
export const ratioOf = (part: Decimal, whole: Decimal): Decimal => toRatio(part.div(whole));

/** None from zero. */
export const growth = (now: Decimal, before: Decimal): Decimal | null =>
  before.isZero() ? null : ratioOf(now.minus(before), before.abs());

/** Anything against nothing is a whole gap. */
export function relativeGap(a: Decimal, b: Decimal): Decimal {
  if (b.isZero()) return a.isZero() ? ZERO : ONE;
  // The gap is measured against b, so the order of arguments matters: 80 against 100 is 0.2, 100
  // against 80 is 0.25.
  return ratioOf(a.minus(b), b).abs();
}

export const change = (rate: Decimal): string => `${pct(rate.abs())} ${rate.lt(0) ? 'azalış' : 'artış'}`;
/**
 * The figure loses its sign and the word carries it: -0.05 reads as 5 percent below, while zero
 * takes the word for above.
 */
export const excess = (gap: Decimal, above = 'fazla', below = 'az'): string =>
  `${pct(gap.abs())} ${gap.lt(0) ? below : above}`;
