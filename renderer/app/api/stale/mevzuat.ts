/*
 * Gives what mevzuat writes outdate, with further reads for one operation.
 */
import type { StaleRules } from './rules.ts';

export const mevzuat: StaleRules = {
  mevzuat: ['bulgu', 'degerlendirme', 'genelbakis.ozet'],
  'mevzuat.etkiTakvimeEkle': ['genelbakis', 'ofis', 'uyum.takvim'],
};
