/*
 * Writes a ratio's bands as text and finds which bound of the good band a value should move
 * toward. Bounds are decimal text, and null stands for an open end. Ranges include their lower
 * bound and exclude the upper one, both in the wording and in the comparisons. To choose a target,
 * pickTargetBand asks three helpers in turn, from the value itself to the ratio's general
 * direction, and takes the first answer.
 */
import type { RatioBand } from '../../analiz/bands.ts';
import { D, type Decimal } from '../../money/decimal.ts';
import { formatTRY } from '../../text/display.ts';
import { formatFraction, formatNumberTR, formatRatio, MINUS_SIGN } from '../../text/numbers.ts';
import type { RatioDefinition, RatioDirection, RatioUnit } from '../definitions/definition.ts';

/**
 * Only a leading minus is replaced: '-1.5' becomes '−1,5'.
 */
export const withComma = (decimalText: string): string =>
  decimalText.replace('.', ',').replace(/^-/, MINUS_SIGN);

/** "Kritik <1 · Zayıf 1–1,5 · İyi >1,5" */
export const bandSummaryText = ({ bands }: Pick<RatioDefinition, 'bands'>): string =>
  scaleText(bands, withComma);

/** The same with two decimals, days as they are: "Kritik <1,00 · Zayıf 1,00–1,50 · İyi >1,50" */
export const bandScaleText = ({ bands, unit }: Pick<RatioDefinition, 'bands' | 'unit'>): string =>
  scaleText(bands, unit === 'gün' ? withComma : (bound) => withComma(D(bound).toFixed(2)));

/**
 * The caller chooses how bounds are written, so the summary and the two-decimal scale share one
 * layout.
 */
const scaleText = (bands: readonly RatioBand[], textOf: (bound: string) => string): string =>
  bands
    .map(({ label, min, max }) => {
      if (min === null) return `${label} <${max === null ? '' : textOf(max)}`;
      return max === null ? `${label} >${textOf(min)}` : `${label} ${textOf(min)}–${textOf(max)}`;
    })
    .join(' · ');

/** A bound in the ratio's unit; the suffix is written once for a range. */
export function boundParts(unit: RatioUnit, bound: string): { text: string; suffix: string } {
  if (unit === '%') return { text: formatFraction(bound), suffix: '' };
  if (unit === 'gün') return { text: formatNumberTR(bound, 0), suffix: ' gün' };
  if (unit === 'TL') return { text: formatTRY(bound), suffix: '' };
  return { text: formatRatio(bound), suffix: ' kat' };
}

/** "30 – 60 gün", "≥ 60 gün", "< 1,00 kat" */
export function bandRangeText(unit: RatioUnit, { min, max }: Pick<RatioBand, 'min' | 'max'>): string {
  // Both ends are prepared with their suffix, but a closed range uses only the upper one's.
  const lower = min === null ? null : boundParts(unit, min);
  const upper = max === null ? null : boundParts(unit, max);
  if (lower && upper) return `${lower.text} – ${upper.text}${upper.suffix}`;
  if (lower) return `≥ ${lower.text}${lower.suffix}`;
  return upper ? `< ${upper.text}${upper.suffix}` : 'Sınırsız';
}

/** Below or above the good band. */
export type BandSide = 'alt' | 'ust';

/**
 * An open end is never at most anything, so it can't place a band below or above another.
 */
const isAtMost = (bound: string | null, other: string | null): boolean =>
  bound !== null && other !== null && D(bound).lessThanOrEqualTo(other);

/**
 * Compares whole bands, without the value. With a good band of 1.5–2, a band of 1–1.5 is 'alt',
 * because touching bounds count as separate. Null means the code is unknown or the bands overlap,
 * as the good band does with itself.
 */
export function bandSide(bands: readonly RatioBand[], current: string, good: RatioBand): BandSide | null {
  const band = bands.find((candidate) => candidate.band === current);
  if (!band) return null;
  if (isAtMost(band.max, good.min)) return 'alt';
  return isAtMost(good.max, band.min) ? 'ust' : null;
}

/** The bound of the good band toward which a ratio should move. */
export interface RatioTarget {
  label: 'iyi bandın alt' | 'iyi bandın üst' | 'iyi bant';
  value: string;
  /**
   * Where the ratio stands, not where it should go: 'alt' means it has to rise.
   */
  side: BandSide;
  /** The value lies in an excess band below the good one. */
  lowerExcess: boolean;
  /** Nothing is wrong with the value, so no gap is quoted. */
  neutral: boolean;
}

/**
 * The good band is left out, so a ratio already in it gets no target.
 */
const OFF_TARGET_BANDS: readonly string[] = ['KRITIK', 'ZAYIF', 'KABUL', 'ASIRI'];

export function pickTargetBand(
  bands: readonly RatioBand[],
  current: string | null,
  direction: RatioDirection,
  value: Decimal | null,
): RatioTarget | null {
  const good = bands.find(({ band }) => band === 'IYI');
  if (!good || !current || !OFF_TARGET_BANDS.includes(current)) return null;
  const info = bands.find(({ band }) => band === current)?.info ?? false;
  // The value is the surest evidence, as an excess band may lie on either side of the good one. A
  // value of 1.2 against 1.5–2 gives 'alt' and the bound 1.5. Band positions decide when the value
  // is absent or lies inside the good range, and the direction only when those don't settle it.
  const side = sideOfValue(value, good) ?? bandSide(bands, current, good) ?? sideByDirection(direction, good);
  const bound = side === 'alt' ? good.min : good.max;
  if (bound === null) {
    const other = side === 'alt' ? good.max : good.min;
    if (other === null) return null;
    const opposite = side === 'alt' ? 'ust' : 'alt';
    return { label: 'iyi bant', value: other, side: opposite, lowerExcess: false, neutral: info };
  }
  // Too little of something that isn't harmful: the target is still returned, but marked neutral,
  // so that no correction is advised.
  const lowerExcess = current === 'ASIRI' && side === 'alt';
  return {
    label: side === 'alt' ? 'iyi bandın alt' : 'iyi bandın üst',
    value: bound,
    side,
    lowerExcess,
    neutral: lowerExcess || info,
  };
}

/**
 * A value equal to the upper bound is already above the band: 2 against 1.5–2 gives 'ust', while
 * 1.5 is inside and gives null.
 */
function sideOfValue(value: Decimal | null, { min, max }: RatioBand): BandSide | null {
  if (value && min !== null && value.lessThan(min)) return 'alt';
  return value && max !== null && value.greaterThanOrEqualTo(max) ? 'ust' : null;
}

/**
 * Prefers a side that has a bound. Only a good band open at both ends leaves none, and
 * pickTargetBand then returns null.
 */
function sideByDirection(direction: RatioDirection, { min, max }: RatioBand): BandSide {
  if (direction === 'dusuk_iyi') return max === null ? 'alt' : 'ust';
  return min === null ? 'ust' : 'alt';
}
