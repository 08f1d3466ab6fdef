import { defined } from '../../money/defined.ts';

export interface SectorMetric {
  /** The ratio that the metric compares. */
  code: string;
  label: string;
  /** A multiple, a fraction shown as a percentage, or days. */
  unit: 'kat' | '%' | 'gün';
  direction: 'yuksek_iyi' | 'dusuk_iyi' | 'orta_iyi';
  /** A negative value is critical in itself. */
  negativeCritical: boolean;
  /** The quartiles may become the bands of the ratio. */
  core: boolean;
  /** The tax inspection board's indicator of the same ratio, and the side on which a deviation counts. */
  vdk?: { indicator: string; adverse: 'alt' | 'ust' };
}

const MULTIPLE = { unit: 'kat', direction: 'yuksek_iyi', negativeCritical: false, core: true } as const;
const SHARE = { ...MULTIPLE, unit: '%' } as const;
const DAYS = { ...MULTIPLE, unit: 'gün', direction: 'dusuk_iyi' } as const;
const PROFIT = { ...SHARE, negativeCritical: true } as const;

/** The ratios that are compared with the sector, in the order of every comparison table. */
export const SECTOR_METRICS = defined<readonly SectorMetric[]>(
  [
    { ...MULTIPLE, code: 'CARI_ORAN', label: 'Cari Oran' },
    { ...MULTIPLE, code: 'ASIT_TEST', label: 'Likidite (Asit-Test) Oranı' },
    { ...MULTIPLE, code: 'NAKIT_ORANI', label: 'Nakit Oranı' },
    { ...SHARE, code: 'BORC_AKTIF', label: 'Kaldıraç Oranı (Toplam Borç / Aktif)', direction: 'dusuk_iyi' },
    { ...SHARE, code: 'OZKAYNAK_ORANI', label: 'Özkaynak Oranı' },
    { ...MULTIPLE, code: 'BORC_OZKAYNAK', label: 'Borç / Özkaynak Oranı', direction: 'dusuk_iyi' },
    { ...MULTIPLE, code: 'FAIZ_KARSILAMA', label: 'Faiz Karşılama Oranı' },
    { ...DAYS, code: 'DSO', label: 'Alacak Tahsil Süresi (gün)' },
    { ...DAYS, code: 'DIO', label: 'Stokta Kalma Süresi (gün)' },
    { ...DAYS, code: 'DPO', label: 'Borç Ödeme Süresi (gün)', direction: 'orta_iyi' },
    {
      ...PROFIT,
      code: 'BRUT_MARJ',
      label: 'Brüt Kâr Marjı',
      vdk: { indicator: 'SEK_BRUT_MARJ', adverse: 'alt' },
    },
    {
      ...PROFIT,
      code: 'FAALIYET_MARJ',
      label: 'Faaliyet Kâr Marjı',
      vdk: { indicator: 'SEK_FAAL_MARJ', adverse: 'alt' },
    },
    {
      ...PROFIT,
      code: 'NET_MARJ',
      label: 'Net Kâr Marjı',
      vdk: { indicator: 'SEK_NET_MARJ', adverse: 'alt' },
    },
    { ...PROFIT, code: 'ROA', label: 'Aktif Kârlılığı (ROA)' },
    { ...PROFIT, code: 'ROE', label: 'Özkaynak Kârlılığı (ROE)' },
    { ...PROFIT, code: 'FAVOK_MARJ', label: 'FAVÖK Marjı', core: false },
    {
      ...SHARE,
      code: 'FIN_GIDER_SATIS',
      label: 'Finansman Gideri / Net Satışlar',
      direction: 'dusuk_iyi',
      core: false,
      vdk: { indicator: 'SEK_FIN_GIDER', adverse: 'ust' },
    },
  ],
  'Zevra kuralı: 19.10.2026 finans denetimi §6 madde 1 — likidite, kaldıraç, faaliyet süreleri ve kârlılık oranları sektör medyanı ve çeyreklikleriyle kıyaslanır; VDK sektör sapması göstergeleri (brüt, faaliyet ve net kâr marjı, finansman gideri / net satışlar) aynı oranlardır.',
  '2026-10-21',
);

export const SECTOR_METRIC_CODES: readonly string[] = SECTOR_METRICS.value.map(({ code }) => code);

/** Statistics of one metric as a data file holds them: decimal text, or none where the source is silent. */
export interface SectorStatsText {
  altCeyrek?: string | null | undefined;
  medyan?: string | null | undefined;
  ustCeyrek?: string | null | undefined;
}

/** Whether the statistics that are given don't exceed each other. */
export function statOrder({ altCeyrek, medyan, ustCeyrek }: SectorStatsText): boolean {
  const given = [altCeyrek, medyan, ustCeyrek].flatMap((text) => (text ? [Number(text)] : []));
  return given.every((value, i) => i === 0 || Number(given[i - 1]) <= value);
}
