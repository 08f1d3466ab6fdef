/*
 * Holds the rules of the health score as data: which ratios make up each component, what a band is
 * worth in points, and where one band is judged as another. The scoring code walks the components
 * in this order, turns each ratio's band into points, and averages them by component before the
 * weights apply.
 */
import type { BandCode } from '../../analiz/bands.ts';
import { defined } from '../../money/defined.ts';

export interface HealthComponentSpec {
  code: string;
  label: string;
  /**
   * The five weights add up to 100 (25 + 25 + 25 + 15 + 10); a component without a score hands its
   * part to the others.
   */
  weight: number;
  /**
   * An informational code must stand here too, because only this list is walked when the ratios
   * are gathered.
   */
  ratios: readonly string[];
  /** Shown with the component, never scored. */
  informational?: readonly string[];
}

const BASIS =
  'Zevra kuralı: likidite, borçluluk ve kârlılık kredi değerlendirmelerinde ağırlıklıdır; faaliyet ve nakit üretimi bunları tamamlar.';
const VALID_FROM = '2026-10-17';

export const HEALTH_COMPONENTS = defined<readonly HealthComponentSpec[]>(
  [
    {
      code: 'LIKIDITE',
      label: 'Likidite',
      weight: 25,
      ratios: ['CARI_ORAN', 'ASIT_TEST', 'NAKIT_ORANI', 'NIS'],
      informational: ['NIS'],
    },
    {
      code: 'BORCLULUK',
      label: 'Borçluluk',
      weight: 25,
      ratios: ['BORC_AKTIF', 'KV_BORC_PAYI', 'DURAN_DEVAMLI_SERMAYE', 'FAIZ_KARSILAMA'],
    },
    { code: 'KARLILIK', label: 'Kârlılık', weight: 25, ratios: ['FAALIYET_MARJ', 'NET_MARJ', 'ROA', 'ROE'] },
    {
      code: 'FAALIYET',
      label: 'Faaliyet etkinliği',
      weight: 15,
      ratios: ['DSO', 'DIO', 'DPO', 'AKTIF_DEVIR'],
    },
    { code: 'NAKIT', label: 'Nakit üretimi', weight: 10, ratios: ['NAKIT_KALITESI', 'FAAL_NAKIT_KVYK'] },
  ],
  BASIS,
  VALID_FROM,
);

/**
 * The KABUL value is also the health score from which a single weak ratio weighs less in a report,
 * so changing it moves that limit as well.
 */
export const HEALTH_BAND_POINTS = defined<Readonly<Record<BandCode, number>>>(
  { KRITIK: 10, ZAYIF: 40, KABUL: 70, IYI: 100, ASIRI: 80 },
  'Zevra kuralı: bantlar arasında eşit adım; aşırı bant iyi bandın altında, kabul edilebilir bandın üstündedir.',
  VALID_FROM,
);

/** Too much of something is worse in one component than in another. */
export const HEALTH_COMPONENT_BAND_SUBSTITUTES = defined<
  Readonly<Record<string, Readonly<Partial<Record<BandCode, BandCode>>>>>
>(
  { FAALIYET: { ASIRI: 'KRITIK' } },
  'Zevra kuralı: satıcılara aşırı uzun ödeme süresi fazlalık değil, ödeme güçlüğü işaretidir.',
  VALID_FROM,
);
