/*
 * Gathers the support procedures of seven modules, for the catalogue, projects, project entries,
 * supports and allocations, into one list that can be handed on as a whole.
 */
import { destekDestekKaydet } from './destek-destek.ts';
import { destekKatalogEkDurum, destekKatalogEkKaydet, destekKatalogKartlar } from './destek-katalog.ts';
import {
  destekGelirKaydet,
  destekGelirler,
  destekGiderKaydet,
  destekGiderler,
  destekZamanKaydet,
  destekZamanlar,
} from './destek-kayitlar.ts';
import {
  destekCagriKaydet,
  destekKatalog,
  destekKatalogDurum,
  destekKuralKaydet,
  destekProgramKaydet,
} from './destek-program.ts';
import {
  destekIsPaketiKaydet,
  destekIsyeriKaydet,
  destekProjeAyrinti,
  destekProjeKaydet,
  destekProjeler,
  destekTarafKaydet,
} from './destek-proje.ts';
import { destekSurumKaydet } from './destek-surum.ts';
import {
  destekDestekler,
  destekDurumDegistir,
  destekEtkiCoz,
  destekTahsisKaydet,
  destekTahsisKaynaklari,
  destekTahsisler,
} from './destek-tahsis.ts';

/**
 * `as const` keeps this a tuple in which each procedure retains its own name, input and output
 * types; a plain array would widen them to one union. A new procedure has to be added here by
 * hand, since importing it alone doesn't put it on the list.
 */
export const destekContracts = [
  destekKatalog,
  destekProgramKaydet,
  destekSurumKaydet,
  destekCagriKaydet,
  destekKuralKaydet,
  destekKatalogDurum,
  destekKatalogKartlar,
  destekKatalogEkKaydet,
  destekKatalogEkDurum,
  destekProjeler,
  destekProjeAyrinti,
  destekZamanlar,
  destekGiderler,
  destekGelirler,
  destekIsyeriKaydet,
  destekProjeKaydet,
  destekTarafKaydet,
  destekIsPaketiKaydet,
  destekZamanKaydet,
  destekGiderKaydet,
  destekGelirKaydet,
  destekDestekler,
  destekDestekKaydet,
  destekTahsisler,
  destekTahsisKaynaklari,
  destekTahsisKaydet,
  destekDurumDegistir,
  destekEtkiCoz,
] as const;
