import { foldChars } from '../../text/folding.ts';

/** Decisions that others cite and amend by their name alone; of two with one name the one in force. */
export const KARAR_ADLARI = {
  '88/12944': 'Kaynak Kullanımını Destekleme Fonu Hakkında Karar',
  '2007/13033': 'Mal ve Hizmetlere Uygulanacak Katma Değer Vergisi Oranlarının Tespitine İlişkin Karar',
  '9903': 'Yatırımlarda Devlet Yardımları Hakkında Karar',
} as const;

const NUMARALAR = new Map(Object.entries(KARAR_ADLARI).map(([no, ad]) => [foldChars(ad), no]));

export const kararNumarasi = (ad: string): string | null => NUMARALAR.get(foldChars(ad)) ?? null;

/** The communiqué of the sworn advisers' law that says what they certify; others have its number too. */
export const TASDIK_TEBLIGI = '3568/49';
const TASDIK_TEBLIGI_ADI = /yeminli mali musavirlik\b.*\bteblig.*\(\s*(?:sira|seri) no\s*:\s*49\s*\)/;

export const tebligNumarasi = (ad: string): string | null =>
  TASDIK_TEBLIGI_ADI.test(foldChars(ad)) ? TASDIK_TEBLIGI : null;
