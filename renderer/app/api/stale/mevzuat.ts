import type { StaleRules } from './rules.ts';

export const mevzuat: StaleRules = {
  mevzuat: ['degerlendirme', 'genelbakis.ozet'],
};
