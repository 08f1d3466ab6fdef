/*
 * Gathers the support procedures of seven sibling modules, from the programme catalogue through
 * projects and their entries to allocations, into one list that can be handed on as a whole.
 */
import {
  destekDestekler,
  destekDurumDegistir,
  destekEtkiCoz,
  destekTahsisKaydet,
  destekTahsisKaynaklari,
  destekTahsisler,
} from './allocations.ts';
import { destekKatalogEkDurum, destekKatalogEkKaydet, destekKatalogKartlar } from './catalogue-entries.ts';
import {
  destekGelirKaydet,
  destekGelirler,
  destekGiderKaydet,
  destekGiderler,
  destekZamanKaydet,
  destekZamanlar,
} from './entries.ts';
import {
  destekCagriKaydet,
  destekKatalog,
  destekKatalogDurum,
  destekKuralKaydet,
  destekProgramKaydet,
} from './programs.ts';
import {
  destekIsPaketiKaydet,
  destekIsyeriKaydet,
  destekProjeAyrinti,
  destekProjeKaydet,
  destekProjeler,
  destekTarafKaydet,
} from './projects.ts';
import { destekDestekKaydet } from './supports.ts';
import { destekSurumKaydet } from './versions.ts';

/**
 * `as const` makes this a tuple, so the literal name, input and output of each procedure stay
 * visible to the type system; otherwise the elements would merge into one union type. Importing a
 * procedure isn't enough: until it is named here, it isn't part of the list.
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
