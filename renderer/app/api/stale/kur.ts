import type { StaleRules } from './rules.ts';

/** What shows exchange rates. */
export const KUR_READS = [
  'kur',
  'analiz.kapanisKontrol',
  'kurDegerleme',
  'analizGelismis',
  'genelbakis.ozet',
  'ozet',
  'degerlendirme',
] as const;

export const kur: StaleRules = { kur: KUR_READS };
