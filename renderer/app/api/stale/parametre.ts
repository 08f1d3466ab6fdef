import type { StaleRules } from './rules.ts';

/** Views that read the legal values each time they are asked. */
export const parametre: StaleRules = {
  uyum: [
    'analiz',
    'bordro',
    'sgkTesvik',
    'defter',
    'argeInd',
    'teknokent',
    'argeBordro',
    'degerlendirme',
    'dovizDonusum',
  ],
  'uyum.parametreDuzenle': ['bulgu', 'mevzuat'],
  'uyum.parametreEkle': ['bulgu', 'mevzuat'],
};
