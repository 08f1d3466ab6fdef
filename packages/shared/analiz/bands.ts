import type { Decimal } from '../money/decimal.ts';

export const BAND_CODES = ['KRITIK', 'ZAYIF', 'KABUL', 'IYI', 'ASIRI'] as const;
export type BandCode = (typeof BAND_CODES)[number];

export const BAND_CODE_LABELS: Readonly<Record<BandCode, string>> = {
  KRITIK: 'Kritik',
  ZAYIF: 'Zayıf',
  KABUL: 'Kabul edilebilir',
  IYI: 'İyi',
  ASIRI: 'Aşırı',
};

/** Written where a ratio has no band because the business lacks what it measures. */
export const NOT_APPLICABLE_BAND_CODE = 'UYGULANMAZ';
export const STORED_BAND_CODES = [...BAND_CODES, NOT_APPLICABLE_BAND_CODE] as const;
export type StoredBandCode = (typeof STORED_BAND_CODES)[number];

/** A stored band; none for a code that this version doesn't know. */
export const storedBandCodeOf = (text: string | null): StoredBandCode | null =>
  STORED_BAND_CODES.find((code) => code === text) ?? null;

/** A range of values: the lower bound belongs to it, the upper one to the next band. */
export interface RatioBand {
  band: BandCode;
  label: string;
  /** Decimal text, or null for an open end. */
  min: string | null;
  max: string | null;
  meaning: string;
  /** Information only: not a weakness. */
  info?: true;
}

type BandEntry = readonly [band: BandCode, meaning: string, options?: { label?: string; info?: true }];

/** Bands from the lowest to the highest, with the bound between each two. */
export function bandScale(...steps: readonly (BandEntry | string)[]): RatioBand[] {
  const boundAt = (index: number) => {
    const step = steps[index];
    return typeof step === 'string' ? step : null;
  };
  return steps.flatMap((step, index) => {
    if (typeof step === 'string') return [];
    const [band, meaning, { label = BAND_CODE_LABELS[band], info } = {}] = step;
    return [
      { band, label, min: boundAt(index - 1), max: boundAt(index + 1), meaning, ...(info && { info }) },
    ];
  });
}

interface Banded {
  bands: readonly RatioBand[];
}

export const findBand = ({ bands }: Banded, code: string): RatioBand | undefined =>
  bands.find(({ band }) => band === code);

export const resolveBand = ({ bands }: Banded, value: Decimal): RatioBand | null =>
  bands.find(
    ({ min, max }) =>
      (min === null || value.greaterThanOrEqualTo(min)) && (max === null || value.lessThan(max)),
  ) ?? null;
