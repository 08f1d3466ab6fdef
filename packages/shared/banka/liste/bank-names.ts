import { foldText } from '../../text/folding.ts';

export interface NamedBank {
  id: string;
  name: string;
  shortName: string | null;
}

const bankKey = (name: string) =>
  foldText(name)
    .replace(/ ((t )?a ?s|anonim sirketi)$/, '')
    .replace(/^turk(iye)? /, 't ')
    .replace(/^t cumhuriyeti /, 't c ')
    .replaceAll(' ', '');

/** Gives the bank of a name in a file: the one that is called so, else the one that the user has assigned. Never a guess. */
export function bankFinder(banks: readonly NamedBank[], assignments: Readonly<Record<string, string>> = {}) {
  const keyed = banks.map(({ id, name, shortName }) => ({
    id,
    keys: [bankKey(name), bankKey(shortName || name)],
  }));
  return (name: string): string | null => {
    const key = bankKey(name);
    const [named, another] = keyed.filter(({ keys }) => keys.includes(key));
    return named && !another ? named.id : (banks.find(({ id }) => id === assignments[name])?.id ?? null);
  };
}
export type BankFinder = ReturnType<typeof bankFinder>;

export const CHOOSE_BANK = 'Banka seçin.';

export const unmatchedBanks = (lines: readonly { bank: string; bankId: string | null }[]): string[] => [
  ...new Set(lines.filter(({ bank, bankId }) => bank && !bankId).map(({ bank }) => bank)),
];
