import { toTurkishUpper } from '../../text/folding.ts';

/** `metin` is a text that is kept in one piece: a ruling, a report. */
export type MaddeTuru = 'madde' | 'gecici' | 'ek' | 'mukerrer' | 'ek_gecici' | 'metin';

const KIND_WORDS: Readonly<Record<string, string>> = {
  gecici: 'Geçici madde',
  mukerrer: 'Mükerrer madde',
  ek: 'Ek madde',
  ek_gecici: 'Ek geçici madde',
};

/** "Geçici madde 17" */
export const maddeEtiketiOlustur = (tur: string, no: string): string => `${KIND_WORDS[tur] ?? 'Madde'} ${no}`;

/** By it an article is known in every version of its document, in change cards and in mappings: "madde:32/C". */
export const anahtarOlustur = (tur: MaddeTuru, no: string): string => `${tur}:${no}`;

/** The label of an article that is known by its key alone; none for the key of a whole document. */
export function maddeAnahtarindanEtiket(anahtar: string | null | undefined): string | null {
  const [tur = '', ...no] = (anahtar ?? '').split(':');
  return no.join('') ? maddeEtiketiOlustur(tur, no.join(':')) : null;
}

const NUMBER = /^(\d+)(?:\s*\/\s*(\p{L}))?/u;

/**
 * The number of an article as its key has it: "32/c" gives "32/C", "5/i" gives "5/İ". Whoever makes a key cleans the
 * number by this; none for what is no article's number.
 */
export function noTemizle(no: string): string | null {
  const [, digits = '', letter] = NUMBER.exec(no.trim()) ?? [];
  const number = digits.replace(/^0+/, '');
  if (!number) return null;
  return letter ? `${number}/${toTurkishUpper(letter)}` : number;
}
