// The documents that a text names: by number ("193 sayılı"), by a law's known name, or as itself ("bu Kanun").
import { foldChars } from '../../text/folding.ts';

const KANUN_ADLARI: Readonly<Record<string, string>> = {
  '193': 'Gelir Vergisi',
  '197': 'Motorlu Taşıtlar Vergisi',
  '213': 'Vergi Usul',
  '488': 'Damga Vergisi',
  '492': 'Harçlar',
  '1319': 'Emlak Vergisi',
  '3065': 'Katma Değer Vergisi',
  '4760': 'Özel Tüketim Vergisi',
  '4857': 'İş',
  '5510': 'Sosyal Sigortalar ve Genel Sağlık Sigortası',
  '5520': 'Kurumlar Vergisi',
  '6098': 'Türk Borçlar',
  '6102': 'Türk Ticaret',
  '6802': 'Gider Vergileri',
  '7338': 'Veraset ve İntikal Vergisi',
};
export const bilinenKanunAdi = (no: string): string | null =>
  KANUN_ADLARI[no] ? `${KANUN_ADLARI[no]} Kanunu` : null;
export const KANUN_NUMARALARI: ReadonlyMap<string, string> = new Map(
  Object.entries(KANUN_ADLARI).map(([no, ad]) => [foldChars(ad), no]),
);

/** How the bases of legal values and the program's own texts name laws: "KVK md. 32/C". */
export const KANUN_KISALTMALARI: Readonly<Record<string, string>> = {
  AATUHK: '6183',
  DVK: '488',
  EVK: '1319',
  GVK: '193',
  İYUK: '2577',
  KDVK: '3065',
  KVK: '5520',
  MTVK: '197',
  ÖTVK: '4760',
  TBK: '6098',
  TTK: '6102',
  VUK: '213',
  VİVK: '7338',
};

/** "KDV Kanunu" is "KDVK". */
const KISA_ADLI = 'kdv|otv|mtv';
const KISALTMALAR: ReadonlyMap<string, string> = new Map(
  Object.entries(KANUN_KISALTMALARI).map(([ad, no]) => [foldChars(ad), no]),
);

/** How texts name a law, as the search index has it: its number, its name and what is short for it. */
export const kanunSozleri = (no: string): string[] => [
  no,
  ...[KANUN_ADLARI[no] ?? []].flat().map(foldChars),
  ...[...KISALTMALAR].flatMap(([ad, of]) =>
    of === no ? [ad, ...KISA_ADLI.split('|').filter((kisa) => `${kisa}k` === ad)] : [],
  ),
];

export interface BelgeAnmasi {
  yer: number;
  /** None for the text itself, and for a document whose number nobody knows. */
  belgeNo: string | null;
  /** Another document than the text itself. */
  baska: boolean;
  /** It is only referred to ("6183 sayılı Kanuna göre"): the articles named behind it aren't its own. */
  gecerken: boolean;
  /** "193 sayılı Kanunun;" begins a list of its articles. Where its name ends. */
  liste: number | null;
}

const SAYILI = '(?<![\\d/])(?<no>(?:\\d{4}/)?\\d{1,5}) sayili\\b';
/** The press and the sea have labour laws of their own. */
export const KANUN_ADI = `\\b(?<!\\b(?:basin|deniz) )(?<ad>${[...KANUN_NUMARALARI.keys()].join('|')}) kanunu`;

/** With an ending that only a name takes: "Çek Kanununun", but "Kanunun". */
const ADINI_TASIYAN =
  "(?<baska>\\b(?:kanunu|yonetmeligi|tebligi|kararnamesi|tuzugu|anayasa)['’]?n(?:in|un|a|e|da|de|dan|den)\\b)";
const KENDISI = '(?<kendi>\\b(?:is)?bu (?:kanun|kararname|tuzu[gk]|yonetmeli[gk]|teblig))';
const TURLER = 'kanun hukmunde kararname|kanun|kararname|karar|tuzu[gk]|yonetmeli[gk]|teblig';
/** The one that was named last, wherever that was. */
const AYNISI = `(?<ayni>\\b(?:ayni|anilan|mezkur|soz konusu|bahse konu|sozu edilen|(?:adi|sozu|bahsi) gecen) (?:${TURLER}))`;
const KISALTMA = `\\b(?:(?<kisa>${[...KISALTMALAR.keys()].join('|')})(?![a-z])|(?<kisaAd>${KISA_ADLI}) kanunu)`;
const BELGE = new RegExp([SAYILI, KISALTMA, KANUN_ADI, ADINI_TASIYAN, AYNISI, KENDISI].join('|'), 'g');
/** From its number to the end of its name. */
const ADI_BITER = `(?:(?!${TURLER}|madde)[^;:]){0,200}(?:${TURLER})`;
const GECERKEN = new RegExp(
  `^${ADI_BITER}(?:u|i|si)?(?:['’]?y?l[ae]\\b|['’]?[ny]?[ae] gore\\b| (?:ile|kapsam[a-z]+|uyarinca|geregi|geregince|cercevesinde|huk(?!munde kararname)[a-z]+)\\b)`,
);
/** "7349 sayılı Kanunla değişik": "aynı Kanun" is the one that was amended. */
const DEGISTIREN = new RegExp(`^${ADI_BITER}l[ae],? (?:degis|ekle|kaldir|yururlukten)`);
const LISTE = new RegExp(`^(?:(?!madde)[^;:]){0,300}(?:(?:${TURLER})[a-z]*|['’]n?)[iu]n(?= ?[;:] )`);
const TUR = new RegExp(TURLER);
const turOf = (folded: string): string => (TUR.exec(folded)?.[0] ?? 'kanun').replace(/[gk]$/, '');
/** A text's number stands before its whole name. */
const LONGEST_NAME = 300;
/** Between a number and a name these tell that the name is another document's. */
const NAME_IS_OVER = /kanun|kararname|yonetmeli|teblig|madde|[;:]/;

export function belgeAnmalari(folded: string): BelgeAnmasi[] {
  const anmalar: (BelgeAnmasi & { tur: string; degistiren: boolean })[] = [];
  let afterNumber = -1;
  for (const { 0: found, index: yer, groups = {} } of folded.matchAll(BELGE)) {
    const { no, ad, kisa, kisaAd, ayni, kendi } = groups;
    const rest = folded.slice(yer, yer + LONGEST_NAME);
    const list = LISTE.exec(rest);
    const behind = {
      yer,
      gecerken: GECERKEN.test(rest),
      degistiren: DEGISTIREN.test(rest),
      liste: list && yer + list[0].length,
    };
    if (ayni) {
      const tur = turOf(ayni);
      const last = anmalar.findLast((anma) => anma.tur === tur && !anma.degistiren);
      anmalar.push({ ...behind, tur, belgeNo: last?.belgeNo ?? null, baska: last?.baska ?? true });
      continue;
    }
    if (no) afterNumber = yer + found.length;
    // "193 sayılı Gelir Vergisi Kanunu" is one document.
    else if (afterNumber >= 0 && !NAME_IS_OVER.test(folded.slice(afterNumber, yer))) {
      afterNumber = -1;
      continue;
    }
    const short = kisa ?? (kisaAd && `${kisaAd}k`);
    const belgeNo = no ?? (short ? KISALTMALAR.get(short) : KANUN_NUMARALARI.get(ad ?? '')) ?? null;
    const tur = short || ad ? 'kanun' : turOf(rest);
    anmalar.push({ ...behind, tur, belgeNo, baska: !kendi });
  }
  return anmalar;
}
