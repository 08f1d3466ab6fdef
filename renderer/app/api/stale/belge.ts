/*
 * Gives the four reads that the single operation zirveKls.levhaOnayla outdates.
 */
import type { StaleRules } from './rules.ts';

export const belge: StaleRules = {
  'zirveKls.levhaOnayla': ['companies', 'arsiv.liste', 'veriSagligi.matris', 'levhaOturum'],
};
