import { isSectorBandSource } from '../sektor/dataset.ts';
import { GENERAL_THRESHOLD_SOURCE, type VerificationStatus } from './definition.ts';

/** Where the bands of a run's ratio come from: general ones, or those of the company's sector. */
export type ThresholdOrigin = 'genel' | 'sektor' | 'dogrulanmali';

export const THRESHOLD_SOURCE_LABELS: Readonly<Record<ThresholdOrigin, string>> = {
  genel: 'Genel eşik',
  sektor: 'Sektör eşiği',
  dogrulanmali: 'Sektör eşiği (doğrulanmalı)',
};

/** For a text that names the source: the general bands have only a code. */
export const thresholdSourceName = (source: string): string =>
  source === GENERAL_THRESHOLD_SOURCE ? THRESHOLD_SOURCE_LABELS.genel : source;

interface Bands {
  /** The bands are those of the company's sector. */
  sector?: boolean | undefined;
  verificationStatus?: VerificationStatus | undefined;
  thresholdSource?: string | undefined;
  naceCode?: string | null | undefined;
}

export function thresholdOrigin({ sector, verificationStatus }: Bands): ThresholdOrigin {
  if (!sector) return 'genel';
  return verificationStatus === 'DOGRULANDI' ? 'sektor' : 'dogrulanmali';
}

export function thresholdSourceText(bands: Bands): string {
  const origin = thresholdOrigin(bands);
  const label = THRESHOLD_SOURCE_LABELS[origin];
  if (origin === 'genel') return `${label} — sektör verisi bulunmuyor (doğrulanmalı)`;
  if (bands.thresholdSource && isSectorBandSource(bands.thresholdSource))
    return `${label} — ${bands.thresholdSource}`;
  return bands.naceCode ? `${label} — NACE ${bands.naceCode}` : label;
}
