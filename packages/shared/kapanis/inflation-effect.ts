/*
 * Keeps the codes of the inflation adjustment together with the labels and sentences that show
 * them. The code types are derived from the arrays, and the label tables are typed by them, so a
 * code added without its label doesn't compile.
 */
import { CLOSING_CHECKLIST_STATUS_LABELS, CLOSING_CHECKLIST_STATUSES } from './closing-checklist.ts';

/** The law demands the adjustment for the period, suspends it, or says nothing of it. */
export const INFLATION_APPLICATION_STATUSES = ['uygulama', 'aski', 'kapsam_disi'] as const;
export type InflationApplicationStatus = (typeof INFLATION_APPLICATION_STATUSES)[number];

export const INFLATION_APPLICATION_LABELS: Readonly<Record<InflationApplicationStatus, string>> = {
  uygulama: 'Düzeltme dönemi',
  aski: 'Düzeltme askıda',
  kapsam_disi: 'Kapsam dışı',
};

/**
 * The checklist's statuses come first and the warning is added here alone, so a status added to
 * the checklist reaches these checks too.
 */
export const INFLATION_CHECK_STATUSES = [...CLOSING_CHECKLIST_STATUSES, 'uyari'] as const;
export type InflationCheckStatus = (typeof INFLATION_CHECK_STATUSES)[number];

/**
 * The spread supplies the labels of the checklist's statuses; only the added one is written out.
 */
export const INFLATION_CHECK_STATUS_LABELS: Readonly<Record<InflationCheckStatus, string>> = {
  ...CLOSING_CHECKLIST_STATUS_LABELS,
  uyari: 'Uyarı',
};

export const MONETARY_CLASSES = ['parasal', 'parasal_olmayan', 'ozkaynak', 'donem_sonucu'] as const;
export type MonetaryClass = (typeof MONETARY_CLASSES)[number];

export const MONETARY_CLASS_LABELS: Readonly<Record<MonetaryClass, string>> = {
  parasal: 'Parasal',
  parasal_olmayan: 'Parasal olmayan',
  ozkaynak: 'Özkaynak',
  donem_sonucu: 'Dönem sonucu',
};

/** An account's class follows from its code, or also depends on what it holds. */
export const CLASS_VERIFICATIONS = ['DAYANAKLI', 'DOGRULANMALI'] as const;
export type ClassVerification = (typeof CLASS_VERIFICATIONS)[number];

export const CLASS_VERIFICATION_LABELS: Readonly<Record<ClassVerification, string>> = {
  DAYANAKLI: 'Dayanaklı',
  DOGRULANMALI: 'Doğrulanmalı',
};

export const COEFFICIENT_STATES = ['hesaplandi', 'endeks_yok'] as const;
export type CoefficientState = (typeof COEFFICIENT_STATES)[number];

/** As the examples of communiqué 555 write their coefficients. */
export const COEFFICIENT_PLACES = 5;

export const ALREADY_ADJUSTED_TEXT =
  'Mizanda bu dönemin enflasyon düzeltmesinin izleri var; tutarlar düzeltilmiş sayıldı ve ikinci kez düzeltilmedi.';

/** None when the indices are known, or not needed because nothing is left to adjust. */
export const missingIndexText = (view: {
  /**
   * Enough by itself: even with the state 'endeks_yok' no text is given, since adjusted amounts
   * need no coefficient.
   */
  alreadyAdjusted: boolean;
  coefficient: { state: CoefficientState; value: { note?: string } };
}): string | null =>
  view.alreadyAdjusted || view.coefficient.state === 'hesaplandi'
    ? null
    : `Etki ve düzeltilmiş oranlar hesaplanamadı. ${view.coefficient.value.note}`;

/**
 * The count goes into the sentence as it is. With 0 it would still announce accounts to verify, so
 * the caller has to leave it out then.
 */
export const unverifiedClassesText = (count: number): string =>
  `${count} hesabın sınıfı içeriğine bağlıdır ve doğrulanmalıdır; sınıfı değişen hesap net parasal pozisyonu ve tahmini etkiyi değiştirir.`;

/**
 * The signs in these labels are part of their meaning, and values must be passed accordingly. With
 * 500 on 648 and 200 on 658 the recorded effect is 300, a gain; the other way round it is −300, a
 * loss.
 */
export const INFLATION_FIGURE_LABELS = {
  checkBalance: 'Bakiye (alacak + / borç −)',
  coefficient: 'Düzeltme katsayısı',
  estimatedEffect: 'Tahmini etki (kâr + / zarar −)',
  recordedEffect: 'Kaydedilen etki (648 − 658)',
  netMonetaryPosition: 'Net parasal pozisyon',
} as const;
