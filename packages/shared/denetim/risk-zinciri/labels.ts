/*
 * Holds the fixed words of the risk chain with their Turkish texts: levels, origins, comparators
 * and reconciliation statuses. The types are derived from the arrays, so a new value starts there
 * and needs a text beside it. Two helpers turn an evaluation and a chain's summary into labelled
 * output.
 */
import { defined } from '../../money/defined.ts';

/**
 * The order carries meaning: buildRiskChain ranks findings by position and chainCounts reverses
 * the list to put the gravest first. A new level must go where its gravity belongs.
 */
export const RISK_CHAIN_LEVELS = ['dusuk', 'orta', 'yuksek', 'kritik'] as const;
export type ChainLevel = (typeof RISK_CHAIN_LEVELS)[number];
export const RISK_CHAIN_LEVEL_TEXT = {
  dusuk: 'Düşük',
  orta: 'Orta',
  yuksek: 'Yüksek',
  kritik: 'Kritik',
} as const;

export const RISK_FINDING_ORIGINS = ['standart', 'mutabakat', 'nakit', 'kullanici'] as const;
export type ChainOrigin = (typeof RISK_FINDING_ORIGINS)[number];
export const RISK_FINDING_ORIGIN_TEXT = {
  standart: 'Oran bandı',
  mutabakat: 'Belge mutabakatı',
  nakit: 'Nakit akışı kalitesi',
  kullanici: 'Kullanıcı kuralı',
} as const;

export const RISK_RULE_COMPARATORS = ['lt', 'lte', 'gt', 'gte'] as const;
export const RISK_RULE_COMPARATOR_SYMBOLS = { lt: '<', lte: '≤', gt: '>', gte: '≥' } as const;
export const RISK_RULE_COMPARATOR_TEXT = {
  lt: 'Küçükse',
  lte: 'Küçük veya eşitse',
  gt: 'Büyükse',
  gte: 'Büyük veya eşitse',
} as const;

export const WEIGHT_RULE = 'Ağırlık 1 ile 10 arasında bir tam sayı olmalıdır.';
export const RISK_RULE_LIMITS = defined(
  { maxActiveRules: 50 },
  'Program sınırı: okunabilir bir kural listesi.',
  '2026-01-01',
);

/**
 * Of these, "fark" alone becomes a finding in the chain. With "mevcut_kontrol" another check has
 * already reported the matter.
 */
export const RECON_STATUSES = ['uyumlu', 'fark', 'karsilastirilamadi', 'mevcut_kontrol'] as const;
export type ReconStatus = (typeof RECON_STATUSES)[number];
export const RECON_STATUS_TEXT = {
  uyumlu: 'Uyumlu',
  fark: 'Fark var',
  karsilastirilamadi: 'Karşılaştırılamadı',
  mevcut_kontrol: 'Veri kontrolünde',
} as const;

export const RISK_CHAIN_NOTE =
  'Bulgular kesin yargı içermez; her biri ayrıca kontrol edilmesi gereken bir göstergedir.';

export function evaluationText(triggered: boolean | null): string {
  // Null has to be asked for first; being falsy, it would otherwise read as "Tetiklenmedi".
  if (triggered === null) return 'Değerlendirilemedi';
  return triggered ? 'Tetiklendi' : 'Tetiklenmedi';
}

/** The counts of a chain, the gravest first, then by where the findings come from. */
export const chainCounts = (
  summary: Record<'userRules' | 'standard' | 'reconciliation' | 'cash', number> & {
    /**
     * The record demands a count for each level, zero included.
     */
    byLevel: Record<ChainLevel, number>;
  },
) => ({
  levels: RISK_CHAIN_LEVELS.toReversed().map((level) => ({
    label: RISK_CHAIN_LEVEL_TEXT[level],
    value: summary.byLevel[level],
  })),
  origins: [
    { label: RISK_FINDING_ORIGIN_TEXT.standart, value: summary.standard },
    { label: RISK_FINDING_ORIGIN_TEXT.mutabakat, value: summary.reconciliation },
    { label: RISK_FINDING_ORIGIN_TEXT.nakit, value: summary.cash },
    { label: RISK_FINDING_ORIGIN_TEXT.kullanici, value: summary.userRules },
  ],
});
