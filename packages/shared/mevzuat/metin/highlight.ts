import { foldChars } from '../../text/folding.ts';
import { aramaSozcukleri } from './search-words.ts';

/** From the first character to the one after the last. */
export type Aralik = readonly [bas: number, son: number];

/** A piece of a text; the pieces together are the text. */
export interface MetinParcasi {
  metin: string;
  vurgu: boolean;
}

export interface BaglamParcasi {
  parcalar: MetinParcasi[];
  /** The text has more before the snippet, after it. */
  basKesik: boolean;
  sonKesik: boolean;
  /** A searched word stands in it. */
  eslesti: boolean;
}

const LETTER = /[\p{L}\p{M}]/u;

/** Where words of the text begin with one of the searched ones. */
export function kelimeAraliklari(metin: string, sozcukler: readonly string[]): Aralik[] {
  if (!sozcukler.length) return [];
  const isLetter = (place: number) => LETTER.test(metin.charAt(place));
  return [...foldChars(metin).matchAll(/[a-z0-9]+/g)]
    .filter(([run]) => sozcukler.some((sozcuk) => run.startsWith(sozcuk)))
    .map(({ 0: run, index }) => {
      let [start, end] = [index, index + run.length];
      // A letter that folding knows no plain form of cuts a word in two.
      while (isLetter(start - 1)) start--;
      while (isLetter(end)) end++;
      return [start, end];
    });
}

function split(metin: string, ranges: readonly Aralik[]): MetinParcasi[] {
  const parcalar: MetinParcasi[] = [];
  let read = 0;
  const upTo = (place: number, vurgu: boolean) => {
    if (place > read) parcalar.push({ metin: metin.slice(read, place), vurgu });
    read = place;
  };
  for (const [start, end] of ranges) {
    if (start < read) continue;
    upTo(start, false);
    upTo(end, true);
  }
  upTo(metin.length, false);
  return parcalar.length ? parcalar : [{ metin, vurgu: false }];
}

/** The whole text with the words of the query marked. */
export const vurgula = (metin: string, sorgu: string): MetinParcasi[] =>
  split(metin, kelimeAraliklari(metin, aramaSozcukleri(sorgu)));

const DEFAULT_LENGTH = 260;
/** So far away the next word may begin for the snippet to begin with it. */
const NEXT_WORD = 30;

/** What stands around the first searched word. */
export function baglamParcasi(metin: string, sorgu: string, uzunluk = DEFAULT_LENGTH): BaglamParcasi {
  const text = metin.replace(/\s+/g, ' ');
  const ranges = kelimeAraliklari(text, aramaSozcukleri(sorgu));
  const [[first] = [0]] = ranges;
  let start = Math.max(0, first - Math.floor(uzunluk / 3));
  const space = text.indexOf(' ', start);
  if (start > 0 && space >= 0 && space - start < NEXT_WORD) start = space + 1;
  let end = Math.min(text.length, start + uzunluk);
  if (end < text.length) {
    const lastSpace = text.lastIndexOf(' ', end);
    if (lastSpace > start + uzunluk / 2) end = lastSpace;
  }
  const inside = ranges
    .filter(([from, to]) => from >= start && to <= end)
    .map(([from, to]): Aralik => [from - start, to - start]);
  return {
    parcalar: split(text.slice(start, end), inside),
    basKesik: start > 0,
    sonKesik: end < text.length,
    eslesti: inside.length > 0,
  };
}
