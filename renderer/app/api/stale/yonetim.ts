/*
 * Plain data: each key's operation names, in the StaleRules shape.
 */
import type { StaleRules } from './rules.ts';

export const yonetim: StaleRules = {
  'guncelleme.check': ['bildirim.list'],
  'isler.run': ['system.status'],
};
