import { withShortGrantors } from '../../../text/grantor-names.ts';
import { GENERIC_DESCRIPTION_WORDS, MIN_TOKEN_LENGTH, PURPOSE_WORDS } from '../limits.ts';
import { descriptionSimilarity, foldNames, keywordsOf, similarityBand } from './similarity.ts';

type Words = ReadonlySet<string>;

/** Banks cut names off, and people abbreviate them. */
const isSameWord = (one: string, other: string) => one.startsWith(other) || other.startsWith(one);

/** A single word may be anybody's, unless it is a party's whole name. */
const TELLING_WORDS = 2;

const hitsIn = (words: Iterable<string>, name: Words): string[] => {
  const said = [...words];
  return Array.from(name).filter((one) => said.some((word) => isSameWord(word, one)));
};

/** Whether a text's words hold a party's whole name, or as much of it as the bank had room for: its last word is cut off. */
export function holdsName(words: Words, name: Words): boolean {
  const hits = hitsIn(words, name);
  if (hits.length < TELLING_WORDS) return false;
  if (hits.length === name.size) return true;
  const last = hits.at(-1) ?? '';
  return !words.has(last) && Array.from(name).indexOf(last) === hits.length - 1;
}

const LONGEST_ENDING = 3;
const isPurpose = (word: string): boolean =>
  PURPOSE_WORDS.value.some(
    (purpose) =>
      word === purpose ||
      (purpose.length > MIN_TOKEN_LENGTH.value &&
        word.startsWith(purpose) &&
        word.length <= purpose.length + LONGEST_ENDING),
  );

/** The names in a text, in their order; the last may be cut off after its first letter. */
export const namesIn = (text: string): string[] =>
  foldNames(text)
    .replace(/( t)? a s$/, '')
    .split(' ')
    .filter(
      (word, place, { length }) =>
        (word.length >= MIN_TOKEN_LENGTH.value || (word && place === length - 1)) &&
        !/\d/.test(word) &&
        !GENERIC_DESCRIPTION_WORDS.value.includes(word) &&
        !isPurpose(word),
    );

/** Whether a text holds more than what was paid and how. */
export const namesAnybody = (text: string): boolean => namesIn(text).length > 0;

/** Whether another firm's name stands before what a text shares with a party's: "Göktaş İnşaat Taahhüt" isn't "Toros İnşaat Taahhüt". */
function sharesOnlyTrade(text: string, name: Words): boolean {
  const said = namesIn(withShortGrantors(foldNames(text)));
  const [brand = ''] = name;
  return (
    said.findIndex((word) => hitsIn([word], name).length > 0) > 0 &&
    !said.some((word) => isSameWord(word, brand))
  );
}

/** Whether a text tells most of a party's name. */
export const tellsMostOf = (text: string, name: Words): boolean =>
  similarityBand(descriptionSimilarity(keywordsOf(text), name)) === 'guclu' && !sharesOnlyTrade(text, name);

/** Reads how much of the parties' names stands in a movement: many share a first name, a family name or a trade's. */
export function nameParts(parties: Iterable<string>) {
  const names = new Map(Array.from(parties, (party) => [party, keywordsOf(party)]));
  const known = new Set(Array.from(names.values()).flatMap((name) => [...name]));
  const nameOf = (party: string | null | undefined): Words => names.get(party ?? '') ?? new Set();
  return {
    holdsWhole: (words: Words, party: string | null | undefined): boolean => holdsName(words, nameOf(party)),
    /** Whether somebody is named of whose name a party has only a part, or nothing. */
    namesakesIn(text: string): (party: string | null | undefined) => boolean {
      const said = namesIn(withShortGrantors(foldNames(text)));
      const isNamed = said.some((word) => known.has(word));
      return (party) => {
        const name = nameOf(party);
        return isNamed && hitsIn(said, name).length < Math.min(TELLING_WORDS, said.length, name.size);
      };
    },
  };
}

/**
 * Tells whether a movement's words name another of the parties in place of the given one. Firms share a trade or a first
 * name: whoever has more of the words to his name is meant.
 */
export function partiesNamed(
  parties: Iterable<string>,
): (words: Words, party: string | null | undefined) => boolean {
  const names = new Map(Array.from(parties, (party) => [party, keywordsOf(party)]));
  const byWord = new Map<string, Words[]>();
  for (const name of names.values())
    for (const word of name) byWord.set(word, [...(byWord.get(word) ?? []), name]);
  const namedBy = (words: Words, name: Words) =>
    Array.from(words).filter((word) => Array.from(name).some((one) => isSameWord(one, word)));

  return (words, party) => {
    if (!party) return false;
    const own = names.get(party) ?? keywordsOf(party);
    const fitting = namedBy(words, own);
    if (fitting.length >= own.size) return false;
    return (fitting.length ? fitting.slice(0, 1) : Array.from(words)).some((word) =>
      byWord.get(word)?.some((name) => {
        const others = namedBy(words, name);
        return (
          others.length > fitting.length &&
          others.length >= Math.min(TELLING_WORDS, name.size) &&
          fitting.every((one) => others.includes(one))
        );
      }),
    );
  };
}
