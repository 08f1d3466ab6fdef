import type { RatioBand } from '../../analiz/bands.ts';
import type { RatioDefinition, ThresholdBasis } from './definition.ts';

/** Bands that take the place of a definition's own: those of the company's sector. */
export interface ThresholdOverride extends ThresholdBasis {
  bands: readonly RatioBand[];
  source: string;
}

/** By ratio code. */
export type ThresholdOverrides = Readonly<Record<string, ThresholdOverride>>;

export const toOverrideMap = (
  overrides: ThresholdOverrides | null | undefined,
): Map<string, ThresholdOverride> => new Map(Object.entries(overrides ?? {}));

export function applyOverride(
  def: RatioDefinition,
  override: ThresholdOverride | undefined,
): RatioDefinition {
  if (!override) return def;
  const { bands, source, verificationStatus, basis, validFrom } = override;
  return { ...def, bands, thresholdSource: source, verificationStatus, basis, validFrom };
}
