/*
 * Names the reports open to questions, in the genitive, and sets the limits of an answer.
 */
import { defined } from '../../money/defined.ts';

/** The reports about which a user may ask. */
export const MEVZUAT_RAPOR_KAYNAK_ADLARI = {
  arastirma: 'Araştırma raporunun',
  analiz: 'Gazete analizi raporunun',
  bulten: 'Aylık bültenin',
} as const;
/**
 * Follows the keys above, so a new report widens it.
 */
export type RaporKaynagi = keyof typeof MEVZUAT_RAPOR_KAYNAK_ADLARI;

export const RAPOR_SORUSU = defined(
  { satirSiniri: 8, satirMetinSiniri: 600 },
  'Program yöntemi: yanıt tek ekranda okunur; uzun maddelerin eşleşen yeri gösterilir.',
  '2026-01-01',
);
