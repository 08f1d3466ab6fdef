/*
 * Holds the grades, labels and limits for a first-digit Benford test, each limit stored with its
 * basis and start date.
 */
import { defined } from '../money/defined.ts';

export const BENFORD_CONFORMITIES = ['YAKIN', 'KABUL', 'SINIRDA', 'UYUMSUZ', 'HESAPLANAMADI'] as const;
export type BenfordConformity = (typeof BENFORD_CONFORMITIES)[number];

export const BENFORD_CONFORMITY_LABELS: Readonly<Record<BenfordConformity, string>> = {
  YAKIN: 'Yakın uyum',
  KABUL: 'Kabul edilebilir uyum',
  SINIRDA: 'Sınırda uyum',
  UYUMSUZ: 'Uyumsuz',
  HESAPLANAMADI: 'Hesaplanamadı',
};

const SINCE = '2026-01-01';
export const BENFORD_MIN_SAMPLE = defined(
  100,
  'Program yöntemi: daha az tutarla dağılım yorumlanmaz.',
  SINCE,
);
/**
 * Upper ends of the grades in rising order, kept as text, so they must be parsed before a numeric
 * comparison.
 */
export const BENFORD_MAD_LIMITS = defined(
  { yakin: '0.006', kabul: '0.012', sinirda: '0.015' },
  'İlk hane testinde ortalama mutlak sapmanın yaygın sınırları.',
  SINCE,
);
/**
 * Nine possible first digits leave 9 - 1 = 8 degrees of freedom.
 */
export const BENFORD_CHI_CRITICAL = defined(
  '15.507',
  'Ki-kare dağılımı: 8 serbestlik derecesi, %5 anlamlılık.',
  SINCE,
);
export const BENFORD_SOURCE_LIMIT = 50;
export const BENFORD_PACK_VERSION = '1.0.0';
