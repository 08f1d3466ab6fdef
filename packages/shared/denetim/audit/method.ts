// The program's own rules of judging; the thresholds themselves stand in the ledger of legal parameters.
import { defined } from '../../money/defined.ts';

export const AUDIT_RISK_PACK_VERSION = '1.0.0';

/**
 * Attaches to a value the reason for it and one common date, so that a rule is never a bare
 * number. The const type parameter keeps literal types such as 2 instead of number.
 */
const rule = <const Value>(value: Value, basis: string) =>
  defined(value, `Zevra kuralı: ${basis}`, '2026-10-18');

/**
 * With an attention threshold of 15, for example, the high level begins at 30.
 */
export const AUDIT_HIGH_FACTOR = rule(
  2,
  'senaryonun tek dikkat eşiği vardır; eşiğin iki katı yüksek seviyedir.',
);
/**
 * There is no factor for 'eksik', so a finding without a level must be set aside before a lookup
 * here.
 */
export const AUDIT_LEVEL_FACTORS = rule(
  { yuksek: 1, orta: 0.5, dusuk: 0 },
  'orta bulgu, yüksek bulgunun yarısı kadar puan getirir.',
);
export const AUDIT_MIN_COVERAGE = rule(0.4, 'hesaplanan senaryolar ağırlığın %40’ından azsa puan verilmez.');
export const AUDIT_SCORE_BANDS = rule(
  { yuksek: 50, orta: 25 },
  'dikkat puanı 50’den itibaren yüksek, 25’ten itibaren ortadır.',
);
/**
 * Runs against AUDIT_SCORE_BANDS: here a higher score is the better one, so 100 is 'dusuk' and 72
 * is 'orta'.
 */
export const AUDIT_COMPLIANCE_BANDS = rule(
  { dusuk: 100, orta: 50 },
  'uyum puanı 100 ise tüm şartlar, 50’den itibaren bir kısmı sağlanır.',
);
export const AUDIT_DAYS_PER_MONTH = rule(30, 'şirket yaşında bir ay 30 gün sayılır.');
export const KKEG_LIST_TOLERANCE = rule(1, '1 liraya kadar fark yuvarlama sayılır.');
export const VAT_TOLERANCE = rule(
  1,
  'beyan edilen ve 391 hesabındaki KDV arasında 1 liraya kadar fark yuvarlama sayılır.',
);
/**
 * With the statutory multiple of three that the guide cites, attention begins at 3 × 0.8 = 2.4.
 */
export const THIN_CAP_ATTENTION_FACTOR = rule(0.8, 'kanuni katın %80’ine ulaşan oran orta seviyedir.');
/**
 * In minor units, unlike the tolerances above, which are in lira: 100 here is 1 lira.
 */
export const GIRDI_FARKI_TOLERANSI_MINOR = rule(
  100,
  'elle girilen tutarla sistemdeki arasında 1 liradan az fark bildirilmez.',
);
export const HISTORY_RUN_LIMIT = rule(10, 'en çok on yılın sonucuna bakılır.');
export const BANK_BALANCE_WINDOW_DAYS = rule(
  7,
  'dönem sonundan önceki yedi günün banka bakiyesi dönem sonu bakiyesi sayılır.',
);
export const EKSTRE_KAPSAMA_TOLERANSI_GUN = rule(
  7,
  'ekstreler arasındaki yedi güne kadar boşluk hareketsiz gün sayılır.',
);

/**
 * Written as year and month, the form that isScenarioRetired compares as text; there the named
 * month itself already counts as retired.
 */
export const BABS_REMOVED_FROM_PERIOD = defined(
  '2024-09',
  '565 Sıra No.lu VUK Genel Tebliği (RG 25.09.2024/32673): Form Ba ve Form Bs bildirimi Eylül 2024 döneminden itibaren kaldırıldı.',
  '2024-10-01',
);
export const BABS_REMOVED_REASON =
  'Form Ba-Bs bildirimi 565 sıra no.lu VUK Genel Tebliği ile Eylül 2024 döneminden itibaren kaldırıldı; bu dönem için e-belge ve e-fatura verileri esas alınır.';
