import { foldChars } from '../../text/folding.ts';

/** Decisions that others cite and amend by their name alone; of two with one name the one in force. */
export const KARAR_ADLARI = {
  '88/12944': 'Kaynak Kullanımını Destekleme Fonu Hakkında Karar',
  '2007/13033': 'Mal ve Hizmetlere Uygulanacak Katma Değer Vergisi Oranlarının Tespitine İlişkin Karar',
  '9903': 'Yatırımlarda Devlet Yardımları Hakkında Karar',
} as const;

const NUMARALAR = new Map(Object.entries(KARAR_ADLARI).map(([no, ad]) => [foldChars(ad), no]));

export const kararNumarasi = (ad: string): string | null => NUMARALAR.get(foldChars(ad)) ?? null;
