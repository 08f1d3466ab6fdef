// The words of an instruction as what they do in it. Its language is narrow: one word that isn't known here means
// that the instruction says something else, and a person has to read it.
import { foldChars } from '../../../text/folding.ts';
import { FIIL_DESENI } from '../hukum/fiiller.ts';
import { type Hal, halBul } from '../hukum/hal.ts';
import { type BelgeAtfi, belgeAtiflari, type HedefAdlari } from '../hukum/hedef.ts';
import { bentleriOku, fikraNumaralari, KONUM_DESENLERI, type KonumOgesi } from './konum.ts';
import { SIRA_LISTESI } from './siralar.ts';

/** What "aşağıdaki" announces: new wording in place of old, or something new. */
export type Asagidaki = 'sekil' | 'madde' | 'metin';

export interface Duyuru {
  ne: Asagidaki;
  cogul: boolean;
  /** New paragraphs and sentences; other parts may begin in any way. */
  fikraMi: boolean;
  /** The numbers or letters that it gives the new parts. */
  parcalar: string[];
}

export type Soz = { bas: number; bitis: number } & (
  | { tur: 'belge'; atif: BelgeAtfi | null; hal: Hal }
  | { tur: 'yer'; oge: KonumOgesi; hal: Hal }
  | { tur: 'alinti'; id: number }
  /** "ibaresi", "cümlesinden": the noun of a quotation. */
  | { tur: 'ad'; hal: Hal; cumleMi: boolean }
  /** "şeklinde" */
  | { tur: 'bicim' }
  | { tur: 'sonra' }
  | { tur: 'once' }
  | { tur: 'sonuna' }
  | { tur: 'basina' }
  | ({ tur: 'asagidaki' } & Duyuru)
  | { tur: 'ayrac' }
);

const ALINTI = /\ue000(\d+)\ue001/y;
/** "“Cezalar” başlıklı 20 nci maddesi": the number alone tells the article. */
const MADDE_BASLIGI = /\ue000\d+\ue001 baslikli(?= (?:(?:ek|gecici|mukerrer) )?\d)/y;
const BASLIKLI_BOLUM = new RegExp(KONUM_DESENLERI.bolum, 'y');
const ALINTI_ADI =
  /(?:ibare|kelime|sozcu[kg]|ifade|deyim|terim|rakam|sayi|tutar|oran|tarih|harf|unvan|cumle)[a-z]*/y;
const AYRAC_SOZU = /[,;]|(?:ve|ile)\b/y;
/** Words that change nothing of what an instruction says. */
const BOS_SOZ = new RegExp(
  `(?:${[
    'yer alan',
    'gecen',
    'bulunan',
    'mevcut',
    'mulga',
    'ayni',
    'anilan',
    'mezkur',
    'soz konusu',
    'ayrica',
    'degisik',
    'sirasiyla',
    'birlikte',
    'yururlukten',
    '(?:(?:madde|fikra|bent|cumle|teblig|kanun|yonetmelik) )?metninden',
    '(?:madde )?basligi(?: ile|yla) birlikte',
  ].join('|')})\\b`,
  'y',
);
const ANILAN_BELGE =
  /(?:kanun hukmunde kararname|cumhurbaskanligi kararname|kanun|kararname|yonetmeli[kg]|tuzu[kg]|teblig|karar)[a-z]*/y;
const YER = { sonra: /sonra(?: gelmek uzere)?\b/y, once: /once(?: gelmek uzere)?\b/y } as const;
const UC = { sonuna: /sonuna\b/y, basina: /basina\b/y } as const;
const BICIM = /(?:seklinde|biciminde|olarak|olacak sekilde)\b/y;
const ASAGIDAKI_SEKIL = /asagidaki (?:sekilde|gibi)\b/y;
const ASAGIDAKI_ADI =
  '(madde|fikra|ben[dt]|cumle|paragraf|bolum|tanim|satir|sira|hukum|ibare|parantez ici hukum)(l[ae]r)?[a-z]*';
/** "aşağıdaki fıkra", "aşağıdaki (ç) bendi", "aşağıdaki 20/D maddesi", "aşağıdaki ek maddeler" */
const ASAGIDAKI = new RegExp(
  `asagidaki (?:${[
    '\\([a-z0-9]{1,3}\\)(?:(?:, ?| ve | ila )\\([a-z0-9]{1,3}\\))* (?:numarali )?',
    '(?:ek |gecici |mukerrer )*\\d{1,3}(?:/[a-z])?(?: (?:inci|nci|uncu|ncu))? ',
    `${SIRA_LISTESI} `,
    '(?:ek |gecici |mukerrer |yeni )+',
  ].join('|')})?(?:alt )?${ASAGIDAKI_ADI}`,
  'y',
);

/** In this order: "alt bent" holds "bent". A bare noun means the one spoken of before. */
const OGELER: readonly (readonly [KonumOgesi, RegExp])[] = [
  ...(
    [
      'tablo',
      'bolum',
      'satir',
      'altBent',
      'bent',
      'madde',
      'fikra',
      'cumle',
      'parantezIci',
      'baslik',
      'paragraf',
    ] as const
  ).map((oge) => [oge, new RegExp(KONUM_DESENLERI[oge], 'y')] as const),
  ['madde', /madde[a-z]*/y],
  ['bolum', /bolum[a-z]*/y],
  ['fikra', /fikra[a-z]*/y],
  ['bent', /ben[dt][a-z]*/y],
];

const matchAt = (pattern: RegExp, text: string, position: number): RegExpExecArray | null => {
  pattern.lastIndex = position;
  return pattern.exec(text);
};

const lastWord = (text: string) => text.slice(text.lastIndexOf(' ') + 1);

type Okunan = Soz | { bos: true; bitis: number } | null;

function readAt(
  text: string,
  folded: string,
  bas: number,
  previous: Soz | undefined,
  acts: readonly BelgeAtfi[],
): Okunan {
  const act = acts.find((found) => found.bas === bas);
  if (act) return { tur: 'belge', atif: act, hal: act.hal, bas, bitis: act.bitis };
  const at = (pattern: RegExp) => {
    const match = matchAt(pattern, folded, bas);
    return match && { match, span: { bas, bitis: bas + match[0].length } };
  };

  if (at(MADDE_BASLIGI)) return { bos: true, bitis: at(MADDE_BASLIGI)?.span.bitis ?? bas };
  const section = at(BASLIKLI_BOLUM);
  if (section) return { tur: 'yer', oge: 'bolum', hal: halBul(lastWord(section.match[0])), ...section.span };
  const quotation = at(ALINTI);
  if (quotation) return { tur: 'alinti', id: Number(quotation.match[1]), ...quotation.span };
  const noun = previous?.tur === 'alinti' ? at(ALINTI_ADI) : null;
  if (noun) {
    const [word] = noun.match;
    return { tur: 'ad', hal: halBul(word), cumleMi: word.startsWith('cumle'), ...noun.span };
  }
  const empty = at(BOS_SOZ);
  if (empty) return { bos: true, bitis: empty.span.bitis };
  const separator = at(AYRAC_SOZU);
  if (separator) return { tur: 'ayrac', ...separator.span };
  const form = at(BICIM);
  if (form) return { tur: 'bicim', ...form.span };
  for (const tur of ['sonra', 'once'] as const) {
    const found = at(YER[tur]);
    if (found) return { tur, ...found.span };
  }
  for (const tur of ['sonuna', 'basina'] as const) {
    const found = at(UC[tur]);
    if (found) return { tur, ...found.span };
  }
  const replaced = at(ASAGIDAKI_SEKIL);
  if (replaced)
    return { tur: 'asagidaki', ne: 'sekil', cogul: false, fikraMi: false, parcalar: [], ...replaced.span };
  const added = at(ASAGIDAKI);
  if (added) {
    const [words, noun, plural] = added.match;
    const ne = noun === 'madde' ? 'madde' : 'metin';
    const fikraMi = noun === 'fikra' || noun === 'cumle';
    const parcalar = /[(\d]/.test(words)
      ? bentleriOku(text.slice(bas, added.span.bitis))
      : fikraNumaralari(words).map(String);
    return { tur: 'asagidaki', ne, cogul: Boolean(plural), fikraMi, parcalar, ...added.span };
  }
  for (const [oge, pattern] of OGELER) {
    const found = at(pattern);
    if (found) return { tur: 'yer', oge, hal: halBul(lastWord(found.match[0])), ...found.span };
  }
  const same = at(ANILAN_BELGE);
  // A capital tells "Kanuna" from "kanuna uygun".
  if (same && /\p{Lu}/u.test(text[bas] ?? ''))
    return { tur: 'belge', atif: null, hal: halBul(same.match[0]), ...same.span };
  return null;
}

/** The instruction's words without its verb, or the first one that isn't known. */
export function sozleriOku(instruction: string, names: HedefAdlari): Soz[] | { bilinmeyen: string } {
  const folded = foldChars(instruction);
  const acts = belgeAtiflari(instruction, names);
  const end = folded.search(new RegExp(`${FIIL_DESENI.source}$`));
  const words: Soz[] = [];
  for (let position = 0; position < end; ) {
    if (folded[position] === ' ') {
      position++;
      continue;
    }
    const word = readAt(instruction, folded, position, words.at(-1), acts);
    if (!word) return { bilinmeyen: instruction.slice(position).split(' ', 1)[0] ?? '' };
    if (!('bos' in word)) words.push(word);
    position = word.bitis;
  }
  return words;
}
