import type { StaleRules } from './rules.ts';

export const oran: StaleRules = {
  sektor: ['degerlendirme'],
  'sektor.naceOnayla': ['companies'],
};
