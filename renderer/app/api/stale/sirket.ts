import type { StaleRules } from './rules.ts';

const COMPANY_LISTS = ['arsiv.liste', 'veriSagligi.matris'] as const;

export const sirket: StaleRules = {
  // The session names the user's companies, and a company's card names its sector.
  companies: [...COMPANY_LISTS, 'auth.status', 'sektor', 'degerlendirme'],
  periods: [...COMPANY_LISTS, 'companies.deletability'],
};
