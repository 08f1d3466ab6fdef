/*
 * Judges where a company's ratio lies beside its sector. A value is first set against one
 * reference figure and against the three quartiles. The position found that way is then passed on
 * to the assessment and to the inspection flag, which don't work it out again. Missing sector
 * figures come out as null or 'bilinmiyor' rather than as a guess.
 */
import type { BandCode } from '../../analiz/bands.ts';
import type { Decimal } from '../../money/decimal.ts';
import { defined } from '../../money/defined.ts';
import type { SectorStats } from './dataset.ts';
import type { SectorMetric } from './metrics.ts';

export const SECTOR_POSITIONS = ['ustunde', 'altinda', 'duzeyinde', 'bilinmiyor'] as const;
export type SectorPosition = (typeof SECTOR_POSITIONS)[number];
export type KnownPosition = Exclude<SectorPosition, 'bilinmiyor'>;

export const SECTOR_QUARTILES = [
  'alt_ceyrek_alti',
  'alt_ceyrek_medyan',
  'medyan_ust_ceyrek',
  'ust_ceyrek_ustu',
] as const;
export type SectorQuartile = (typeof SECTOR_QUARTILES)[number];

export const SECTOR_QUARTILE_LABELS: Readonly<Record<SectorQuartile, string>> = {
  alt_ceyrek_alti: 'Alt çeyreğin altında',
  alt_ceyrek_medyan: 'Alt çeyrek ile medyan arasında',
  medyan_ust_ceyrek: 'Medyan ile üst çeyrek arasında',
  ust_ceyrek_ustu: 'Üst çeyrekte veya üstünde',
};

export const SECTOR_ASSESSMENTS = ['olumlu', 'olumsuz', 'notr', 'bilinmiyor'] as const;
export type SectorAssessment = (typeof SECTOR_ASSESSMENTS)[number];

export const SECTOR_ASSESSMENT_LABELS: Readonly<Record<SectorAssessment, string>> = {
  olumlu: 'Olumlu',
  olumsuz: 'Olumsuz',
  notr: 'Nötr',
  bilinmiyor: 'Kıyaslanamadı',
};

export const SECTOR_LEVEL_MARGIN = defined<string>(
  '0.05',
  'Zevra kuralı: sektör değerinden en çok yüzde beş uzak olan oran sektör düzeyinde sayılır.',
  '2026-10-21',
);

export function positionOf(value: Decimal, reference: Decimal): KnownPosition {
  // The margin is a share of the reference's absolute value, so a negative reference works too: at
  // -0.04 it is 0.002, and -0.041 is still level. At a reference of zero, just zero itself is
  // level.
  const margin = reference.abs().times(SECTOR_LEVEL_MARGIN.value);
  if (value.minus(reference).abs().lessThanOrEqualTo(margin)) return 'duzeyinde';
  return value.greaterThan(reference) ? 'ustunde' : 'altinda';
}

export function quartileOf(
  value: Decimal,
  { lowerQuartile, median, upperQuartile }: SectorStats,
): SectorQuartile | null {
  // A quartile of zero is a Decimal object and passes this check; a missing one ends here.
  if (!lowerQuartile || !median || !upperQuartile) return null;
  // A value equal to a boundary belongs to the group above it: 0.02 at a lower quartile of 0.02
  // gives 'alt_ceyrek_medyan'.
  if (value.lessThan(lowerQuartile)) return 'alt_ceyrek_alti';
  if (value.lessThan(median)) return 'alt_ceyrek_medyan';
  return value.lessThan(upperQuartile) ? 'medyan_ust_ceyrek' : 'ust_ceyrek_ustu';
}

const BAND_ASSESSMENTS: Readonly<Record<BandCode, SectorAssessment>> = {
  KRITIK: 'olumsuz',
  ZAYIF: 'olumsuz',
  KABUL: 'notr',
  IYI: 'olumlu',
  ASIRI: 'notr',
};

/** The band decides where there is one, else the side on which the company lies. */
export function assessmentOf(
  { direction }: Pick<SectorMetric, 'direction'>,
  position: SectorPosition,
  band: BandCode | null,
): SectorAssessment {
  if (position === 'bilinmiyor') return 'bilinmiyor';
  if (band) return BAND_ASSESSMENTS[band];
  if (position === 'duzeyinde' || direction === 'orta_iyi') return 'notr';
  // Favourable when both comparisons agree: above where high is good, or below where low is good.
  return (position === 'ustunde') === (direction === 'yuksek_iyi') ? 'olumlu' : 'olumsuz';
}

/**
 * Whether the company lies in the sector's outer quarter on the side that an inspector looks at. The median alone
 * would flag every second firm, so without that quartile only the harmless side can be told.
 */
export function isAdverseDeviation(
  adverse: 'alt' | 'ust',
  value: Decimal,
  position: KnownPosition,
  { lowerQuartile, upperQuartile }: SectorStats,
): boolean | null {
  // A value within the margin counts as harmless here, even if it lies beyond the quartile.
  if (position !== (adverse === 'alt' ? 'altinda' : 'ustunde')) return false;
  // A missing quartile passes through as null, which means undecided.
  if (adverse === 'alt') return lowerQuartile && value.lessThan(lowerQuartile);
  return upperQuartile && value.greaterThanOrEqualTo(upperQuartile);
}
