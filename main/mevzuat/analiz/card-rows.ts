import type { DegisiklikKarti } from '#shared/mevzuat/gazete/kart/kart.ts';
import { foldChars } from '#shared/text/folding.ts';
import type { MevzuatKarti, YeniMevzuatKarti } from '../../db/stores/mevzuat/cards.ts';
import { type OncekiHal, type OncekiKarti, oncekiYamasi } from './previous-text.ts';
import { okuHedef, okuKonum } from './stored-json.ts';

const jsonOrNone = (value: unknown): string | null => (value ? JSON.stringify(value) : null);

/** The row of a card that the analysis found, with its article's earlier text frozen beside it. */
export const kartSatiri = (
  kart: DegisiklikKarti,
  { analizId, parcaId }: { analizId: string; parcaId: string },
  hal: OncekiHal,
): YeniMevzuatKarti => ({
  analizId,
  parcaId,
  sira: kart.sira,
  tur: kart.tur,
  bolumBasligi: kart.bolumBasligi,
  bolumTuru: kart.bolumTuru,
  atif: kart.atif,
  hedefTur: kart.hedef?.tur ?? null,
  hedefNo: kart.hedef?.no ?? null,
  hedefAd: kart.hedef?.ad ?? hal.belge?.ad ?? null,
  hedefJson: jsonOrNone(kart.hedef),
  konumEtiketi: kart.konum?.etiket ?? null,
  maddeAnahtari: kart.konum?.anahtar ?? null,
  konumJson: jsonOrNone(kart.konum),
  islem: kart.islem,
  eskiIbare: kart.eskiIbare,
  yeniIbare: kart.yeniIbare,
  ibareYeri: kart.ibareYeri,
  capaIbare: kart.capaIbare,
  yeniMetin: kart.yeniMetin,
  yeniMadde: kart.yeniMadde,
  yururlukTarihi: kart.yururluk.tarih,
  yururlukNotu: kart.yururluk.not,
  kaynakMetin: kart.kaynakMetin,
  elleNedeni: kart.elleNedeni,
  notlarJson: JSON.stringify(kart.notlar),
  ...oncekiYamasi(hal),
  incelemeDurumu: 'yeni',
});

/** A stored card as it was before its earlier text was looked up. */
export const kartKaynagi = (row: MevzuatKarti): OncekiKarti & { row: MevzuatKarti } => ({
  ...row,
  row,
  hedef: okuHedef(row.hedefJson),
  konum: okuKonum(row.konumJson),
});

type AyniKart = Pick<
  YeniMevzuatKarti,
  | 'atif'
  | 'bolumBasligi'
  | 'hedefTur'
  | 'hedefNo'
  | 'hedefAd'
  | 'konumEtiketi'
  | 'kaynakMetin'
  | 'yeniMetin'
  | 'eskiIbare'
>;

/**
 * One for a change however its text came: a PDF breaks lines and sets signs otherwise than the page of a heading. Only
 * laws and decisions are known by their numbers; others of a day may amend their like in the very same words.
 */
export const degisiklikAnahtari = (card: AyniKart): string =>
  [
    card.atif,
    card.hedefTur,
    card.hedefNo ?? card.hedefAd ?? card.bolumBasligi,
    card.konumEtiketi,
    card.kaynakMetin,
    card.yeniMetin,
    card.eskiIbare,
  ]
    .map((part) => foldChars(part ?? '').replace(/[^a-z0-9]/g, ''))
    .join('|');
