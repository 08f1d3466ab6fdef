// What is left of a completed investment's contribution rises every year by the revaluation rate (KVK md. 32/A-2).
import { type Decimal, toMoney, ZERO } from '../../money/decimal.ts';
import { tlMetni, yuzdeMetni } from '../hesap/texts.ts';

export interface Degerleme {
  /** What earlier years have added. */
  onceki: Decimal;
  /** The year's rate: zero up to the year of completion, none where the ledger lacks it. */
  oran: Decimal | null;
  /** The rate is that of a quarter: the year's may be another. */
  gecici: boolean;
  /** Earlier years whose rate the ledger lacks. */
  eksikYillar: readonly number[];
  /** The investment was complete before the year, which is no part of its investment period any more. */
  tamamlandi: boolean;
  /** The investment is complete, but nobody knows since when. */
  tarihsiz: boolean;
  /** The first year whose use may stand among what was used before the ledger began; none where there is none. */
  yilsizKullanim: number | null;
  /** The year of the completion visa, where the investment may have been complete in the one before. */
  vizeYili: number | null;
}

export const DEGERLEMESIZ: Degerleme = {
  onceki: ZERO,
  oran: ZERO,
  gecici: false,
  eksikYillar: [],
  tamamlandi: false,
  tarihsiz: false,
  yilsizKullanim: null,
  vizeYili: null,
};

export interface DegerlenmisKatki {
  /** What this year adds. */
  artis: Decimal;
  adim: string | null;
  notlar: string[];
}

const RULE = 'Yatırım tamamlandıktan sonra kalan katkı yeniden değerleme oranında artırılır (KVK md. 32/A-2)';

export const artirilmayanNotu = (years: readonly number[], why = 'defterde olmadığı'): string =>
  `${RULE}; ${years.join(', ')} yılının oranı ${why} için o yıl artırılmadı.`;

/** `acilis` is what was left at the year's start. A rate that the user typed goes before the ledger's. */
export function degerlenmis(
  acilis: Decimal,
  { oran: official, gecici, eksikYillar, tarihsiz, yilsizKullanim, vizeYili }: Degerleme,
  year: number,
  typed?: Decimal | null,
): DegerlenmisKatki {
  if (acilis.lessThanOrEqualTo(0)) return { artis: ZERO, adim: null, notlar: [] };
  const oran = typed ?? official;
  const artis = oran ? toMoney(acilis.times(oran)) : ZERO;
  const unknown = [...eksikYillar, ...(oran ? [] : [year])];
  return {
    artis,
    adim: artis.isZero()
      ? null
      : `devreden katkı ${tlMetni(acilis)} × (1 + ${yuzdeMetni(oran)}) = ${tlMetni(acilis.plus(artis))}.`,
    notlar: [
      ...(unknown.length ? [artirilmayanNotu(unknown)] : []),
      ...(tarihsiz && !typed
        ? [`${RULE}; tamamlama vizesinin tarihi belgede yazmadığı için artırılmadı. Tarihi belgeye girin.`]
        : []),
      ...(vizeYili && !typed
        ? [
            `Tamamlama vizesi ${vizeYili} yılında alındı. Yatırım bir önceki yılda bittiyse kalan katkı ${vizeYili} yılında da artar (KVK md. 32/A-2); Katkı Kullanım Defteri’nin Kazanç ve rejim sekmesinde tam işletme tarihini yazın.`,
          ]
        : []),
      ...(yilsizKullanim
        ? [
            `Belgeye yazılan önceki kullanımın yılı bilinmediği için tamamı yatırım tamamlanmadan yapılmış sayıldı. ${yilsizKullanim} yılında ya da sonra kullanılan kısım varsa kalan katkı olduğundan az çıkar; son kullanım yılından kalan katkıyı belgeye yazın.`,
          ]
        : []),
      ...(gecici && !typed && !artis.isZero()
        ? ['Kalan katkı dönemin geçici oranıyla artırıldı; yıl sonunda yıllık oran uygulanır.']
        : []),
    ],
  };
}
