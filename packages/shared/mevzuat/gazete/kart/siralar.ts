import { foldChars } from '../../../text/folding.ts';

const ONES = [
  'birinci',
  'ikinci',
  'üçüncü',
  'dördüncü',
  'beşinci',
  'altıncı',
  'yedinci',
  'sekizinci',
  'dokuzuncu',
];
const TENS = [
  ['on', 'onuncu'],
  ['yirmi', 'yirminci'],
  ['otuz', 'otuzuncu'],
  ['kırk', 'kırkıncı'],
  ['elli', 'ellinci'],
] as const;

interface Sira {
  ad: string;
  /** None for "son". */
  no: number | null;
}

const SIRALAR: ReadonlyMap<string, Sira> = new Map(
  [
    ...ONES.map((ad, index) => ({ ad, no: index + 1 })),
    ...TENS.flatMap(([ten, alone], index) => [
      { ad: alone, no: (index + 1) * 10 },
      ...ONES.map((one, digit) => ({ ad: `${ten} ${one}`, no: (index + 1) * 10 + digit + 1 })),
    ]),
    { ad: 'ilk', no: 1 },
    { ad: 'son', no: null },
  ].map((sira) => [foldChars(sira.ad).replace(' ', ''), sira]),
);

const joinedBy = (words: readonly string[]) => words.map(foldChars).join('|');

const LISTE = new Intl.ListFormat('tr');
/** "birinci, ikinci ve beşinci", and its members again. */
export const listele = (members: readonly string[]): string => LISTE.format(members);
export const uyeleri = (list: string): string[] => list.split(/, | ve /);

/** What stands between the members of a list; "ila" makes a range of them. */
export const AYRAC = '(?: ?, ?| (?:ve|ile|veya|ila) )';
/** An ordinal in words; folded, as all patterns of this folder. "onbirinci" is also written as one word. */
export const SIRA_DESENI = `(?:(?:${joinedBy(TENS.map(([ten]) => ten))}) ?(?:${joinedBy(ONES)})|${joinedBy([
  ...ONES,
  ...TENS.map(([, alone]) => alone),
])}|ilk|son)`;
export const SIRA_LISTESI = `${SIRA_DESENI}(?:${AYRAC}${SIRA_DESENI})*`;

/** The members of a list, and those that a range leaves out. */
export function listeyiAc<Member>(
  list: string,
  member: string,
  read: (text: string, index: number) => Member,
  between: (from: Member, to: Member) => Member[],
): Member[] {
  const found: Member[] = [];
  let end = 0;
  for (const { 0: text, index } of list.matchAll(new RegExp(member, 'gu'))) {
    const next = read(text, index);
    const last = found.at(-1);
    if (last !== undefined && / ila /.test(list.slice(end, index))) found.push(...between(last, next));
    found.push(next);
    end = index + text.length;
  }
  return found;
}

/** What of a place can't be told; no card may be made there. */
export const BELIRSIZ = '?';

/** No law has as many articles. */
const LONGEST_RANGE = 2000;
const ALPHABET = 'abcçdefgğhıijklmnoöprsştuüvyz';

/** The numbers strictly between two; none when that is no range. */
export function aradakiler(from: number | null, to: number | null): number[] | null {
  if (from === null || to === null || to <= from || to - from > LONGEST_RANGE) return null;
  return Array.from({ length: to - from - 1 }, (_, index) => from + index + 1);
}

/** The letters strictly between two, small or capital as the first. */
export function aradakiHarfler(from: string, to: string): string[] | null {
  const [start, end] = [from, to].map((letter) => ALPHABET.indexOf(letter.toLocaleLowerCase('tr')));
  if (start === undefined || end === undefined || start < 0 || end <= start) return null;
  const letters = Array.from(ALPHABET.slice(start + 1, end));
  return from === from.toLocaleLowerCase('tr')
    ? letters
    : letters.map((letter) => letter.toLocaleUpperCase('tr'));
}

const siraOf = (no: number): Sira =>
  [...SIRALAR.values()].find((sira) => sira.no === no) ?? { ad: `${no}.`, no };

export const siralariOku = (list: string): Sira[] =>
  listeyiAc(
    list,
    SIRA_DESENI,
    (text) => SIRALAR.get(text.replace(' ', '')) ?? { ad: text, no: null },
    (from, to) => aradakiler(from.no, to.no)?.map(siraOf) ?? [{ ad: BELIRSIZ, no: null }],
  );
