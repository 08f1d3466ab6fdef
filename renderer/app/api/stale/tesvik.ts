import type { StaleRules } from './rules.ts';

export const tesvik: StaleRules = {
  argeInd: ['degerlendirme', 'companies.deletability'],
  istisna: ['degerlendirme', 'merkez'],
  kurulus: ['degerlendirme'],
};
