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
  'sanayii',
  'tic',
  'ticaret',
  've',
]);

const CUT_FORM_WORDS = new Set(
  [...LEGAL_FORM_WORDS].flatMap((word) => Array.from(word, (_, end) => word.slice(0, end + 1))),
);
/** Lists cut a name off at this length or a larger one, often amid its legal form. */
const NARROWEST_COLUMN = 20;

/** "s.g.k." is a word of its own, "a.ş." a legal form. */
const abbreviationsJoined = (text: string): string =>
  text.replace(/(?<![\p{L}\p{N}])(?:\p{L}\.){2,}\p{L}?(?![\p{L}\p{N}])/gu, (letters) =>
    letters.split('.').every((letter) => !letter || LEGAL_FORM_WORDS.has(letter))
      ? letters
      : letters.replaceAll('.', ''),
  );

/** As books, invoices and banks shorten or spell a firm's trade. */
const TRADES: ReadonlyMap<string, string> = new Map([
  ['ins', 'insaat'],
  ['mak', 'makine'],
  ['makina', 'makine'],
  ['muh', 'muhendislik'],
  ['teks', 'tekstil'],
  ['paz', 'pazarlama'],
  ['otom', 'otomotiv'],
  ['nak', 'nakliyat'],
  ['ith', 'ithalat'],
  ['ihr', 'ihracat'],
  ['loj', 'lojistik'],
  ['taah', 'taahhut'],
]);

/** Lists compare each name with many others. */
const MOST_KNOWN = 10_000;
const known = new Map<string | null, readonly string[]>();

/** A firm's name without its legal form. */
export function firmWords(name: string | null): readonly string[] {
  const words = known.get(name) ?? wordsOf(name);
  if (known.size >= MOST_KNOWN) known.clear();
  known.set(name, words);
  return words;
}

function wordsOf(name: string | null): readonly string[] {
  const words = abbreviationsJoined(normalizeForSearch(name))
    .split(/[^\p{L}\p{N}]+/u)
    .filter(Boolean);
  if ((name?.length ?? 0) >= NARROWEST_COLUMN && CUT_FORM_WORDS.has(words.at(-1) ?? '')) words.pop();
  return words.filter((word) => !LEGAL_FORM_WORDS.has(word)).map((word) => TRADES.get(word) ?? word);
}

/** What many trading firms have in their names, shortened or left out at times. */
const COMMON_TRADES = new Set(['ic', 'dis', 'ithalat', 'ihracat', 'pazarlama']);

/** The words of a firm's name that tell it from others. */
export const tellingWords = (name: string): string[] =>
  firmWords(name).filter((word) => !COMMON_TRADES.has(word));

/** "Bora Gıda" may be "Bora" or "Bora Gıd. Ltd. Şti.", but not "Bora İnşaat". */
export function mayBeOneFirm(title: string, other: string): boolean {
  const [own, theirs] = [tellingWords(title), tellingWords(other)];
  // "Daire 1" isn't "Daire 10".
  const isShort = (word: string, whole: string) => whole.startsWith(word) && !/^\d+$/.test(word);
  const fits = (words: readonly string[], within: readonly string[]) =>
    words.every((word) =>
      within.some((known) => known === word || isShort(word, known) || isShort(known, word)),
    );
  return fits(own, theirs) || fits(theirs, own);
}

/** By it two spellings of one firm's name are the same, also where an account bears it: "Hansen · Yurt dışı alıcılar". */
export const partyKey = (name: string | null): string => firmWords(name?.split(' · ')[0] ?? null).join('');

const isShort = (word: string, whole: string) => word.startsWith(whole) || whole.startsWith(word);

/** Whether these words name one firm in records of the same amount: a name may be shortened, or have got a word since. */
export const areOneFirm = (one: readonly string[], other: readonly string[]): boolean =>
  one.length > 0 &&
  other.length > 0 &&
  (one.join('') === other.join('') ||
    (one[0] === other[0] && one.every((word, index) => isShort(word, other[index] ?? word))));

export const sameParty = (a: string | null, b: string | null): boolean =>
  areOneFirm(firmWords(a), firmWords(b));

/** Whether a firm is one of many: a year's sellers are too many to be compared with each of them. */
export function partyReader(parties: Iterable<string | null>): (name: string | null) => boolean {
  const known = [...parties].map(firmWords).filter(({ length }) => length > 0);
  const whole = new Set(known.map((words) => words.join('')));
  const byFirst = Map.groupBy(known, ([first]) => first);
  return (name) => {
    const words = firmWords(name);
    return (
      whole.has(words.join('')) || (byFirst.get(words[0])?.some((other) => areOneFirm(words, other)) ?? false)
    );
  };
}

/** A record that names nobody may be about either. */
export const mayBeSameParty = (a: string | null, b: string | null): boolean =>
  !partyKey(a) || !partyKey(b) || sameParty(a, b);

/** `sharesWord` of a title that is compared with many names, each by its `partyKey`. */
export function wordReader(title: string): (key: string) => boolean {
  const words = title
    .split(/\s+/)
    .map(partyKey)
    .filter((word) => word.length > 2);
  return (key) => words.some((word) => key.includes(word));
}

/** Whether two names may be one firm's, though one of them is shorter. */
export const sharesWord = (title: string, name: string): boolean => wordReader(title)(partyKey(name));
