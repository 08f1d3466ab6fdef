/*
 * The two namespaces outdate each other, kaynak just in its liste read.
 */
import type { StaleRules } from './rules.ts';

export const kaynak: StaleRules = {
  kaynak: ['kaynakCapraz', 'veriMerkezi', 'veriSagligi'],
  kaynakCapraz: ['kaynak.liste'],
};
