import type { BandCode } from '../../analiz/bands.ts';
import { defined } from '../../money/defined.ts';
import type { SummarySeverity } from '../../rapor/degerlendirme/labels.ts';
import type { SummaryScreenKey } from '../screens.ts';

const VALID_FROM = '2026-10-17';

export const SUMMARY_VERSION = '1.0.0';

export const SUMMARY_DISCLAIMER =
  'Genel Özet kayıtlı analizden kurallarla derlenir; kredi notu, denetim görüşü ya da yatırım tavsiyesi değildir. Tutar etkileri diğer kalemler sabitken yapılmış tahminlerdir; karar vermeden önce kaynak kayıtlarla karşılaştırın.';

export const SUMMARY_LIMITS = {
  sentencesPerArea: 4,
  topFindings: 10,
  /** Room for every ratio, test and indicator that can be critical or high at once. */
  maxSteps: 60,
  scoreDecimals: 2,
  sources: 25,
} as const;

export const SUMMARY_AREA_CODES = [
  'likidite',
  'karlilik',
  'borcluluk',
  'faaliyet',
  'nakit',
  'vergi',
  'banka',
] as const;
export type AreaCode = (typeof SUMMARY_AREA_CODES)[number];

export interface SummaryArea {
  code: AreaCode;
  label: string;
  /** The primary one first. */
  ratios: readonly string[];
  missingText: string;
  where: SummaryScreenKey;
}

export const SUMMARY_AREAS: readonly SummaryArea[] = [
  {
    code: 'likidite',
    label: 'Likidite',
    ratios: ['CARI_ORAN', 'ASIT_TEST', 'NAKIT_ORANI', 'NIS'],
    missingText: 'Likidite oranları için bilanço gerekir.',
    where: 'veri-merkezi',
  },
  {
    code: 'karlilik',
    label: 'Kârlılık',
    ratios: ['NET_MARJ', 'FAALIYET_MARJ', 'BRUT_MARJ', 'ROE', 'ROA', 'FAVOK_MARJ'],
    missingText: 'Kârlılık oranları için gelir tablosu gerekir.',
    where: 'veri-merkezi',
  },
  {
    code: 'borcluluk',
    label: 'Borçluluk ve finansman',
    ratios: [
      'BORC_AKTIF',
      'NET_FIN_BORC_FAVOK',
      'FAIZ_KARSILAMA',
      'DSCR',
      'KV_BORC_PAYI',
      'BORC_OZKAYNAK',
      'OZKAYNAK_ORANI',
      'FIN_BORC_AKTIF',
      'DURAN_DEVAMLI_SERMAYE',
      'FIN_GIDER_SATIS',
    ],
    missingText: 'Borçluluk oranları için bilanço gerekir.',
    where: 'veri-merkezi',
  },
  {
    code: 'faaliyet',
    label: 'Faaliyet etkinliği',
    ratios: ['NAKIT_DONUSUM', 'DSO', 'DIO', 'DPO', 'AKTIF_DEVIR'],
    missingText: 'Tahsil, stok ve ödeme süreleri için gelir tablosu gerekir.',
    where: 'veri-merkezi',
  },
  {
    code: 'nakit',
    label: 'Nakit üretimi',
    ratios: ['NAKIT_KALITESI', 'FAAL_NAKIT_KVYK', 'SERBEST_NAKIT_AKISI'],
    missingText: 'Nakit akışı için önceki yıl sonu mizanı ya da güncel bakiye ve ödeme kayıtları gerekir.',
    where: 'veri-merkezi',
  },
  {
    code: 'vergi',
    label: 'Vergi ve uyum',
    ratios: [],
    missingText: 'Bu çalıştırma için uyum testi ya da vergi inceleme göstergesi sonucu yok.',
    where: 'uyum',
  },
  {
    code: 'banka',
    label: 'Banka ilişkileri',
    ratios: [],
    missingText: 'Limit kullanımı ya da ölçülmüş kovenant yok.',
    where: 'limit',
  },
];

/** A profit that nothing can be compared with is acceptable, not good. */
export const UNBANDED_POSITIVE_PROFIT_BAND = defined<BandCode>(
  'KABUL',
  'Zevra kuralı: eşiği olmayan pozitif kârlılık kabul edilebilir sayılır.',
  VALID_FROM,
);

/** The gravest first. */
export const SUMMARY_SEVERITIES = [
  'kritik',
  'yuksek',
  'orta',
  'dusuk',
] as const satisfies readonly SummarySeverity[];

// The least certain critical finding (100 × 0.7 × 0.8) stays above the dearest medium one (20 × 1.5).
export const SUMMARY_SEVERITY_POINTS: Readonly<Record<SummarySeverity, number>> = {
  kritik: 100,
  yuksek: 50,
  orta: 20,
  dusuk: 5,
};
/** Above every other finding, however uncertain this one is (0.7 × 0.8) and however dear that one (100 × 1.5). */
export const INSOLVENCY_POINTS = 300;
export const SUMMARY_CONFIDENCE_FACTORS = {
  kesin: '1',
  tahmini: '0.85',
  kismi: '0.75',
  eksik: '0.7',
  unverified: '0.8',
} as const;
export const SUMMARY_MONEY_FACTOR = { cap: '0.25', weight: '2' } as const;

/** A break-even shock as a multiple of the preset one. */
export const SUMMARY_STRESS_NEAR = { high: 1, medium: 2 } as const;

/** A plan that turns negative this early leaves little time to arrange credit. */
export const URGENT_WEEKS = 4;

/** In the order that parts findings of equal score and severity. */
export const SUMMARY_CATEGORIES = [
  'nakit',
  'oran',
  'banka',
  'uyum',
  'vergi',
  'tesvik',
  'mutabakat',
  'risk',
  'capraz',
  'stres',
  'saglik',
] as const;
export type SummaryCategory = (typeof SUMMARY_CATEGORIES)[number];

/** The area of a ratio's group, and of the health component of the same code. */
export const areaOfGroup = (group: string | undefined): AreaCode =>
  group === 'BUYUME'
    ? 'karlilik'
    : (SUMMARY_AREA_CODES.find((area) => area.toUpperCase() === group) ?? 'borcluluk');
