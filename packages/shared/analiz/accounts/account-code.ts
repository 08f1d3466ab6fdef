/** The main account (three digits in the uniform chart of accounts) of an account with its sub-accounts. */
export const anaHesapKodu = (accountCode: string): string => accountCode.slice(0, 3);

/** The main account at the start of a detailed code; none when the code doesn't begin with three digits. */
export const extractMainAccountCode = (accountCode: string): string | undefined =>
  /^\d{3}/.exec(accountCode.trim())?.[0];

/** "790–797" for the main accounts of the codes, or the only one. */
export function rangeLabel(accountCodes: readonly string[]): string {
  const codes = accountCodes.map((code) => extractMainAccountCode(code) ?? code.trim()).sort();
  const first = codes[0] ?? '';
  const last = codes.at(-1) ?? '';
  return first === last ? first : `${first}–${last}`;
}

/** An account code in the one form in which codes are compared: "120 01-a." gives "120.01.A". */
export const canonicalCode = (accountCode: string): string =>
  accountCode
    .toUpperCase()
    .split(/[\s\-._/]+/)
    .filter(Boolean)
    .join('.');

/**
 * The codes above an account, the shortest first: "10001.05" belongs to "10001" and to "100". The levels of a
 * code without dots are known only from the chart's canonical codes.
 */
export function accountAncestors(accountCode: string, chartCodes?: ReadonlySet<string>): string[] {
  const code = canonicalCode(accountCode);
  const main = extractMainAccountCode(code);
  const segments = code.split('.');
  const prefixes = segments.slice(1).map((_, index) => segments.slice(0, index + 1).join('.'));
  if (chartCodes && segments.length === 1)
    for (let length = 1; length < code.length; length++)
      if (chartCodes.has(code.slice(0, length))) prefixes.push(code.slice(0, length));
  const ancestors = [...new Set([...(main && main !== code ? [main] : []), ...prefixes])];
  return chartCodes ? ancestors.sort((a, b) => a.length - b.length) : ancestors;
}

export const digitKey = (accountCode: string): string => canonicalCode(accountCode).replaceAll('.', '');

/** A parent before its sub-accounts: 100, 100.01, 101. */
export function compareCodes(a: string, b: string): number {
  const [left, right] = [digitKey(a), digitKey(b)];
  if (left === right) return a.localeCompare(b, 'tr');
  return left < right ? -1 : 1;
}

/** Names the line with what was posted on an account that also has sub-accounts. */
export const DIRECT = ' (doğrudan hareket)';

/** The account on which a line's amounts were posted. */
export const postedCode = ({
  accountCode,
  accountName,
}: Readonly<Record<'accountCode' | 'accountName', string>>): string =>
  accountName.endsWith(DIRECT) ? accountCode.replace(/\.0+$/, '') : accountCode;
