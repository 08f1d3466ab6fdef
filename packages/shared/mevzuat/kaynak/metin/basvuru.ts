import type { MevzuatTuru } from '../../kayit/kinds.ts';
import { KAYNAK_ADRESLERI } from '../kaynaklar.ts';

/** What the legislation portal knows a text by. */
export interface MevzuatBasvurusu {
  /** The portal's code of the kind. */
  tur: number;
  /** The series of the collected laws in which it was printed. */
  tertip: number;
  no: string;
}

/**
 * The codes and series under which a kind's texts lie, the likeliest first: the number of a law doesn't tell its series,
 * and regulations are numbered by who made them.
 */
const YERLER = {
  kanun: [
    { tur: 1, tertip: 5 },
    { tur: 1, tertip: 4 },
    { tur: 1, tertip: 3 },
  ],
  khk: [{ tur: 4, tertip: 5 }],
  cbk: [{ tur: 19, tertip: 5 }],
  cb_karari: [{ tur: 20, tertip: 5 }],
  tuzuk: [{ tur: 2, tertip: 5 }],
  yonetmelik: [
    { tur: 7, tertip: 5 },
    { tur: 21, tertip: 5 },
  ],
  teblig: [{ tur: 9, tertip: 5 }],
  genelge: [{ tur: 22, tertip: 5 }],
} as const satisfies Partial<Record<MevzuatTuru, readonly Omit<MevzuatBasvurusu, 'no'>[]>>;

export type IndirilebilirTur = keyof typeof YERLER;
export const INDIRILEBILIR_TURLER = Object.keys(YERLER) as IndirilebilirTur[];

/** Numbers began anew in 1960, and newer laws have those of these taxes' laws: 7338 is also an amending law of 2021. */
const ESKI_KANUNLARIN_TERTIBI: Readonly<Record<string, number>> = {
  '193': 4,
  '213': 4,
  '6183': 3,
  '6802': 3,
  '7338': 3,
};

/** Under which identities the portal may have the text, the likeliest first. */
export function basvuruOlustur(tur: IndirilebilirTur, no: string): MevzuatBasvurusu[] {
  const tertip = tur === 'kanun' ? ESKI_KANUNLARIN_TERTIBI[no] : undefined;
  const yerler: readonly Omit<MevzuatBasvurusu, 'no'>[] = tertip ? [{ tur: 1, tertip }] : YERLER[tur];
  return yerler.map((yer) => ({ ...yer, no }));
}

const kimlik = ({ tur, tertip, no }: MevzuatBasvurusu): string => `${tur}.${tertip}.${no}`;

export const kaynakAnahtariOf = (basvuru: MevzuatBasvurusu): string => `mevzuat:${kimlik(basvuru)}`;

/** Communiqués and institutions' regulations lie in a folder of their own. */
const APART: readonly number[] = [7, 9];

export const mevzuatMetinAdresi = (basvuru: MevzuatBasvurusu, bicim: 'pdf' | 'doc'): string =>
  `${KAYNAK_ADRESLERI.mevzuat}MevzuatMetin/${APART.includes(basvuru.tur) ? 'yonetmelik/' : ''}${kimlik(basvuru)}.${bicim}`;

export const mevzuatSayfaAdresi = ({ tur, tertip, no }: MevzuatBasvurusu): string =>
  `${KAYNAK_ADRESLERI.mevzuat}mevzuat?MevzuatNo=${no}&MevzuatTur=${tur}&MevzuatTertip=${tertip}`;
