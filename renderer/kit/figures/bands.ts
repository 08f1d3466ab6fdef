/** Where a ratio stands: the five bands of every ratio screen. */
export const BAND_KEYS = ['kritik', 'zayif', 'kabul', 'iyi', 'asiri'] as const;
export type BandKey = (typeof BAND_KEYS)[number];

/** Of a band code such as "KRITIK"; none for a code without a colour of its own. */
export const bandKey = (code: string | null): BandKey | undefined =>
  BAND_KEYS.find((key) => key === code?.toLowerCase());

interface BandMeta {
  label: string;
  symbol: string;
  /** The colours of its badge. */
  className: string;
}

export const BAND_META: Readonly<Record<BandKey, BandMeta>> = {
  kritik: {
    label: 'Kritik',
    symbol: '✕',
    className: 'border-band-kritik/40 bg-band-kritik/10 text-band-kritik',
  },
  zayif: { label: 'Zayıf', symbol: '▽', className: 'border-band-zayif/40 bg-band-zayif/10 text-band-zayif' },
  kabul: {
    label: 'Kabul edilebilir',
    symbol: '◇',
    className: 'border-band-kabul/40 bg-band-kabul/10 text-band-kabul',
  },
  iyi: { label: 'İyi', symbol: '✓', className: 'border-band-iyi/40 bg-band-iyi/10 text-band-iyi' },
  asiri: { label: 'Aşırı', symbol: '△', className: 'border-band-asiri/40 bg-band-asiri/10 text-band-asiri' },
};

/** The colour of its stretch on a band scale. */
export const BAND_BG: Readonly<Record<BandKey, string>> = {
  kritik: 'bg-band-kritik',
  zayif: 'bg-band-zayif',
  kabul: 'bg-band-kabul',
  iyi: 'bg-band-iyi',
  asiri: 'bg-band-asiri',
};
