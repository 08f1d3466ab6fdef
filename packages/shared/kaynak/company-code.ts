// A firm of an accounting program as a company: how the two are compared, and the code of a new card.
import { foldChars, toTurkishUpper } from '../text/folding.ts';

/** Codes, names and titles are compared by their letters and digits alone. */
export const foldName = (name: string): string => foldChars(name).replace(/[^a-z0-9]/g, '');

const CODE_LENGTH = 12;

/** The code joins `taken`, so that the next proposal differs from it. */
export function suggestCompanyCode(base: string, taken: Set<string>): string {
  const cleaned =
    toTurkishUpper(base)
      .replace(/[^A-Z0-9ÇĞİÖŞÜ_-]/g, '')
      .slice(0, CODE_LENGTH) || 'FIRMA';
  let code = cleaned;
  for (let suffix = 2; taken.has(code); suffix++)
    code = `${cleaned.slice(0, CODE_LENGTH - String(suffix).length)}${suffix}`;
  taken.add(code);
  return code;
}

export const takenCodes = (companies: readonly { code: string }[]): Set<string> =>
  new Set(companies.map(({ code }) => toTurkishUpper(code)));
