/*
 * Gives what these writes outdate elsewhere; for periods, just closing and reopening a month reach
 * denetim.list.
 */
import type { StaleRules } from './rules.ts';

export const kapanis: StaleRules = {
  kurDegerleme: ['analiz.kapanisKontrol', 'uyum', 'degerlendirme', 'ozet'],
  sirketlerArasi: ['yonetimBilancosu.konsolide'],
  yonetimBilancosu: ['sirketlerArasi.eslestir'],
  'periods.closeMonth': ['denetim.list'],
  'periods.reopenMonth': ['denetim.list'],
};
