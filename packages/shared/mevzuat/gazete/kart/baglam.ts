// An amending article names a place once and goes on from there: "maddenin ikinci fıkrasında…", "(c) bendinde…".
import { foldChars } from '../../../text/folding.ts';
import { anahtarOlustur } from '../../kayit/madde-anahtari.ts';
import type { Hedef, HedefAdlari } from '../hukum/hedef.ts';
import {
  type Konum,
  type KonumParcalari,
  konumEtiketi,
  konumParcalariniBul,
  MADDE_LISTESI,
  type MaddeBasvurusu,
  maddeBasvurulariniBul,
} from './konum.ts';
import { BELIRSIZ } from './siralar.ts';

/** The place that was spoken of last. */
export interface BaglamKonumu extends Omit<KonumParcalari, 'maddeler'> {
  madde: MaddeBasvurusu | null;
}

export const BOS_KONUM: BaglamKonumu = {
  madde: null,
  fikra: null,
  fikraNo: null,
  bentler: [],
  parca: null,
  tablo: null,
};

export interface CumleBaglami {
  hedef: Hedef | null;
  adlar: HedefAdlari;
  konum: BaglamKonumu;
  /** The places whose phrases were changed last; a phrase named without a place is in them too. */
  yerler: Konum[] | null;
}

/** "maddeye", "aynı fıkranın": the one spoken of last, without the finer parts that were named in it. */
const ANILAN = {
  madde: /\b(?:madde(?:ye|nin|de|den)?|bolum(?:e|un|de|den)?)\b/,
  fikra: /\bfikra(?:ya|nin|da|dan)?\b/,
  bent: /\bben(?:t|de|din|tte|tten)\b/,
} as const;

/** What the words leave out comes from the place before, from the article down to the first part they name. */
function tamamla(parts: KonumParcalari, folded: string, before: BaglamKonumu): BaglamKonumu {
  const { maddeler, ...own } = parts;
  if (maddeler.length || own.tablo) return { ...own, madde: null };
  const madde = before.madde;
  const tablo = madde ? null : before.tablo;
  // Behind a paragraph is in the article, behind a clause in the paragraph.
  const beside = / (fıkra|bend)\S+ (?:sonra|önce)$/.exec(own.parca ?? '')?.[1];
  if (own.fikra || beside === 'fıkra' || ANILAN.madde.test(folded)) return { ...own, madde, tablo };
  const { fikraNo, bentler } = before;
  // "fıkraya" without a paragraph before it could be any.
  const fikra = before.fikra ?? (ANILAN.fikra.test(folded) ? BELIRSIZ : null);
  if (own.bentler.length || beside || ANILAN.fikra.test(folded))
    return { ...own, madde, tablo, fikra, fikraNo };
  if (ANILAN.bent.test(folded))
    return { ...own, madde, tablo, fikra, fikraNo, bentler: bentler.length ? bentler : [BELIRSIZ] };
  if (own.parca) return { ...own, madde, tablo, fikra, fikraNo, bentler };
  return { ...before };
}

const konumOlustur = (madde: MaddeBasvurusu | null, parts: BaglamKonumu): Konum => ({
  etiket: konumEtiketi(madde, parts),
  maddeTuru: madde?.tur ?? null,
  maddeNo: madde?.no ?? null,
  anahtar: madde && anahtarOlustur(madde.tur, madde.no),
  fikra: parts.fikra,
  fikraNo: parts.fikraNo,
  bentler: parts.bentler,
  parca: parts.parca,
});

/** The place itself, without what lies behind or before it. */
const withoutNeighbour = (part: string | null): string | null =>
  part
    ?.split(', ')
    .filter((name) => !/ (?:sonra|önce)$/.test(name))
    .join(', ') || null;

/** A part of an article or a section that nobody has named. */
const isUnplaced = ({ maddeler }: KonumParcalari, place: BaglamKonumu, folded: string): boolean =>
  !maddeler.length &&
  !place.madde &&
  !place.tablo &&
  Boolean(place.fikra || place.bentler.length || place.parca || ANILAN.madde.test(folded));

/**
 * The places that an instruction speaks of, one for each article. A new article has the place that its own heading
 * gives it, whatever article it is put behind. Remembers the place for the instructions that follow.
 */
export function konumlariKur(
  text: string,
  context: CumleBaglami,
  newArticle: MaddeBasvurusu | null = null,
): Konum[] {
  if (newArticle) return [konumOlustur(newArticle, BOS_KONUM)];
  const folded = foldChars(text);
  const parts = konumParcalariniBul(text, folded);
  const place = tamamla(parts, folded, context.konum);
  if (isUnplaced(parts, place, folded)) place.fikra = BELIRSIZ;
  const articles = parts.maddeler.length ? parts.maddeler : [place.madde];
  context.konum = {
    ...place,
    madde: articles.at(-1) ?? null,
    parca: withoutNeighbour(place.parca),
    tablo: withoutNeighbour(place.tablo),
  };
  return articles.map((madde) => konumOlustur(madde, place));
}

/** "193 sayılı Kanunun 103 üncü maddesinde…", or going on from there: "… 104 üncü maddesinde". */
const AMENDED_ARTICLE = new RegExp(
  `(?:^(?:ve |ile )?|(?:kanun|kararname|yonetmeli[kg]|tuzu[kg]|teblig|karar)[a-z]*n )(?:\\ue000\\d+\\ue001 baslikli |mulga )*${MADDE_LISTESI}`,
);

/** The article in which a change is that was not understood; none where the words name several or none as its place. */
export function tekMaddeninKonumu(text: string): Konum | null {
  const folded = foldChars(text);
  const [madde, ...others] = maddeBasvurulariniBul(text, folded);
  if (!madde || madde.no === BELIRSIZ || !AMENDED_ARTICLE.test(folded)) return null;
  if (others.some(({ tur, no }) => tur !== madde.tur || no !== madde.no)) return null;
  return konumOlustur(madde, BOS_KONUM);
}
