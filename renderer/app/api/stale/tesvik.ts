import { CASH_READS } from './nakit.ts';
import type { StaleRules } from './rules.ts';

export const tesvik: StaleRules = {
  argeBordro: ['destek', 'degerlendirme', 'merkez', 'companies.deletability'],
  argeInd: ['degerlendirme', 'merkez', 'companies.deletability'],
  destek: [
    'argeBordro',
    'argeInd',
    'teknokent',
    'istisna',
    'giris',
    'ihrac',
    'tkd',
    'degerlendirme',
    'merkez',
    'companies.deletability',
  ],
  destekKatalog: ['tkd'],
  dovizDonusum: ['ihrac', 'degerlendirme', 'merkez', 'companies.deletability'],
  'dovizDonusum.gorevOlustur': ['gorev', 'tasks', 'genelbakis'],
  giris: ['ihrac', 'degerlendirme', 'merkez', 'companies.deletability'],
  ihrac: ['giris', 'degerlendirme', 'merkez', 'companies.deletability'],
  indirimliKv: ['tesvik', 'vergiHesap', 'companies.deletability'],
  istisna: ['degerlendirme', 'companies.deletability', 'merkez'],
  kurulus: ['degerlendirme'],
  tkd: ['destek', 'merkez', 'companies.deletability', 'cashflowItems', ...CASH_READS],
  tesvik: [
    'tesvikYasam',
    'indirimliKv',
    'istisna',
    'vergiHesap',
    'degerlendirme',
    'merkez',
    'companies.deletability',
  ],
  teknokent: ['degerlendirme', 'merkez', 'companies.deletability'],
  tesvikYasam: ['istisna', 'degerlendirme', 'companies.deletability'],
};
