/*
 * Maps writes about incentives and supports to the reads they outdate. Most reach degerlendirme,
 * merkez and companies.deletability, and those that change the overviews add OVERVIEW. Writes that
 * touch cash as well take CASH_READS from the nakit rules.
 */
import { CASH_READS } from './nakit.ts';
import type { StaleRules } from './rules.ts';

/** Both count the running records and tell what is left of the contribution. */
const OVERVIEW = ['genelbakis.ozet', 'ozet'] as const;

/**
 * Each list stands for itself: destekKatalog names tkd and kos, but the destek and cash reads
 * under those two keys aren't part of its entry. CASH_READS doesn't hold cashflowItems, so kos and
 * tkd name it separately; with degerlendirme given twice, their 17 entries are 16 different reads.
 */
export const tesvik: StaleRules = {
  argeBordro: ['destek', 'degerlendirme', 'merkez', 'companies.deletability'],
  argeInd: [...OVERVIEW, 'ymm', 'degerlendirme', 'merkez', 'companies.deletability'],
  destek: [
    ...OVERVIEW,
    'argeBordro',
    'argeInd',
    'teknokent',
    'istisna',
    'giris',
    'ihrac',
    'tkd',
    'ymm',
    'degerlendirme',
    'merkez',
    'companies.deletability',
  ],
  destekKatalog: ['tkd', 'kos'],
  dovizDonusum: [...OVERVIEW, 'ihrac', 'degerlendirme', 'merkez', 'companies.deletability'],
  'dovizDonusum.gorevOlustur': ['gorev', 'tasks', 'genelbakis'],
  giris: [...OVERVIEW, 'ymm', 'ihrac', 'degerlendirme', 'merkez', 'companies.deletability'],
  ihrac: ['ymm', 'giris', 'degerlendirme', 'merkez', 'companies.deletability'],
  indirimliKv: ['ozet', 'tesvik', 'vergiHesap', 'companies.deletability'],
  istisna: [...OVERVIEW, 'degerlendirme', 'companies.deletability', 'merkez'],
  kos: ['destek', 'degerlendirme', 'merkez', 'companies.deletability', 'cashflowItems', ...CASH_READS],
  kurulus: ['degerlendirme'],
  tkd: ['destek', 'degerlendirme', 'merkez', 'companies.deletability', 'cashflowItems', ...CASH_READS],
  tesvik: [
    ...OVERVIEW,
    'tesvikYasam',
    'indirimliKv',
    'istisna',
    'vergiHesap',
    'degerlendirme',
    'merkez',
    'companies.deletability',
  ],
  teknokent: [...OVERVIEW, 'ymm', 'degerlendirme', 'merkez', 'companies.deletability'],
  tesvikYasam: [
    // An application's date decides which spendings earn contribution.
    ...OVERVIEW,
    'tesvik',
    'indirimliKv',
    'vergiHesap',
    'bulgu',
    'istisna',
    'degerlendirme',
    'companies.deletability',
  ],
  ymm: ['degerlendirme', 'companies.deletability'],
};
