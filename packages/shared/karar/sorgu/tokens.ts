import { foldChars } from '../../text/folding.ts';
import { QUERY_CURRENCY_SYMBOLS } from './vocabulary.ts';

export const normalizeQueryText = (text: string): string =>
  foldChars(text.replace(/\p{Sc}/gu, (symbol) => ` ${QUERY_CURRENCY_SYMBOLS.value[symbol] ?? ''} `))
    .replace(/[^a-z0-9]+/g, ' ')
    .trim();

export const tokenizeQuery = (text: string): string[] => normalizeQueryText(text).split(' ').filter(Boolean);

/** Plural, possessive and case endings, in that order: taksit-ler-i, mart-ta, ay-ın-da-ki. */
const ENDING =
  /^(l[ae]r)?(s?[iu]|[iu]?m([iu]z)?)?(n?[dt][ae](n|ki)?|n?[iu]n|[ny]?[ae]|[ny][iu]|l[iu]k?|y?l[ae]|ki)?$/;

export interface Token {
  text: string;
  /** The user's own word. */
  display: string;
}

/** An ending behind an apostrophe is no word of its own. */
export const tokenizeWithDisplay = (raw: string): Token[] =>
  raw.split(/\s+/).flatMap((word) => {
    const display = word.replace(/^[^\p{L}\p{N}]+|[^\p{L}\p{N}]+$/gu, '');
    const [stem = '', ...endings] = word.split(/['’]/);
    const texts = [
      ...tokenizeQuery(stem),
      ...endings.flatMap(tokenizeQuery).filter((text) => !ENDING.test(text)),
    ];
    return texts.map((text) => ({ text, display: display || text }));
  });

const SHORTEST_STEM = 2;

/** The longest known word that the token is an inflection of. */
export function stemOf(token: string, known: ReadonlySet<string>): string | undefined {
  for (let length = token.length; length >= SHORTEST_STEM; length--)
    if (known.has(token.slice(0, length)) && ENDING.test(token.slice(length))) return token.slice(0, length);
}

export const startsAt = (tokens: readonly string[], start: number, phrase: readonly string[]): boolean =>
  phrase.every((word, offset) => tokens[start + offset] === word);

/** Where the phrase first stands among the tokens that are still free; −1 when nowhere. */
export const findPhrase = (
  tokens: readonly string[],
  used: readonly boolean[],
  phrase: readonly string[],
): number =>
  tokens.findIndex(
    (_, start) => startsAt(tokens, start, phrase) && !used.slice(start, start + phrase.length).includes(true),
  );
