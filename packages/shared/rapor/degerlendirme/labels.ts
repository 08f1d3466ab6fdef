import { BILGI_BEKLENIYOR } from '../../text/display.ts';

export const SUMMARY_SEVERITY_LABELS = {
  kritik: 'Kritik',
  yuksek: 'Yüksek',
  orta: 'Orta',
  dusuk: 'Düşük',
} as const;
export type SummarySeverity = keyof typeof SUMMARY_SEVERITY_LABELS;

/** The state of an area such as liquidity or cash. */
export const SUMMARY_AREA_STATUS_LABELS = {
  iyi: 'İyi',
  izlenmeli: 'İzlenmeli',
  sorunlu: 'Düzeltilmeli',
  bilgi_bekleniyor: BILGI_BEKLENIYOR,
} as const;
export type SummaryAreaStatus = keyof typeof SUMMARY_AREA_STATUS_LABELS;

/** Who carries out a step of the plan. */
export const SUMMARY_ROLE_LABELS = {
  finans: 'Finans müdürü',
  muhasebe: 'Muhasebe',
  mali_musavir: 'Mali müşavir',
  satis_tahsilat: 'Satış ve tahsilat',
  satin_alma_stok: 'Satın alma ve stok yönetimi',
  yonetim: 'Yönetim kurulu / genel müdür',
} as const;
export type SummaryRole = keyof typeof SUMMARY_ROLE_LABELS;

/** How a kind of data or a section of the summary stands. */
export const SUMMARY_DATA_STATUS_LABELS = {
  var: 'Var',
  kismi: 'Kısmi',
  eksik: 'Yok',
  bekliyor: BILGI_BEKLENIYOR,
  kilitli: 'Kapalı',
  hata: 'Okunamadı',
} as const;
