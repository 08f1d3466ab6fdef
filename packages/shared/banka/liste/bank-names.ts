import { foldText } from '../../text/folding.ts';

export interface NamedBank {
  id: string;
  name: string;
  shortName: string | null;
}

const closed = (words: string) => words.replaceAll(' ', '');

const nameOf = (name: string) =>
  foldText(name)
    .replace(/ ((t )?a ?[so]|anonim sirketi)$/, '')
    .replace(/^turk(iye)? /, 't ')
    .replace(/^t cumhuriyeti /, 't c ');

/** Without what every bank is called: "T.C. Ziraat Bankası" and "Ziraat", "Halkbank" and "Türkiye Halk Bankası". */
const ownWords = (name: string) =>
  closed(
    name
      .replace(/^(?:t (?:c )?)?(.+) bankasi$/, '$1')
      .replace(/(?<=..)bank$/, '')
      .replace(' ve ', ' '),
  );

/** By it names of one bank are the same, however they are written. */
export const bankKey = (name: string): string => ownWords(nameOf(name));

/** Gives the bank of a name in a file: the one that is called so, else the one that the user has assigned. Never a guess. */
export function bankFinder(banks: readonly NamedBank[], assignments: Readonly<Record<string, string>> = {}) {
  const keyed = banks.map(({ id, name, shortName }) => {
    const names = [name, shortName || name].map(nameOf);
    return { id, keys: names.map(closed), words: names.map(ownWords) };
  });
  return (asked: string): string | null => {
    const name = nameOf(asked);
    const [key, words] = [closed(name), ownWords(name)];
    const called = keyed.filter(({ keys }) => keys.includes(key));
    const [named, another] = called.length ? called : keyed.filter((bank) => bank.words.includes(words));
    return named && !another ? named.id : (banks.find(({ id }) => id === assignments[asked])?.id ?? null);
  };
}
export type BankFinder = ReturnType<typeof bankFinder>;

export const CHOOSE_BANK = 'Banka seçin.';

export const unmatchedBanks = (lines: readonly { bank: string; bankId: string | null }[]): string[] => [
  ...new Set(lines.filter(({ bank, bankId }) => bank && !bankId).map(({ bank }) => bank)),
];
