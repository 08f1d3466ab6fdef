import type { StaleRules } from './rules.ts';

export const tesvik: StaleRules = {
  argeBordro: ['destek', 'degerlendirme', 'merkez', 'companies.deletability'],
  argeInd: ['degerlendirme', 'merkez', 'companies.deletability'],
  destek: ['argeBordro', 'argeInd', 'istisna', 'degerlendirme', 'merkez', 'companies.deletability'],
  dovizDonusum: ['degerlendirme', 'merkez', 'companies.deletability'],
  'dovizDonusum.gorevOlustur': ['gorev', 'tasks', 'genelbakis'],
  giris: ['degerlendirme', 'merkez', 'companies.deletability'],
  istisna: ['degerlendirme', 'companies.deletability', 'merkez'],
  kurulus: ['degerlendirme'],
};
