import type { StaleRules } from './rules.ts';

export const beyanname: StaleRules = {
  'mutabakat.dosyaKaydet': ['companies.deletability'],
  'efaturaXml.kaydet': ['companies.deletability'],
  'efaturaXml.mutabakatListesi': ['mutabakat.dosyalar'],
  'beyanname.kaydet': ['companies.deletability'],
};
