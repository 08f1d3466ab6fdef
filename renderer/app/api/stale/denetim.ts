/*
 * Ties single operations of bulgu and denetim to the reads they outdate.
 */
import type { StaleRules } from './rules.ts';

export const denetim: StaleRules = {
  'bulgu.goreveDonustur': ['gorev', 'tasks'],
  'denetim.analiz': ['bulgu'],
  'denetim.yanitKaydet': ['degerlendirme'],
  'denetim.dondur': ['degerlendirme'],
};
