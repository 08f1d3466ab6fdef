import type { RatioBand } from '../../analiz/bands.ts';
import type { FigureUnit } from '../../money/figure.ts';

export const RATIO_GROUP_LABELS = {
  LIKIDITE: 'Likidite',
  BORCLULUK: 'Borçluluk ve finansman',
  FAALIYET: 'Faaliyet etkinliği',
  KARLILIK: 'Kârlılık',
  BUYUME: 'Büyüme',
  NAKIT: 'Nakit üretimi',
} as const;
export type RatioGroup = keyof typeof RATIO_GROUP_LABELS;

/** A multiple, a fraction shown as a percentage, days, or money. */
export type RatioUnit = 'kat' | '%' | 'gün' | 'TL';
export type RatioDirection = 'yuksek_iyi' | 'dusuk_iyi' | 'orta_iyi' | 'bant_ici_iyi';
export type VerificationStatus = 'DOGRULANDI' | 'DOGRULANMALI';

/** Where a ratio's bands come from, and how far they were checked. */
export interface ThresholdBasis {
  verificationStatus: VerificationStatus;
  basis: string;
  validFrom: string;
}

export interface RatioDefinition extends ThresholdBasis {
  code: string;
  name: string;
  shortDescription: string;
  formulaText: string;
  /** Completes "Bu oran … ölçer". */
  meaning: string;
  group: RatioGroup;
  unit: RatioUnit;
  direction: RatioDirection;
  /** Without bands the ratio is an indicator to be followed. */
  bands: readonly RatioBand[];
  /** "genel" for the general thresholds, else a text that names the source. */
  thresholdSource: string;
  requires: readonly string[];
  /** A value below zero is critical, with or without bands. */
  negativeIsCritical?: true;
  /** The formula as the Duvenka library writes it, for a ratio that was taken from there. */
  libraryFormula?: string;
}

const FIGURE_UNITS: Readonly<Record<string, FigureUnit>> = { '%': 'yuzde', gün: 'gun', TL: 'para' };

export const figureUnitOf = (unit: string): FigureUnit => FIGURE_UNITS[unit] ?? 'kat';

export const GENERAL_THRESHOLD_SOURCE = 'genel';

type Thresholds = ThresholdBasis & Pick<RatioDefinition, 'thresholdSource' | 'requires'>;

/** Bands for every business, until those of its sector take their place. */
export const generalThresholds = (basis: string): Thresholds => ({
  thresholdSource: GENERAL_THRESHOLD_SOURCE,
  verificationStatus: 'DOGRULANMALI',
  basis,
  validFrom: '2026-10-17',
  requires: [],
});
