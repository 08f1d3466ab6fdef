import { normalizeForSearch } from './folding.ts';

/** What a firm's name carries or lacks from one record to the next. */
const LEGAL_FORM_WORDS = new Set([
  'a',
  's',
  'as',
  'anonim',
  'ltd',
  'limited',
  'sti',
  'sirketi',
  'san',
  'sanayi',
  'tic',
  'ticaret',
  've',
]);

/** By it two spellings of one firm's name are the same. */
export const partyKey = (name: string | null): string =>
  normalizeForSearch(name)
    .split(/[^\p{L}\p{N}]+/u)
    .filter((word) => !LEGAL_FORM_WORDS.has(word))
    .join('');

/** The same for a name of which a narrow column may hold only the beginning, up to amid its legal form. */
export const cutPartyKey = (name: string): string =>
  partyKey(
    name.replace(/\S+$/, (last) => ([...LEGAL_FORM_WORDS].some((word) => word.startsWith(last)) ? '' : last)),
  );

/** Whether two names may be one firm's, though one of them is shorter. */
export const sharesWord = (title: string, name: string): boolean =>
  title
    .split(/\s+/)
    .map(partyKey)
    .some((word) => word.length > 2 && partyKey(name).includes(word));
