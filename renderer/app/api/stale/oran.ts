/*
 * Gives what sektor writes, sektor.naceOnayla and bildirim.close outdate elsewhere.
 */
import type { StaleRules } from './rules.ts';

export const oran: StaleRules = {
  sektor: ['degerlendirme'],
  'bildirim.close': ['genelbakis.ozet', 'ozet'],
  'sektor.naceOnayla': ['companies'],
};
