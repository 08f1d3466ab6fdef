import { foldChars } from '../../text/folding.ts';
import {
  anahtarOlustur,
  HARFLI_FIKRALAR,
  MADDE_ONEKI,
  type MaddeTuru,
  maddeTuruOnekten,
  noTemizle,
} from '../kayit/madde-anahtari.ts';
import { KANUN_ADI, KANUN_KISALTMALARI, KANUN_NUMARALARI } from './documents.ts';
import { fikraNoBul, MADDE_NO, ONEK, SIRA_EKI } from './patterns.ts';

export interface AtifMaddesi {
  maddeTuru: MaddeTuru;
  maddeNo: string;
  anahtar: string;
}

/** What a user typed to get at one article: "193/40", "5510 sayılı kanun geçici madde 17". */
export interface AtifSorgusu {
  belgeNo: string;
  madde: AtifMaddesi | null;
  /** "13/m" may be an article of its own or a clause of this one. */
  bendinMaddesi: AtifMaddesi | null;
  fikra: number | null;
  /** "193 sayılı belge, madde 40, 1. fıkra" */
  ozet: string;
}

const KISALTMA = Object.keys(KANUN_KISALTMALARI).map(foldChars).join('|');
const BELGE_DESENLERI = [
  /(?<!\d)(?<no>(?:\d{4}\/)?\d{1,5}) ?sayili\b/d,
  // "Kanunun 40 ıncı maddesi" names no law.
  new RegExp(
    `\\b(?:kanun|khk|cbk|kararname)(?:un?)? ?(?:no|numarasi)? ?[:.]? ?(?<no>\\d{1,5})(?!\\d)(?!${SIRA_EKI} ?madde)`,
    'd',
  ),
  new RegExp(
    `^(?<no>\\d{3,5})(?=/| ${ONEK}(?:madde|md|m)(?![a-z])| (?:${MADDE_ONEKI})+\\d| (?:${KISALTMA}) )`,
    'd',
  ),
];

const MADDE_SOZU = '(?:madde(?:si|nin)?|md|m)(?![a-z])';
/** Not "10 fıkra", but "madde 10 fıkra 1". */
const NOT_A_PARAGRAPH = `(?!\\d|${SIRA_EKI}? fikra(?! \\d{1,2}$))`;
/** "40/1-ı" and "89/1-15" end with a clause, "32/A-1" with a paragraph. */
const WHOLE_NO = `${MADDE_NO}(?:[-/]\\(?(?:[a-z]{1,2}|\\d{1,2})\\)?)?`;
const MADDE_DESENLERI = [
  // "40. madde 2. fıkra", "geçici 17 nci madde"
  `(?<onek>${ONEK})(?<![\\d/])(?<no>${MADDE_NO})${SIRA_EKI} ?(?<sonek>${ONEK})(?:madde|md\\b)`,
  `(?<onek>${ONEK})\\b${MADDE_SOZU}[.:]? ?(?<no>${MADDE_NO})${NOT_A_PARAGRAPH}`,
  `(?<onek>${ONEK})(?<![\\d/])(?<no>${MADDE_NO}) (?<sonek>${ONEK})madde`,
  // "193 geçici 67", "KVK 32/C", "213 sayılı VUK 359", "375 sayılı KHK ek 9", "mükerrer 80 GVK"
  `^ *(?:(?:${KISALTMA}|kanun(?:u|un|unun)?|khk|cbk) )?(?<onek>${ONEK})(?<no>${WHOLE_NO}) *$`,
].map((pattern) => new RegExp(pattern, 'd'));

export function atifMaddesi(onek: string, yazilan: string): AtifMaddesi | null {
  const maddeTuru = maddeTuruOnekten(onek);
  const [digits = ''] = yazilan.split('/');
  const maddeNo = noTemizle(HARFLI_FIKRALAR.has(anahtarOlustur(maddeTuru, digits)) ? digits : yazilan);
  return maddeNo ? { maddeTuru, maddeNo, anahtar: anahtarOlustur(maddeTuru, maddeNo) } : null;
}

const KISALTMALAR = new Map(Object.entries(KANUN_KISALTMALARI).map(([ad, no]) => [foldChars(ad), no]));
/** "KVK’nın" as "5520 sayılı" */
const kisaltmayiAc = (text: string): string =>
  text.replace(/(\p{L}+)(?:['’]\p{L}+)?/gu, (word, ad: string) => {
    const no = KISALTMALAR.get(foldChars(ad));
    return no ? `${no} sayılı` : word;
  });

/** What only an article is called: "17/4-r", "94. madde". "KDV 20" is a rate. */
const BIR_MADDE = `(?= ${ONEK}(?:\\d{1,3}/|\\d{1,3}${SIRA_EKI}? ?m(?:adde|d\\b)|m(?:adde|d\\b|\\.)))`;
const VERGI_ADLARI = [...KANUN_NUMARALARI.keys()].filter((ad) => ad.endsWith('vergisi')).join('|');
const ADIYLA = new RegExp(
  `(?:${KANUN_ADI}|\\b(?<kisa>kdv|otv|mtv) kanunu)(?:['’]?n[a-z]+)?(?![a-z])|` +
    `\\b(?:(?<vergi>${VERGI_ADLARI})|(?<kisaVergi>kdv|otv|mtv))${BIR_MADDE}`,
);
/** "İş Kanununun 53" as "4857 sayılı 53"; a law that bears its number already keeps it. */
function adiniAc(text: string): string {
  const folded = foldChars(text);
  const named = /\d ?sayili\b/.test(folded) ? null : ADIYLA.exec(folded);
  const { ad, vergi, kisa, kisaVergi } = named?.groups ?? {};
  const short = kisa ?? kisaVergi;
  const no = short ? KISALTMALAR.get(`${short}k`) : KANUN_NUMARALARI.get(ad ?? vergi ?? '');
  return named && no
    ? `${text.slice(0, named.index)}${no} sayılı${text.slice(named.index + named[0].length)}`
    : text;
}

/** None for a text that names no document by its number. */
export function atifSorgusuCozumle(metin: string): AtifSorgusu | null {
  const typed = adiniAc(
    metin
      .normalize('NFC')
      .replace(/\s+/g, ' ')
      .trim()
      .replace(/(?<=\d) s\. ?k\.?(?= )/i, ' sayılı kanun'),
  );
  const text = firstMatch(BELGE_DESENLERI, foldChars(typed)) ? typed : kisaltmayiAc(typed);
  const folded = foldChars(text);
  const belge = firstMatch(BELGE_DESENLERI, folded);
  const belgeNo = belge?.groups?.no;
  if (!belgeNo) return null;
  // Blanks in its place keep every other character where it stands in the text as typed.
  const rest =
    folded.slice(0, belge.index) + ' '.repeat(belge[0].length) + folded.slice(belge.index + belge[0].length);
  const madde = wholeIsArticle(text, belgeNo) ?? findArticle(text, rest);
  const fikra = fikraNoBul(rest);
  const bendinMaddesi = madde && articleOfClause(text, madde);
  return { belgeNo, madde, bendinMaddesi, fikra, ozet: summaryOf(belgeNo, madde, fikra) };
}

function articleOfClause(text: string, { maddeTuru, maddeNo }: AtifMaddesi): AtifMaddesi | null {
  const [digits = '', letter] = maddeNo.split('/');
  return letter && new RegExp(`${digits} ?/ ?\\p{Ll}`, 'u').test(text)
    ? { maddeTuru, maddeNo: digits, anahtar: anahtarOlustur(maddeTuru, digits) }
    : null;
}

const firstMatch = (patterns: readonly RegExp[], text: string): RegExpExecArray | null => {
  for (const pattern of patterns) {
    const match = pattern.exec(text);
    if (match) return match;
  }
  return null;
};

/** "193/40" */
function wholeIsArticle(text: string, belgeNo: string): AtifMaddesi | null {
  const [before, ...rest] = text.split('/');
  const no = rest.join('/').trim();
  return before?.trim() === belgeNo && new RegExp(`^${WHOLE_NO}$`).test(foldChars(no))
    ? atifMaddesi('', no)
    : null;
}

function findArticle(text: string, folded: string): AtifMaddesi | null {
  const match = firstMatch(MADDE_DESENLERI, folded);
  const place = match?.indices?.groups?.no;
  const { onek = '', sonek = '' } = match?.groups ?? {};
  return place ? atifMaddesi(onek + sonek, text.slice(...place)) : null;
}

const ONEK_ADLARI: Readonly<Partial<Record<MaddeTuru, string>>> = {
  gecici: 'geçici ',
  ek: 'ek ',
  mukerrer: 'mükerrer ',
  ek_gecici: 'ek geçici ',
};

const summaryOf = (belgeNo: string, madde: AtifMaddesi | null, fikra: number | null): string =>
  [
    `${belgeNo} sayılı belge`,
    ...(madde ? [`${ONEK_ADLARI[madde.maddeTuru] ?? ''}madde ${madde.maddeNo}`] : []),
    ...(fikra ? [`${fikra}. fıkra`] : []),
  ].join(', ');

/** An article of a law as a filter takes it: "40", "geçici 17", "20/A", "17/4-r". */
export function maddeIstegiCozumle(kanunNo: string, istek: string): AtifSorgusu | null {
  const text = istek.normalize('NFC').replace(/\s+/g, ' ').trim();
  if (!text) return null;
  const folded = foldChars(text);
  const [onek = ''] = new RegExp(`^${ONEK}`).exec(folded) ?? [];
  const saysArticle = /madde|\bmd\b|\bm\./.test(folded);
  const article = saysArticle ? text : `${text.slice(0, onek.length)}madde ${text.slice(onek.length)}`;
  const asked = atifSorgusuCozumle(`${kanunNo} sayılı kanun ${article}`);
  return asked?.madde ? asked : null;
}

export const maddeIstegiAnahtari = (kanunNo: string, istek: string): string | null =>
  maddeIstegiCozumle(kanunNo, istek)?.madde?.anahtar ?? null;
