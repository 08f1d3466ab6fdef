import { foldChars } from '../../text/folding.ts';
import { bosluk } from '../gazete/belge/yazim.ts';
import { MADDE_LISTESI, maddeBasvurulariniBul } from '../gazete/kart/konum.ts';
import { BELIRSIZ } from '../gazete/kart/siralar.ts';
import { anahtarOlustur } from '../kayit/madde-anahtari.ts';
import { ibareleriCikar } from '../metin/ibareler.ts';
import { type BelgeAnmasi, belgeAnmalari } from './documents.ts';
import { fikraNoBul } from './patterns.ts';
import type { AtifMaddesi } from './query.ts';

export interface MetinAtfi extends AtifMaddesi {
  /** None for an article of the text's own document. */
  belgeNo: string | null;
  kesinlik: 'acik' | 'kendi';
  fikra: number | null;
  /** As it is written. */
  metin: string;
}

/** A document named farther away belongs to something else. */
const BELGE_UZAKLIGI = 140;
const FIKRA_UZAKLIGI = 40;
const LONGEST = 160;
const KEPT = 157;

const MADDELER = new RegExp(MADDE_LISTESI, 'g');
/** "40. maddesi" ends no sentence. */
const SENTENCE_END = /[;:] |\.[”"’)]* (?!\p{Ll})|(?<!\d)\. /gu;

/** Between two articles of a series stand only their places: "72 nci maddesinin birinci ve ikinci fıkraları, 73 …". */
const IN_SERIES =
  /^(?:\d{1,2}|[a-z]|ve|veya|ile|ila|son|alt|numarali|[iu]?nc[iu]|(?:bir|iki|ucu|dordu|bes|alti|yedi|sekiz|dokuzu|onu)i?nc[iu]|(?:fikra|ben[td]|cumle|paragraf)[a-z]*)?$/;
const isSeries = (between: string): boolean =>
  between.length < BELGE_UZAKLIGI && between.split(/[\s,()-]+/).every((word) => IN_SERIES.test(word));

/** The articles that a text cites, each once, in the order in which they come first. */
export function metindenAtiflar(metin: string): MetinAtfi[] {
  const text = ibareleriCikar(bosluk(metin.normalize('NFC')));
  // "94’üncü" is read as "94 üncü"; every character keeps its place.
  const folded = foldChars(text).replace(/(?<=\d)['’](?=(?:inci|nci|uncu|ncu)\b)/g, ' ');
  const belgeler = belgeAnmalari(folded);
  const atiflar = new Map<string, MetinAtfi>();
  /** How far a list of one document's articles has been read. */
  let listed = 0;
  /** The citation before, and whose article it was. */
  const previous: { belge: BelgeAnmasi | null; bitis: number } = { belge: null, bitis: 0 };
  for (const { 0: liste, index: yer } of folded.matchAll(MADDELER)) {
    const bitis = yer + liste.length;
    const from = sentenceStart(text, yer);
    const belge = belgeler.findLast((anma) => anma.yer < yer && !anma.gecerken);
    const near = belge !== undefined && belge.yer >= from;
    const inList = belge?.baska && belge.liste && goesOn(text.slice(Math.max(belge.liste, listed), yer));
    if (inList) listed = bitis;
    const inSeries = previous.belge === belge && isSeries(folded.slice(previous.bitis, yer));
    const named: BelgeAnmasi | null = belge && (near || inList || inSeries) ? belge : null;
    Object.assign(previous, { belge: named, bitis });
    // An act whose number the text doesn't tell can't be looked up, and it isn't the text's own.
    if (named?.baska && !named.belgeNo) continue;
    const belgeNo = named?.belgeNo ?? null;
    const [after = ''] = folded.slice(bitis, bitis + FIKRA_UZAKLIGI).split('madde');
    const fikra = fikraNoBul(after);
    const written = shortened(text.slice(near ? belge.yer : yer, bitis));
    for (const { tur, no } of maddeBasvurulariniBul(text.slice(yer, bitis), liste)) {
      if (no === BELIRSIZ) continue;
      const anahtar = anahtarOlustur(tur, no);
      const kimlik = [belgeNo ?? '*', anahtar, fikra].join('|');
      if (!atiflar.has(kimlik))
        atiflar.set(kimlik, {
          maddeTuru: tur,
          maddeNo: no,
          anahtar,
          belgeNo,
          kesinlik: belgeNo ? 'acik' : 'kendi',
          fikra,
          metin: written,
        });
    }
  }
  return [...atiflar.values()];
}

const ORDINAL = '(?: ?(?:inci|nci|uncu|ncu)|\\.)?';
/** Taken whole or not at all: tables hold thousands of numbers in a row. */
const IN_LIST = `(?:[\\s\\d,./()’'-]|inci|nci|uncu|ncu|veya|ve|ile|ila|ek|gecici|mukerrer|mulga|[a-z](?![a-z])){0,600}`;
const RANGE = new RegExp(
  `(?<![\\d/])(\\d{1,4})(?:/[a-z])?${ORDINAL} ila (?:(?:ek|gecici|mukerrer) )*(\\d{1,4})`,
  'g',
);

/** Tells at a glance that a text can't cite the article: most needn't be read for their citations. */
export function belkiAtifYapar(maddeNo: string): (metin: string) => boolean {
  const no = Number.parseInt(maddeNo, 10);
  const named = new RegExp(`(?<!\\d)${no}(?!\\d)(?=(${IN_LIST}))\\1madde`);
  return (metin) => {
    if (!metin.includes(String(no)) && !/\bil[aâ]\s/i.test(metin)) return false;
    const folded = foldChars(metin);
    return (
      named.test(folded) ||
      [...folded.matchAll(RANGE)].some(([, from, to]) => Number(from) < no && no < Number(to))
    );
  };
}

const FULL_STOP = /\.[”"’)]* (?!\p{Ll})/u;
const LIST_ITEM = /(?:^|\s)(?:[-–•]|\p{L}\)|\d{1,2}[-)]) ?$/u;
/** Between two articles of a list: no sentence ends, or the next item begins. */
const goesOn = (between: string): boolean => !FULL_STOP.test(between) || LIST_ITEM.test(between);

function sentenceStart(text: string, place: number): number {
  const start = Math.max(0, place - BELGE_UZAKLIGI);
  const end = [...text.slice(start, place).matchAll(SENTENCE_END)].at(-1);
  return end ? start + end.index + end[0].length : start;
}

const shortened = (text: string): string => (text.length > LONGEST ? `…${text.slice(-KEPT)}` : text);

export interface OzelgeAtfi extends AtifMaddesi {
  kanunNo: string;
  /** "kunye": the ruling names no law here, so it means the one that it is about. */
  kesinlik: 'acik' | 'kunye';
  metin: string;
}

export const ozelgeAtiflari = (metin: string, kunyeKanunNo: string | null): OzelgeAtfi[] =>
  metindenAtiflar(metin).flatMap(({ belgeNo, maddeTuru, maddeNo, anahtar, metin: written }) => {
    const kanunNo = belgeNo ?? kunyeKanunNo;
    if (!kanunNo) return [];
    return [{ kanunNo, maddeTuru, maddeNo, anahtar, kesinlik: belgeNo ? 'acik' : 'kunye', metin: written }];
  });
