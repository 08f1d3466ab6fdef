import {
  anahtarOlustur,
  HARFLI_FIKRALAR,
  MADDE_ONEKI,
  type MaddeTuru,
  maddeEtiketiOlustur,
  maddeTuruOnekten,
  noTemizle,
} from '../../kayit/madde-anahtari.ts';
import {
  AYRAC,
  aradakiHarfler,
  aradakiler,
  BELIRSIZ,
  listele,
  listeyiAc,
  SIRA_LISTESI,
  siralariOku,
} from './siralar.ts';

export interface MaddeBasvurusu {
  tur: MaddeTuru;
  /** "40", "32/A" */
  no: string;
  /** Only a part of it is named: "17/4-r", "13/d". */
  parcasi?: true;
}

export interface Konum {
  /** "Madde 40 — birinci fıkra, (a) bendi" */
  etiket: string;
  maddeTuru: MaddeTuru | null;
  maddeNo: string | null;
  anahtar: string | null;
  fikra: string | null;
  /** None for several paragraphs, and for the last one. */
  fikraNo: number | null;
  bentler: string[];
  /** Sentences, headings and other finer parts, and a place behind or before one: "ikinci fıkradan sonra". */
  parca: string | null;
}

export interface KonumParcalari {
  maddeler: MaddeBasvurusu[];
  fikra: string | null;
  fikraNo: number | null;
  bentler: string[];
  parca: string | null;
  /** An attached schedule, or the section of a communiqué that has no articles. */
  tablo: string | null;
}

/** "32/A"; with a paragraph or clause "29/2", "17/4-r". Behind a day stands a law's number: "1963-202/5". */
const MADDE_NO =
  '(?:(?<!-)\\d{1,3}/\\d{1,2}(?:-[a-z\\d]{1,2})*(?![a-z\\d/])|\\d{1,4}(?: ?/ ?[a-z](?![a-z])(?:-[a-z\\d]{1,2}(?![a-z\\d]))*)?)';
const MADDE_TEK = `(?:ek gecici |${MADDE_ONEKI})?(?:\\(\\d{1,3}/[a-z\\d]{1,2}(?:-[a-z\\d]{1,2})*\\)|${MADDE_NO})(?: ?(?:inci|nci|uncu|ncu)\\b|\\.)?`;
export const MADDE_LISTESI = `(?<![\\d/.,(])${MADDE_TEK}(?:${AYRAC}(?:mulga )?${MADDE_TEK})* madde[a-z]*`;

function maddeOku(text: string): MaddeBasvurusu {
  const [, prefix = '', number = '', digits = '', behind = ''] =
    /^(\D*)((\d+)(?: ?\/ ?([\p{L}\d-]+))?)/u.exec(text) ?? [];
  const tur = maddeTuruOnekten(prefix);
  // A capital letter belongs to the article's number, unless its paragraphs have such letters.
  const isWhole = !behind || (/^\p{Lu}$/u.test(behind) && !HARFLI_FIKRALAR.has(anahtarOlustur(tur, digits)));
  return isWhole ? { tur, no: noTemizle(number) ?? '' } : { tur, no: noTemizle(digits) ?? '', parcasi: true };
}

/** "5 ila 9", "32/A ila 32/Ç"; whether there is a 5/B within "5/A ila 7", only the law itself tells. */
function aradakiMaddeler(from: string, to: string): string[] | null {
  const [first = '', firstLetter] = from.split('/');
  const [last = '', lastLetter] = to.split('/');
  if (!firstLetter && !lastLetter) return aradakiler(Number(first), Number(last))?.map(String) ?? null;
  if (first !== last || !firstLetter || !lastLetter) return null;
  return aradakiHarfler(firstLetter, lastLetter)?.map((letter) => `${first}/${letter}`) ?? null;
}

/** The articles named, with those of a range; `BELIRSIZ` stands for those that can't be told. */
export function maddeBasvurulariniBul(text: string, folded: string): MaddeBasvurusu[] {
  return [...folded.matchAll(new RegExp(MADDE_LISTESI, 'g'))].flatMap(({ 0: list, index: start }) =>
    listeyiAc(
      list,
      MADDE_TEK,
      // Letters are told apart only as they are written: 32/C and 32/Ç.
      (found, index) => maddeOku(text.slice(start + index, start + index + found.length)),
      (from, to) => (aradakiMaddeler(from.no, to.no) ?? [BELIRSIZ]).map((no) => ({ tur: from.tur, no })),
    ).filter(({ no }) => no),
  );
}

const BENT_ISARETI = '(?:\\([a-z0-9]{1,3}\\)|\\d{1,3}(?= ))';
const BENT_LISTESI = `${BENT_ISARETI}(?:${AYRAC}${BENT_ISARETI})* (?:numarali )?`;
const FIKRA_NO = '(?:\\(\\d{1,3}\\)|\\d{1,3}(?= ))';

/** The letters and numbers of a list as they are written, with those of a range. */
export function bentleriOku(text: string): string[] {
  const read = (label: string) => label.replace(/[()]/g, '');
  return listeyiAc(text, '\\([\\p{L}\\d]{1,3}\\)|\\d+', read, (from, to) => {
    const numbers = /^\d+$/.test(from) && /^\d+$/.test(to);
    return (
      (numbers ? aradakiler(Number(from), Number(to))?.map(String) : aradakiHarfler(from, to)) ?? [BELIRSIZ]
    );
  });
}

/** "1.8.1", "4.2.14.C": communiqués number their sections so, and some call them articles. */
const BOLUM_NO = '(?<![a-z\\d/.,(-])\\d{1,2}(?:\\.[a-z\\d]{1,3}(?:-\\d{1,2})?)+\\.?';

/** The elements of a place and how each is written; a list counts as one element. */
export const KONUM_DESENLERI = {
  madde: MADDE_LISTESI,
  fikra: `(?:${SIRA_LISTESI}|${FIKRA_NO}(?:${AYRAC}${FIKRA_NO})* numarali|\\([a-z]\\)) fikra[a-z]*`,
  altBent: `${BENT_LISTESI}alt ben[dt][a-z]*`,
  bent: `${BENT_LISTESI}ben[dt][a-z]*`,
  cumle: `${SIRA_LISTESI} cumle[a-z]*`,
  paragraf: `(?:${SIRA_LISTESI} )?paragraf[a-z]*`,
  baslik: '(?:madde )?baslig[a-z]*',
  tablo: '(?:ekli|eki|ekinde yer alan) \\([a-z0-9]{1,5}\\) sayili (?:cetvel|liste|tarife|tablo)[a-z]*',
  satir: '\\(?\\d{1,3}\\)?(?: numarali| ?(?:inci|nci|uncu|ncu)) sira[a-z]*',
  bolum: `(?:(?:\\([a-z0-9/.-]{1,30}\\)|\\ue000\\d+\\ue001(?: baslikli)?) (?:bolum|kisim|kism)|${BOLUM_NO} numarali (?:madde|bolum))[a-z]*`,
  parantezIci: 'parantez ici huk[a-z]*',
} as const;

export type KonumOgesi = keyof typeof KONUM_DESENLERI;

const NEIGHBOUR = /^ (sonra|once)\b/;
const TABLO_ADI = /(cetvel|liste|tarife|tablo)[a-z]*$/;

interface Bulunan {
  text: string;
  folded: string;
  /** Set when the place lies behind or before the element, not in it. */
  yan: string | null;
}

/** The first of an element's occurrences, which is then blanked out of the folded text. */
function ogeyiAl(text: string, folded: string, oge: KonumOgesi): [found: Bulunan | null, rest: string] {
  const match = new RegExp(KONUM_DESENLERI[oge]).exec(folded);
  if (!match) return [null, folded];
  const end = match.index + match[0].length;
  const yan = /[dt][ae]n$/.test(match[0]) ? NEIGHBOUR.exec(folded.slice(end))?.[1] : undefined;
  return [
    {
      text: text.slice(match.index, end),
      folded: match[0],
      yan: yan === undefined ? null : yan === 'once' ? 'önce' : 'sonra',
    },
    folded.slice(0, match.index) + ' '.repeat(match[0].length) + folded.slice(end),
  ];
}

const siraAdlari = (folded: string): string => listele(siralariOku(folded).map(({ ad }) => ad));
const parantezliler = (text: string): string => listele(bentleriOku(text).map((label) => `(${label})`));

/** "ikinci fıkra", "(3) numaralı fıkra", "(B) fıkrası" */
function fikraAdi({ text, folded }: Bulunan): string {
  if (/^\(?\d/.test(folded)) return `${parantezliler(text)} numaralı fıkra`;
  return folded.startsWith('(') ? `${text.slice(0, 3)} fıkrası` : `${siraAdlari(folded)} fıkra`;
}

/** The numbers of the paragraphs that folded words name; the last one has none. */
export const fikraNumaralari = (folded: string): number[] =>
  /^\(?\d/.test(folded) ? bentleriOku(folded).map(Number) : siralariOku(folded).flatMap(({ no }) => no ?? []);

function fikraNumarasi({ folded }: Bulunan): number | null {
  const numbers = fikraNumaralari(folded);
  return numbers.length === 1 ? (numbers[0] ?? null) : null;
}

/** The finer parts with their names alone and before "sonra" or "önce". */
const INCE_PARCALAR: readonly (readonly [KonumOgesi, (found: Bulunan) => string, string, string])[] = [
  ['satir', ({ folded }) => `(${/\d+/.exec(folded)?.[0]}) numaralı`, 'sıra', 'sıradan'],
  ['altBent', ({ text }) => parantezliler(text.replace(/numaralı/, '')), 'alt bendi', 'alt bendinden'],
  ['cumle', ({ folded }) => siraAdlari(folded), 'cümle', 'cümleden'],
  ['paragraf', ({ folded }) => siraAdlari(folded), 'paragraf', 'paragraftan'],
  ['parantezIci', () => 'parantez içi', 'hüküm', 'hükümden'],
  ['baslik', () => '', 'başlık', 'başlıktan'],
];

export function konumParcalariniBul(text: string, given: string): KonumParcalari {
  // What changes in "17/4-r" isn't all of article 17.
  const maddeler = maddeBasvurulariniBul(text, given).map(({ tur, no, parcasi }) => ({
    tur,
    no: parcasi ? BELIRSIZ : no,
  }));
  let [, folded] = ogeyiAl(text, given, 'madde');
  const take = (oge: KonumOgesi) => {
    const [found, rest] = ogeyiAl(text, folded, oge);
    folded = rest;
    return found;
  };
  const inside: string[] = [];
  const beside: string[] = [];
  const tablo = take('tablo');
  const bolum = take('bolum');
  for (const [oge, name, noun, before] of INCE_PARCALAR) {
    let within = '';
    for (let found = take(oge); found; found = take(oge)) {
      if (found.yan) beside.push(`${name(found)} ${before} ${found.yan}`.trim());
      else within ||= `${name(found)} ${noun}`.trim();
    }
    if (within) inside.push(within);
  }
  let bentler: string[] = [];
  for (let found = take('bent'); found; found = take('bent')) {
    if (found.yan) beside.push(`${parantezliler(found.text)} bendinden ${found.yan}`);
    else if (!bentler.length) bentler = bentleriOku(found.text);
  }
  let fikra: Bulunan | null = null;
  for (let found = take('fikra'); found; found = take('fikra')) {
    if (found.yan) beside.push(`${fikraAdi(found).replace(/fıkra(?:sı)?$/, 'fıkradan')} ${found.yan}`);
    else fikra ??= found;
  }
  return {
    maddeler,
    fikra: fikra && fikraAdi(fikra),
    fikraNo: fikra && fikraNumarasi(fikra),
    bentler,
    parca: [...inside, ...beside].join(', ') || null,
    tablo: [tablo && tabloAdi(tablo), bolum && bolumYeri(bolum)].filter(Boolean).join(', ') || null,
  };
}

/** "(II/F-4.15) bölümü", "1.8.1 numaralı madde" */
function bolumAdi({ text, folded }: Bulunan, bolum: string, madde: string): string {
  const end = text.lastIndexOf(' ');
  return `${text.slice(0, end)} ${folded.startsWith('madde', end + 1) ? madde : bolum}`;
}

/** A new section is put behind another, in the communiqué itself. */
const bolumYeri = (bolum: Bulunan): string =>
  bolum.yan
    ? `${bolumAdi(bolum, 'bölümünden', 'maddeden')} ${bolum.yan}`
    : bolumAdi(bolum, 'bölümü', 'madde');

const tabloAdi = ({ text, folded }: Bulunan): string =>
  `Ekli ${/\([^)]*\)/.exec(text)?.[0]} sayılı ${TABLO_ADI.exec(folded)?.[1]}`;

const bentEtiketi = (bentler: readonly string[]): string => {
  const labels = bentler.map((label) => `(${label})`);
  if (labels.length < 2) return `${labels[0]} bendi`;
  return `${labels.slice(0, -1).join(', ')} ve ${labels.at(-1)} bentleri`;
};

export function konumEtiketi(madde: MaddeBasvurusu | null, parts: Omit<KonumParcalari, 'maddeler'>): string {
  const head = madde ? maddeEtiketiOlustur(madde.tur, madde.no) : (parts.tablo ?? 'Madde belirtilmemiş');
  const tail = [
    madde && parts.tablo,
    parts.fikra,
    parts.bentler.length ? bentEtiketi(parts.bentler) : null,
    parts.parca,
  ].filter(Boolean);
  return tail.length ? `${head} — ${tail.join(', ')}` : head;
}
