/*
 * Lists what kur writes outdate; the nakit rules give the same key its cash reads.
 */
import type { StaleRules } from './rules.ts';

export const kur: StaleRules = {
  kur: [
    'analiz.kapanisKontrol',
    'kurDegerleme',
    'analizGelismis',
    'bankRisk',
    'genelbakis.ozet',
    'ozet',
    'degerlendirme',
  ],
};
