/*
 * Works out how far a ratio is from its good band and returns the finished texts. pickTargetBand
 * supplies the bound to reach; the gap is then given in days, in money or not at all, depending on
 * the ratio. An empty object means there is no target to name.
 */
import { D, ONE, toMoney, ZERO } from '../../money/decimal.ts';
import { periodDaysOf } from '../../sirket/periods/period-length.ts';
import { formatTRY } from '../../text/display.ts';
import { formatRatioValue } from '../../text/ratio-value.ts';
import type { RatioDefinition } from '../definitions/definition.ts';
import type { RatioResult } from '../evaluation/result.ts';
import { sectorTargetText } from '../sektor/bands.ts';
import { pickTargetBand, withComma } from './bands.ts';
import { DPO_FAST_PAYMENT_DAYS } from './notes.ts';

/** What separates a ratio from its good band, as the texts that name it. */
export interface TargetEvidence {
  /**
   * The bare number with a decimal comma, such as 1,5, while hedef_metin carries the format and
   * unit, such as 1,50 kat.
   */
  hedef?: string;
  hedef_metin?: string;
  /** The target as the quartile of the sector that it is. */
  hedef_sektor?: string;
  /** In money. */
  hedef_fark?: string;
  hedef_fark_gun?: string;
}

type Valued = Pick<RatioResult, 'value' | 'band' | 'numerator' | 'denominator' | 'periodMonths'>;

/**
 * A missing value is not a fast payment.
 */
const isFastPayment = (code: string, value: RatioResult['value']): boolean =>
  code === 'DPO' && (value?.lessThan(DPO_FAST_PAYMENT_DAYS.value) ?? false);

export function targetGap(
  def: RatioDefinition,
  { value, band, numerator, denominator, periodMonths }: Valued,
): TargetEvidence {
  const target = value && band && pickTargetBand(def.bands, band.band, def.direction, value);
  if (!target) return {};
  const text = formatRatioValue(def.unit, target.value);
  const ofSector = sectorTargetText(def, text, target.value);
  const evidence = {
    hedef: withComma(target.value),
    hedef_metin: text,
    ...(ofSector && { hedef_sektor: ofSector }),
  };
  // The target is still named, but a gap would present a harmless position as a shortfall.
  if (target.neutral || isFastPayment(def.code, value)) return evidence;
  if (def.code === 'NAKIT_DONUSUM')
    return { ...evidence, hedef_fark_gun: D(target.value).minus(value).abs().toFixed(0) };
  // A denominator that is absent, zero or negative gives no meaningful amount, and a ratio in TL
  // is itself the money.
  if (!denominator.value?.greaterThan(0) || def.unit === 'TL') return evidence;
  const days = def.unit === 'gün' ? periodDaysOf(periodMonths) : ONE;
  // Solves the formula for the numerator that would hit the target. With a target of 45 days, a
  // denominator of 3.650 and 365 days, that is 45 × 3.650 / 365 = 450.
  const needed = toMoney(D(target.value).times(denominator.value).dividedBy(days));
  return { ...evidence, hedef_fark: formatTRY(needed.minus(numerator.value ?? ZERO).abs()) };
}
