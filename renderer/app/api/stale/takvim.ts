/*
 * Gives the reads outdated by merkez and ofis writes and by two uyum operations.
 */
import type { StaleRules } from './rules.ts';

export const takvim: StaleRules = {
  merkez: ['degerlendirme'],
  ofis: ['degerlendirme', 'gorev.kaynakDurumu'],
  'uyum.takvimPlanaEkle': ['cashflowItems', 'genelbakis'],
  'uyum.takvimGuncelle': ['genelbakis', 'ofis'],
};
