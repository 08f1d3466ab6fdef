import { keywordsOf } from './similarity.ts';

type Words = ReadonlySet<string>;

/** Banks cut names off, and people abbreviate them. */
const isSameWord = (one: string, other: string) => one.startsWith(other) || other.startsWith(one);

/** A single word may be anybody's, unless it is a party's whole name. */
const TELLING_WORDS = 2;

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
