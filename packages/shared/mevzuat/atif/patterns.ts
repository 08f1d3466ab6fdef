// How legislation names an article and a paragraph: pieces of patterns for folded text.
import { MADDE_ONEKI } from '../kayit/madde-anahtari.ts';

/** "ek geçici " and the like, before or after the number. */
export const ONEK = `${MADDE_ONEKI}*`;
/** "32/c"; a number behind the slash is a paragraph's. */
export const MADDE_NO = '\\d{1,4}(?:/(?:[a-z](?![a-z])|\\d{1,2}(?!\\d)))?';
/** "40.", "40 ıncı", "40’ıncı" */
export const SIRA_EKI = "(?:\\.| ?['’]?(?:inci|ici|uncu|nci|ncu)(?![a-z]))";

const ORDINALS = [
  'birinci',
  'ikinci',
  'ucuncu',
  'dorduncu',
  'besinci',
  'altinci',
  'yedinci',
  'sekizinci',
  'dokuzuncu',
  'onuncu',
];
const FIKRA = new RegExp(
  `(?<!\\b(?:on|yirmi) )\\b(${ORDINALS.join('|')}) fikra|` +
    `\\((\\d{1,2})\\)(?: (?:numarali|nolu))? fikra|(?<!\\d)(\\d{1,2})${SIRA_EKI}? fikra(?! \\d{1,2}$)|fikra (\\d{1,2})(?!\\d)`,
);

/** The number of the paragraph that the folded text names first; none without one. */
export function fikraNoBul(folded: string): number | null {
  const [found, ordinal = '', ...digits] = FIKRA.exec(folded) ?? [];
  if (!found) return null;
  return ordinal ? ORDINALS.indexOf(ordinal) + 1 : Number(digits.find(Boolean)) || null;
}
