// Where the accounting programs keep a firm's card. Of several names the first that exists is taken.
import { defined } from '../../money/defined.ts';
import type { CompanySourceField } from '../../sirket/companies/source-fields.ts';

/**
 * Candidate names for one accounting program, listed by preference. A name that a given
 * installation lacks does no harm as long as another in its list exists.
 */
export interface FirmCardCandidates {
  /** The database that all firms share. */
  sharedDatabase: string;
  /**
   * tablesFound keeps the order of the names it is given, so an earlier table comes ahead of a
   * later one even if the catalogue lists them the other way round.
   */
  tables: readonly string[];
  /**
   * Under sameText, spellings that differ in letter case alone count as one name; an underscore
   * makes a different name and needs its own entry.
   */
  codeColumns: readonly string[];
  /**
   * Kept apart from `fields`, whose keys are the company's source fields.
   */
  activityColumns: readonly string[];
  /**
   * Keyed by the full set of source fields, so a new field doesn't compile until both programs
   * have a list for it.
   */
  fields: Readonly<Record<CompanySourceField, readonly string[]>>;
}

/**
 * The shared database names also stand in DATABASE_NAME_RULES, which keeps those databases from
 * being selected as a firm's. Change the two together.
 */
export const FIRM_INFO_CANDIDATES = defined<Readonly<Record<'zirve' | 'gms', FirmCardCandidates>>>(
  {
    zirve: {
      sharedDatabase: 'zirvegenel',
      tables: ['FirmalarListesi', 'sirketbilgileri', 'bilgifirma'],
      codeColumns: ['FirmaKodu', 'Firmakodu'],
      activityColumns: ['NaceKodu', 'Nace', 'FaaliyetKodu'],
      fields: {
        name: ['Unvan', 'Firmaunvani', 'Adi'],
        taxNo: ['Vergino', 'Vkn', 'vergikimlikno'],
        taxOffice: ['Vergidairesi'],
        address: ['Adres'],
        district: ['Ilce', 'ilc'],
        city: ['Il', 'Sehir'],
        postalCode: ['pk', 'PostaKodu'],
        phone: ['Telefon', 'Tel'],
        email: ['Email', 'Eposta'],
        website: ['web', 'Website'],
        contactPerson: ['yetkili'],
        tradeRegistryNo: ['Ticaretsicilno', 'TicaretSicilNo', 'TicSicilNo'],
        mersisNo: ['MersisNo'],
      },
    },
    gms: {
      sharedDatabase: 'GMSNETORTAK',
      tables: ['T_BIL_FIRMA'],
      codeColumns: ['FIRMA_KODU', 'FIRMAKODU', 'FIRMA_NO', 'FIRMANO', 'KOD'],
      activityColumns: ['NACE_KODU', 'NACEKODU', 'NACE', 'FAALIYET_KODU', 'FAALIYETKODU'],
      fields: {
        name: ['FIRMA_UNVANI', 'UNVAN', 'UNVANI', 'FIRMA_ADI', 'FIRMAADI', 'ADI'],
        taxNo: ['VERGI_NO', 'VERGINO', 'VKN'],
        taxOffice: ['VERGI_DAIRESI', 'VERGIDAIRESI'],
        address: ['ADRES', 'ADRES1'],
        district: ['ILCE'],
        city: ['IL', 'SEHIR'],
        postalCode: ['POSTA_KODU', 'POSTAKODU'],
        phone: ['TELEFON', 'TELEFON1', 'TEL'],
        email: ['EMAIL', 'E_POSTA', 'EPOSTA'],
        website: ['WEB', 'WEB_ADRESI'],
        contactPerson: ['YETKILI'],
        tradeRegistryNo: ['TICARET_SICIL_NO', 'TICARETSICILNO', 'TIC_SICIL_NO'],
        mersisNo: ['MERSIS_NO', 'MERSISNO'],
      },
    },
  },
  'Tablo ve sütun adları adaydır: Zirve’de ticaret sicil sütunu, GMS.NET’te bütün adlar ve iki programda faaliyet kodu sütunu gerçek kurulumda doğrulanmalıdır.',
  '2026-10-18',
);

/** How many firms' titles one scan looks up. */
export const FIRM_TITLE_LOOKUP_LIMIT = 500;
