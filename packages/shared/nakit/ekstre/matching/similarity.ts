import { FOLDED_MONTH_NAMES } from '../../../text/dates.ts';
import { foldText } from '../../../text/folding.ts';
import { withShortGrantors } from '../../../text/grantor-names.ts';
import { GENERIC_DESCRIPTION_WORDS, MIN_TOKEN_LENGTH } from '../limits.ts';
import type { SimilarityBand } from '../vocabulary.ts';

const GENERIC = new Set(GENERIC_DESCRIPTION_WORDS.value);
const SIX_PLACES = 1e6;

/** Banks print foreign names without their accents, German ones with an "e" in their place: "Möbelhaus" is "MOEBELHAUS". */
export const foldNames = (text: string): string =>
  foldText(text.replaceAll('ß', 'ss').normalize('NFD').replace(/\p{M}/gu, '')).replace(/[a-z]{5,}/g, (word) =>
    word.replace(/(?<=[aou])e/g, ''),
  );

/** Banks write out the name of an institution that everybody's records shorten. */
export const keywordsOf = (text: string): Set<string> =>
  new Set(
    withShortGrantors(foldNames(text))
      .split(' ')
      .filter((word) => word.length >= MIN_TOKEN_LENGTH.value && !GENERIC.has(word)),
  );

/** From 0 to 1; 1 when every keyword of the shorter text stands in the other. */
export function descriptionSimilarity(one: ReadonlySet<string>, other: ReadonlySet<string>): number {
  const fewer = Math.min(one.size, other.size);
  let shared = 0;
  for (const word of one) if (other.has(word)) shared++;
  return fewer ? Math.round((shared * SIX_PLACES) / fewer) / SIX_PLACES : 0;
}

export function similarityBand(similarity: number): SimilarityBand {
  if (similarity >= 0.6) return 'guclu';
  if (similarity >= 0.3) return 'orta';
  return similarity > 0 ? 'zayif' : 'yok';
}

/** The numbers of invoices, cheques or contracts in a text, without the zeros that programs fill up with; days and years are none. */
export const numbersIn = (text: string): string[] =>
  foldText(text)
    .split(' ')
    .filter((word) => /\d{3}/.test(word) && !/^(19|20)\d\d$/.test(word))
    .map((word) => word.replace(/^0+(?=.)/, ''));

/** The months that a text names: "Ocak", "01/2026" or "2026-01", but not those of its dates. */
export const monthsIn = (text: string): number[] => [
  ...foldText(text)
    .split(' ')
    .flatMap((word) => FOLDED_MONTH_NAMES.indexOf(word) + 1 || []),
  ...Array.from(
    text.matchAll(
      /(?<![\d./-])(0?[1-9]|1[0-2])[./-]20\d\d(?!\d)|(?<![\d./-])20\d\d[./-](0[1-9]|1[0-2])(?![\d./-])/g,
    ),
    ([, first, last]) => Number(first ?? last),
  ),
];
