/*
 * Names single operations, not namespaces: the three that save reach companies.deletability, those
 * of mutabakat reach karsilastirma.
 */
import type { StaleRules } from './rules.ts';

export const beyanname: StaleRules = {
  'mutabakat.dosyaKaydet': ['karsilastirma', 'companies.deletability'],
  'mutabakat.dosyaArsivle': ['karsilastirma'],
  'mutabakat.kayitArsivle': ['karsilastirma'],
  'efaturaXml.kaydet': ['companies.deletability'],
  'efaturaXml.mutabakatListesi': ['mutabakat.dosyalar', 'karsilastirma'],
  'beyanname.kaydet': ['companies.deletability'],
};
