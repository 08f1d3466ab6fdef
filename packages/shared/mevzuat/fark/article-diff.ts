/*
 * Compares two versions of a legal text and tells what happened to each article. diffMaddeler
 * pairs the articles by anahtar, hands each pair, or a lone article with null, to maddeFarkiUret,
 * and puts the results in reading order; maddeFarkOzeti then adds them up. maddeFarkiUret splits
 * the texts into paragraphs and leaves their comparison and the counting of words to the helpers
 * it imports.
 */
import type { Yururluk } from '../kayit/kinds.ts';
import type { MaddeTuru } from '../kayit/madde-anahtari.ts';
import { type Ibare, yururlukIbareleri } from '../metin/ibareler.ts';
import {
  bosluksuz,
  butunFikra,
  type FarkDurumu,
  type FikraFarki,
  fikraFarklari,
  fikralaraBol,
} from './paragraphs.ts';
import { farkKelimeSayilari, kelimeSayisi } from './word-diff.ts';

export interface FarkMaddesi {
  anahtar: string;
  no: string;
  tur: MaddeTuru;
  baslik: string | null;
  metin: string;
  yururluk: Yururluk;
}

export interface MaddeFarki extends Pick<FarkMaddesi, 'anahtar' | 'no' | 'tur' | 'baslik'> {
  /** Only when the heading changed. */
  oncekiBaslik: string | null;
  durum: FarkDurumu;
  /** It was in force before and is repealed now. */
  mulgaOldu: boolean;
  yenidenYururluge: boolean;
  /** None of an article that stayed as it was. */
  fikralar: FikraFarki[];
  eklenenKelime: number;
  cikarilanKelime: number;
  /** The notes of changes that only the new text has. */
  yeniIbareler: Ibare[];
}

export function maddeFarkiUret(eski: FarkMaddesi | null, yeni: FarkMaddesi | null): MaddeFarki {
  const shown = yeni ?? eski;
  // At least one side is needed. diffMaddeler meets this, as it calls with an article in hand each
  // time.
  if (!shown) throw new Error('diffMaddeler: boş madde çifti.');
  const { anahtar, no, tur, baslik } = shown;
  const fark: MaddeFarki = {
    anahtar,
    no,
    tur,
    baslik,
    oncekiBaslik: null,
    durum: 'ayni',
    mulgaOldu: eski?.yururluk === 'yururlukte' && yeni?.yururluk === 'mulga',
    yenidenYururluge: eski?.yururluk === 'mulga' && yeni?.yururluk === 'yururlukte',
    fikralar: [],
    eklenenKelime: 0,
    cikarilanKelime: 0,
    yeniIbareler: [],
  };
  if (!yeni || !eski) {
    const durum = yeni ? 'eklendi' : 'cikarildi';
    return {
      ...fark,
      durum,
      fikralar: fikralaraBol(shown.metin).map((fikra, place) => butunFikra(durum, fikra, place)),
      [yeni ? 'eklenenKelime' : 'cikarilanKelime']: kelimeSayisi(shown.metin),
      yeniIbareler: yeni ? yururlukIbareleri(yeni.metin) : [],
    };
  }
  // No heading and an empty one count as the same.
  const sameHeading = (eski.baslik ?? '') === (yeni.baslik ?? '');
  // The result says 'ayni', yet mulgaOldu or yenidenYururluge may be true in it, because yururluk
  // can change without a word of the text.
  if (sameHeading && bosluksuz(eski.metin) === bosluksuz(yeni.metin)) return fark;

  const fikralar = fikraFarklari(fikralaraBol(eski.metin), fikralaraBol(yeni.metin));
  const { eklenen, cikarilan } = farkKelimeSayilari(
    fikralar.filter(({ durum }) => durum !== 'ayni').flatMap(({ segmentler }) => segmentler),
  );
  // Notes are compared by their raw text without whitespace, so one that merely wraps differently
  // isn't told as new.
  const known = new Set(yururlukIbareleri(eski.metin).map(({ ham }) => bosluksuz(ham)));
  return {
    ...fark,
    durum: 'degisti',
    oncekiBaslik: sameHeading ? null : eski.baslik,
    fikralar,
    eklenenKelime: eklenen,
    cikarilanKelime: cikarilan,
    yeniIbareler: yururlukIbareleri(yeni.metin).filter(({ ham }) => !known.has(bosluksuz(ham))),
  };
}

/** Article by article, in the order of the new text; a removed one stands where it stood. */
export function diffMaddeler(eski: readonly FarkMaddesi[], yeni: readonly FarkMaddesi[]): MaddeFarki[] {
  const old = new Map(eski.map((madde) => [madde.anahtar, madde]));
  const kept = new Set(yeni.map(({ anahtar }) => anahtar));
  /** The removed articles behind the one that stayed before them. */
  const removed = new Map<string | null, MaddeFarki[]>([[null, []]]);
  // The last old article that still exists, null until there is one. If 0 and 2 are gone from 0,
  // 1, 2, 3, then 0 is filed under null and 2 behind article 1.
  let before: string | null = null;
  for (const madde of eski)
    if (kept.has(madde.anahtar)) before = madde.anahtar;
    else removed.set(before, [...(removed.get(before) ?? []), maddeFarkiUret(madde, null)]);
  return [
    ...(removed.get(null) ?? []),
    ...yeni.flatMap((madde) => [
      maddeFarkiUret(old.get(madde.anahtar) ?? null, madde),
      ...(removed.get(madde.anahtar) ?? []),
    ]),
  ];
}

export interface MaddeFarkOzeti extends Record<FarkDurumu, number> {
  toplam: number;
  mulgaOlan: number;
  eklenenKelime: number;
  cikarilanKelime: number;
}

export function maddeFarkOzeti(farklar: readonly MaddeFarki[]): MaddeFarkOzeti {
  const ozet: MaddeFarkOzeti = {
    toplam: farklar.length,
    ayni: 0,
    degisti: 0,
    eklendi: 0,
    cikarildi: 0,
    mulgaOlan: 0,
    eklenenKelime: 0,
    cikarilanKelime: 0,
  };
  for (const fark of farklar) {
    // durum is also the name of its counter, so each state needs a field that starts at 0.
    ozet[fark.durum]++;
    if (fark.mulgaOldu) ozet.mulgaOlan++;
    ozet.eklenenKelime += fark.eklenenKelime;
    ozet.cikarilanKelime += fark.cikarilanKelime;
  }
  return ozet;
}
