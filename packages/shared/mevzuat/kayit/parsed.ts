import type { MevzuatTuru, Yururluk } from './kinds.ts';
import type { MaddeTuru } from './madde-anahtari.ts';

export interface AyristirilmisMadde {
  /** From 1, in the order of the text. */
  sira: number;
  tur: MaddeTuru;
  no: string;
  anahtar: string;
  baslik: string | null;
  metin: string;
  yururluk: Yururluk;
}

/** A text of the law, read into its articles. */
export interface AyristirilmisMevzuat {
  tur: MevzuatTuru;
  numara: string | null;
  ad: string;
  kabulTarihi: string | null;
  resmiGazeteTarihi: string | null;
  resmiGazeteSayisi: string | null;
  /** The lines above the first article; may be empty. */
  ustBilgi: string;
  maddeler: AyristirilmisMadde[];
}

/** A ruling as the tax authority's list gives it. */
export interface Ozelge {
  id: number;
  kanunNo: string | null;
  kanunAdi: string | null;
  tarih: string | null;
  ozelgeNo: string | null;
  baslik: string;
  url: string | null;
  metin: string;
  /** The text is longer than what is kept of it. */
  kisaltildi: boolean;
}

/** Two downloads give the same text here exactly when nothing changed in any article. */
export const kanonikMevzuatMetni = ({ maddeler }: Pick<AyristirilmisMevzuat, 'maddeler'>): string =>
  maddeler
    .map(({ anahtar, baslik, yururluk, metin }) => JSON.stringify([anahtar, baslik ?? '', yururluk, metin]))
    .join('\n');
