import type { StaleRules } from './rules.ts';

export const tesvik: StaleRules = {
  istisna: ['degerlendirme', 'merkez'],
};
