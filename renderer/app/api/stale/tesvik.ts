import type { StaleRules } from './rules.ts';

export const tesvik: StaleRules = {
  argeBordro: ['destek', 'degerlendirme', 'merkez', 'companies.deletability'],
  argeInd: ['degerlendirme', 'merkez', 'companies.deletability'],
  destek: [
    'argeBordro',
    'argeInd',
    'istisna',
    'giris',
    'ihrac',
    'degerlendirme',
    'merkez',
    'companies.deletability',
  ],
  dovizDonusum: ['ihrac', 'degerlendirme', 'merkez', 'companies.deletability'],
  'dovizDonusum.gorevOlustur': ['gorev', 'tasks', 'genelbakis'],
  giris: ['ihrac', 'degerlendirme', 'merkez', 'companies.deletability'],
  ihrac: ['giris', 'degerlendirme', 'merkez', 'companies.deletability'],
  istisna: ['degerlendirme', 'companies.deletability', 'merkez'],
  kurulus: ['degerlendirme'],
};
