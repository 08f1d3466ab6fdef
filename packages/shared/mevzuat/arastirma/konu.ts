// What a research topic looks for: its words by their roots, and the documents that it names.
import { foldChars } from '../../text/folding.ts';
import { KANUN_KISALTMALARI, kanunSozleri } from '../atif/documents.ts';
import { atifSorgusuCozumle } from '../atif/query.ts';
import type { IndirilebilirTur } from '../kaynak/metin/basvuru.ts';
import { ACIK_YAZIMLAR, aramaSozcukleri } from '../metin/search-words.ts';
import { DURAK_SOZCUKLER, sozcukKoku } from '../soru/sozcukler.ts';

export interface AnilanBelge {
  tur: IndirilebilirTur;
  /** Without leading zeros. */
  no: string;
}

export const belgeAnahtari = ({ tur, no }: AnilanBelge): string => `${tur}:${no}`;

/** Folded; the longer names stand before those that begin them. */
const TUR_SOZLERI: readonly (readonly [string, IndirilebilirTur])[] = [
  ['kanun hukmunde kararname', 'khk'],
  ['cumhurbaskanligi kararname', 'cbk'],
  ['cumhurbaskani karar', 'cb_karari'],
  ['kanun', 'kanun'],
  ['tuzu[kg]', 'tuzuk'],
];
/** "193 sayılı Gelir Vergisi Kanunu": between number and kind stands the name, and no other number. */
const SAYILI_BELGE = new RegExp(
  `(?<![\\d/.])((?:\\d{1,5}(?:, ?| ve ))*)(\\d{1,5}) sayili (?!resmi gazete)(?:[a-z]+ ){0,10}?(?:${TUR_SOZLERI.map(([soz]) => `(${soz})`).join('|')})(l[ae]r)?`,
  'g',
);

const sade = (no: string): string => no.replace(/^0+(?=\d)/, '');

export function anilanBelgeleriBul(metin: string): AnilanBelge[] {
  const found = new Map<string, AnilanBelge>();
  for (const [, others = '', last = '', ...kinds] of foldChars(
    metin.normalize('NFC').replace(/\s+/g, ' '),
  ).matchAll(SAYILI_BELGE)) {
    // "213 ve 6183 sayılı Kanunlar"
    const several = kinds.pop();
    const [, tur] = TUR_SOZLERI[kinds.findIndex(Boolean)] ?? [];
    if (!tur) continue;
    for (const no of [...((several && others.match(/\d+/g)) || []), last]) {
      const belge = { tur, no: sade(no) };
      if (!found.has(belgeAnahtari(belge))) found.set(belgeAnahtari(belge), belge);
    }
  }
  return [...found.values()];
}

export interface KonuCozumu {
  konu: string;
  sozcukler: string[];
  kokler: string[];
  anilanBelgeler: AnilanBelge[];
}

/** "Kanun’un", "KDV’de": the ending is no word of its own. */
const KESMELI_EK = /(?<=\p{L})['’]\p{L}+/gu;

export function konuyuCozumle(metin: string): KonuCozumu {
  const konu = metin.replace(/\s+/g, ' ').trim();
  const sozcukler = aramaSozcukleri(konu.replace(KESMELI_EK, '')).filter(
    (word) => !DURAK_SOZCUKLER.has(word),
  );
  const anilanBelgeler = anilanBelgeleriBul(konu);
  const cited = atifSorgusuCozumle(konu)?.belgeNo;
  // "2012/3305" is a decision's number.
  if (cited && !cited.includes('/') && !anilanBelgeler.some(({ no }) => no === sade(cited)))
    anilanBelgeler.push({ tur: 'kanun', no: sade(cited) });
  return { konu, sozcukler, kokler: [...new Set(sozcukler.map(sozcukKoku))], anilanBelgeler };
}

const KANUN_NOLARI = new Map(Object.entries(KANUN_KISALTMALARI).map(([ad, no]) => [foldChars(ad), no]));

/** "kdv" is also "katma değer", and "gvk" the law by its number and its name. */
export function yazimlari(kok: string): string[] {
  const no = KANUN_NOLARI.get(kok);
  if (no) return kanunSozleri(no);
  return [kok, ...[ACIK_YAZIMLAR[kok] ?? []].flat().map(foldChars)];
}

const terimler = (kokler: readonly string[]): string[] =>
  kokler
    .filter((kok) => kok.length > 1 || /^\d+$/.test(kok))
    .map((kok) => yazimlari(kok).map((yazim) => `"${yazim}"*`))
    .map((yazimlar) => (yazimlar.length > 1 ? `(${yazimlar.join(' OR ')})` : yazimlar.join('')));

/** The roots as texts may write them, to be marked. */
export const vurguSozcukleri = (kokler: readonly string[]): string => kokler.flatMap(yazimlari).join(' ');

/** Finds what holds every root, as the search index asks for it; none without a usable root. */
export const kokFts = (kokler: readonly string[]): string | null => terimler(kokler).join(' AND ') || null;

export interface ArastirmaSorgusu {
  kip: 'tam' | 'gevsek';
  fts: string;
  aciklama: string;
}

/** The strict one first; the loose one is for a topic that no single article covers. */
export function arastirmaSorgulari({ kokler }: Pick<KonuCozumu, 'kokler'>): ArastirmaSorgusu[] {
  const terms = terimler(kokler);
  if (!terms.length) return [];
  const strict: ArastirmaSorgusu = {
    kip: 'tam',
    fts: terms.join(' AND '),
    aciklama: 'Konudaki bütün sözcüklerin (kök biçimleriyle) birlikte geçtiği maddeler arandı.',
  };
  if (terms.length === 1) return [strict];
  return [
    strict,
    {
      kip: 'gevsek',
      fts: terms.join(' OR '),
      aciklama:
        'Bütün sözcükleri birlikte içeren madde bulunamadığı için sözcüklerden en az birini içeren maddeler arandı; sonuçlar daha az kesindir.',
    },
  ];
}
