/*
 * Holds the limits, status keys and Turkish labels by which bank limits are judged and reported.
 * Each threshold passes through `defined` with its value, a Turkish reason and the shared SINCE
 * day. The unions are derived from their const arrays and the label records are keyed by those
 * unions, so a status added without a label doesn't compile.
 */
import { defined } from '../../money/defined.ts';

const SINCE = '2026-01-01';

export const FINDEKS_MAX_AGE_DAYS = defined(
  30,
  'Bir aydan eski rapor güncel sayılmaz; programın kendi ölçütüdür.',
  SINCE,
);
/**
 * A decimal string, like the ratio for a full limit, while the day counts are plain numbers. A
 * risk of 800 on a limit of 1,000 is a ratio of 0.8.
 */
export const LIMIT_USAGE_WARN_RATIO = defined(
  '0.8',
  'Limitin %80’i kullanıldığında uyarılır; programın kendi ölçütüdür, yasal bir sınır değildir.',
  SINCE,
);
export const LIMIT_USAGE_BREACH_RATIO = defined('1', 'Risk limite ulaştığında limit dolmuş sayılır.', SINCE);
export const CONCENTRATION_TOP_N = defined(
  3,
  'Yoğunlaşma, riski en büyük üç bankanın payıyla ölçülür.',
  SINCE,
);
export const POLICY_ALERT_DAYS = defined(
  30,
  'Poliçeyi yenilemeye yetecek süre; programın kendi ölçütüdür.',
  SINCE,
);
export const RENEWAL_ALERT_DAYS = defined(
  30,
  'Bankayla görüşmeye yetecek süre; programın kendi ölçütüdür.',
  SINCE,
);

export const USAGE_BANDS = ['normal', 'uyari', 'asim'] as const;
export type UsageBand = (typeof USAGE_BANDS)[number];
export const USAGE_BAND_LABELS: Readonly<Record<UsageBand, string>> = {
  normal: 'Normal',
  uyari: 'Uyarı',
  asim: 'Limit dolu',
};

export const CROSS_CHECK_STATUSES = ['uyumlu', 'farkli', 'karsilastirilamadi'] as const;
export type CrossCheckStatus = (typeof CROSS_CHECK_STATUSES)[number];
export const CROSS_CHECK_LABELS: Readonly<Record<CrossCheckStatus, string>> = {
  uyumlu: 'Findeks ve ürünler uyumlu',
  farkli: 'Findeks ile ürünler farklı',
  karsilastirilamadi: 'Karşılaştırılamadı',
};

/** The amounts of a limit record, in the order in which reports state them. */
export const LIMIT_AMOUNTS = [
  ['groupLimitMinor', 'Grup limit'],
  ['groupRiskMinor', 'Grup risk'],
  ['totalLimitMinor', 'Toplam limit'],
  ['totalRiskMinor', 'Toplam risk'],
  ['cashLimitMinor', 'Nakit limit'],
  ['cashRiskMinor', 'Nakit risk'],
  ['noncashLimitMinor', 'Gayrinakdi limit'],
  ['noncashRiskMinor', 'Gayrinakdi risk'],
] as const;
/**
 * Taken from the first item of each pair, so a pair added to the list widens this union by itself.
 */
export type LimitAmount = (typeof LIMIT_AMOUNTS)[number][0];
