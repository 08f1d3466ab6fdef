import type { StaleRules } from './rules.ts';

export const beyanname: StaleRules = {
  'mutabakat.dosyaKaydet': ['companies.deletability'],
};
