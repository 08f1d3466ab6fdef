// What a firm's information file gives a company card.
import { type BookType, mustKeepBalanceSheet } from '../../sirket/companies/book-types.ts';
import type { CompanyType } from '../../sirket/companies/company-types.ts';
import { evaluateFirmInfo, type FirmCardValues } from '../../sirket/companies/firm-info.ts';
import { typeInTitle } from '../../sirket/companies/title-type.ts';
import type { Kunye } from './kunye.ts';

const NOTE_LENGTH = 1000;

export function sirketNotu({ faaliyetKodu, sgk }: Kunye, program: string): string {
  const workplace = [
    sgk.kanunNo && `kanun no ${sgk.kanunNo}`,
    sgk.isyeriTuru && `işyeri türü ${sgk.isyeriTuru}`,
    sgk.mulkiyetDurumu && `mülkiyet ${sgk.mulkiyetDurumu}`,
    sgk.dosyaAcilis && `dosya açılış ${sgk.dosyaAcilis}`,
    sgk.iskurIsyeriNo && `İŞKUR işyeri no ${sgk.iskurIsyeriNo}`,
  ].filter(Boolean);
  return [
    `${program} klasöründen aktarıldı; şirket türü ve alanlar doğrulanmalı.`,
    faaliyetKodu && `Kaynakta faaliyet kodu: ${faaliyetKodu} (doğrulanmalı).`,
    workplace.length && `SGK işyeri bilgileri (kaynakta): ${workplace.join(', ')}.`,
  ]
    .filter(Boolean)
    .join(' ')
    .slice(0, NOTE_LENGTH);
}

/** A company's file may hold an identity number too: its manager's. */
export const gercekKisiMi = ({ unvan, kimlikTuru, digerKimlikNo }: Kunye): boolean =>
  kimlikTuru === 'TCKN' || (digerKimlikNo !== null && !typeInTitle(unvan));

/** The file names no type: it is read from the title, and never so that it forbids the book that the firm keeps. */
export function sirketTuru(kunye: Kunye): CompanyType {
  const { unvan, defterTuru } = kunye;
  if (defterTuru === 'serbest_meslek') return 'SERBEST_MESLEK';
  if (gercekKisiMi(kunye)) return 'SAHIS';
  const type = typeInTitle(unvan) ?? 'DIGER';
  return defterTuru && defterTuru !== 'bilanco' && mustKeepBalanceSheet(type) ? 'DIGER' : type;
}

/** Neither the source nor the law tells the firm's book type: whoever has its card opened chooses it. */
export const defterSorulurMu = (kunye: Kunye): boolean =>
  !kunye.defterTuru && !mustKeepBalanceSheet(sirketTuru(kunye));

/** The firm with the book type that was chosen for it, and what to say where none was. */
export function defteriyle<Firm extends Kunye>(kunye: Firm, secilen: BookType | null) {
  if (!defterSorulurMu(kunye)) return { kunye, uyari: null };
  return secilen
    ? { kunye: { ...kunye, defterTuru: secilen }, uyari: null }
    : { kunye, uyari: 'Defter türü kaynakta yazmıyor; kartta bilanço esası duruyor, doğrulayın.' };
}

type Card = Parameters<typeof evaluateFirmInfo>[0];

const EMPTY_CARD: Card = {
  name: '',
  taxNo: null,
  taxOffice: null,
  address: null,
  district: null,
  city: null,
  postalCode: null,
  phone: null,
  email: null,
  website: null,
  contactPerson: null,
  tradeRegistryNo: null,
  mersisNo: null,
};

/** The valid values that differ from the card's, and the names of the fields whose value the card can't take. */
export function kartDegerleri(kunye: Kunye, card = EMPTY_CARD) {
  const cell = (value: string | null) => ({ column: 'SirketBilgileri', value });
  const { values, fields } = evaluateFirmInfo(card, {
    name: cell(kunye.unvan?.slice(0, 200) ?? null),
    taxNo: cell(kunye.kimlikNo),
    taxOffice: cell(kunye.vergiDairesi),
    address: cell(kunye.adres),
    district: cell(kunye.ilce),
    city: cell(kunye.il),
    postalCode: cell(kunye.postaKodu),
    phone: cell(kunye.telefon),
    email: cell(kunye.eposta),
    website: cell(kunye.web),
    mersisNo: cell(kunye.mersisNo),
  } satisfies FirmCardValues);
  return { values, gecersiz: fields.filter(({ status }) => status === 'gecersiz').map(({ label }) => label) };
}
