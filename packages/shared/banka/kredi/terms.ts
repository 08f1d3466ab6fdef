// The words in which a credit's terms are stated.
import { defined } from '../../money/defined.ts';

export const MAX_RATE_PERCENT = defined(
  1000,
  'Yazım hatası sayılacak oranları eler; yasal bir sınır değildir.',
  '2000-01-01',
);
export const DAY_BASES = defined([360, 365], 'Kredi sözleşmelerinde kullanılan gün esasları.', '2000-01-01');
export type DayBasis = (typeof DAY_BASES.value)[number];

/**
 * 30 years × 12 months = 360.
 */
export const MAX_INSTALLMENT_COUNT = defined(360, 'Otuz yıl boyunca aylık ödeme.', '2000-01-01');
export const MAX_INTERVAL_MONTHS = 120;

export const CASH_NONCASH = ['nakit', 'gayrinakdi'] as const;
export type CashNoncash = (typeof CASH_NONCASH)[number];
export type RiskType = CashNoncash | 'belirtilmedi';
export const RISK_TYPE_LABELS: Readonly<Record<RiskType, string>> = {
  nakit: 'Nakit',
  gayrinakdi: 'Gayrinakdi',
  belirtilmedi: 'Belirtilmedi',
};

/**
 * The type below is drawn from this list, so a word added here also demands a label before the
 * code compiles.
 */
export const RATE_PERIODS = ['aylik', 'yillik'] as const;
export type RatePeriod = (typeof RATE_PERIODS)[number];
export const RATE_PERIOD_LABELS: Readonly<Record<RatePeriod, string>> = { aylik: 'Aylık', yillik: 'Yıllık' };

export const COMMISSION_PERIODS = ['tek_sefer', 'aylik', 'yillik'] as const;
export type CommissionPeriod = (typeof COMMISSION_PERIODS)[number];
/**
 * The two words shared with the rate periods take their labels from there, so both read alike.
 */
export const COMMISSION_PERIOD_LABELS: Readonly<Record<CommissionPeriod, string>> = {
  tek_sefer: 'Tek sefer',
  ...RATE_PERIOD_LABELS,
};

export const INSTALLMENT_FREQUENCIES = ['yok', 'aylik', 'uc_aylik', 'ozel'] as const;
export type InstallmentFrequency = (typeof INSTALLMENT_FREQUENCIES)[number];
export const INSTALLMENT_FREQUENCY_LABELS: Readonly<Record<InstallmentFrequency, string>> = {
  yok: 'Taksitsiz',
  aylik: 'Aylık',
  uc_aylik: '3 ayda bir',
  ozel: 'Özel',
};

export const PRINCIPAL_METHODS = ['esit_taksit', 'esit_anapara', 'balon'] as const;
export type PrincipalMethod = (typeof PRINCIPAL_METHODS)[number];
export const PRINCIPAL_METHOD_LABELS: Readonly<Record<PrincipalMethod, string>> = {
  esit_taksit: 'Eşit taksit',
  esit_anapara: 'Eşit anapara',
  balon: 'Vade sonunda anapara (balon)',
};

/** "iptal": left behind by a plan that was replaced. */
export const INSTALLMENT_STATUSES = ['bekliyor', 'kismi', 'odendi', 'iptal'] as const;
export type InstallmentStatus = (typeof INSTALLMENT_STATUSES)[number];
export const INSTALLMENT_STATUS_LABELS: Readonly<Record<InstallmentStatus, string>> = {
  bekliyor: 'Bekliyor',
  kismi: 'Kısmen ödendi',
  odendi: 'Ödendi',
  iptal: 'İptal',
};

/**
 * Being a record over all statuses, it forces a decision on whether a new status still awaits
 * money. A cancelled instalment counts as closed although it may never have been paid.
 */
const STILL_TO_PAY: Readonly<Record<InstallmentStatus, boolean>> = {
  bekliyor: true,
  kismi: true,
  odendi: false,
  iptal: false,
};
export const isOpenInstallment = ({ status }: { status: InstallmentStatus }): boolean => STILL_TO_PAY[status];

/**
 * Derives the status from the amounts alone, so it can't return "iptal": a caller that recomputes
 * a cancelled instalment would bring it back to life. Both amounts must be in the same minor unit.
 */
export function installmentStatusOf(
  paidMinor: number | bigint,
  totalMinor: number | bigint,
): InstallmentStatus {
  // Comes before the comparison with the total, so an instalment of 0 with nothing paid is
  // "bekliyor", not "odendi".
  if (paidMinor <= 0) return 'bekliyor';
  // Paid 300 of 1000 gives "kismi"; 1000 or more gives "odendi", so an overpayment has no status
  // of its own.
  return paidMinor < totalMinor ? 'kismi' : 'odendi';
}

/**
 * Unlike the instalment frequencies, these have no "yok" or "ozel": each must stand for a fixed
 * number of months, which `OFFER_INTERVALS` supplies.
 */
export const OFFER_FREQUENCIES = ['aylik', 'uc_aylik', 'alti_aylik', 'yillik'] as const;
export type OfferFrequency = (typeof OFFER_FREQUENCIES)[number];
export const OFFER_FREQUENCY_LABELS: Readonly<Record<OfferFrequency, string>> = {
  aylik: 'Aylık',
  uc_aylik: '3 ayda bir',
  alti_aylik: '6 ayda bir',
  yillik: 'Yıllık',
};

const OFFER_INTERVALS: Readonly<Record<OfferFrequency, number>> = {
  aylik: 1,
  uc_aylik: 3,
  alti_aylik: 6,
  yillik: 12,
};
export const offerIntervalMonths = (frequency: OfferFrequency): number => OFFER_INTERVALS[frequency];
