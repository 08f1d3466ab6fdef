// What the five kinds of comparison share.
import { KARSILASTIRMA_TUR_BILGISI, type KarsilastirmaTuru } from '#shared/karsilastirma/kinds.ts';
import { type Figure, figure, missing } from '#shared/money/figure.ts';
import { fromMinor } from '#shared/money/minor.ts';
import type { SourceRef } from '#shared/money/source-ref.ts';
import { eksikSonuc, type KarsilastirmaGirdisi, type KarsilastirmaSonucu, karsilastir } from './compare.ts';

export type TurSonucu = KarsilastirmaSonucu<KarsilastirmaTuru>;

export interface Hareket {
  borcMinor: number;
  alacakMinor: number;
}

export const YONLER = ['borc', 'alacak'] as const;
export type Yon = (typeof YONLER)[number];

/**
 * Builds the field name from the side, 'borc' giving borcMinor, so YONLER and the fields of
 * Hareket must be renamed together. A missing record counts as 0.
 */
export const tutarOf = (hareket: Hareket | undefined, yon: Yon): number => hareket?.[`${yon}Minor`] ?? 0;

export const para = (minor: number, source: SourceRef, note?: string): Figure =>
  figure(fromMinor(minor), [source], { unit: 'para', note });

/** A ledger may hold some accounts only, those of the customers for example: the others are unknown, not zero. */
export const hesapYok = (anaKod: string, muavin: SourceRef): Figure =>
  missing(`muavinde ${anaKod} hesabı yok, karşılaştırılamadı.`, [muavin], [`${anaKod} hesabı`], 'para');

/**
 * The kind decides the labels of both sides. They are spread in after the caller's input, so they
 * win over anything it might carry under the same names.
 */
export function turuKarsilastir(
  tur: KarsilastirmaTuru,
  girdi: Pick<KarsilastirmaGirdisi<string>, 'kalemler' | 'kaynakEtiketi' | 'notlar' | 'bosNeden'>,
): TurSonucu {
  const { solEtiket, sagEtiket } = KARSILASTIRMA_TUR_BILGISI[tur];
  return karsilastir({ ...girdi, tur, solEtiket, sagEtiket });
}

/**
 * For a kind that can't be compared because a book is absent: it carries the reason and the same
 * two labels as a real comparison, so readers see which sides were meant.
 */
export function defterYok(tur: KarsilastirmaTuru, neden: string, kaynakEtiketi?: string | null): TurSonucu {
  const { solEtiket, sagEtiket } = KARSILASTIRMA_TUR_BILGISI[tur];
  return eksikSonuc(tur, solEtiket, sagEtiket, neden, kaynakEtiketi);
}
