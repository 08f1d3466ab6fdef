import { foldChars } from '../text/folding.ts';

/** Most offices keep it there. */
const USUAL = '950';
const NAMED = /kanunen kabul edilmeyen|\bk\W?k\W?e\W?g\b/;
/** What else offices keep among the memo accounts, which the chart leaves free. */
const OF_OTHERS =
  /teminat|mektup|ipotek|kefalet|konsinye|emanet|akreditif|taahhut|yatirima katki|\b(cek|senet)(ler)?i?\b/;

/** Whether an account of costs is named for what may not be deducted, as many keep one beside 689. */
export const isNamedKkeg = (accountCode: string, accountName: string): boolean =>
  /^[67]/.test(accountCode) && NAMED.test(foldChars(accountName));

/** Whether a memo account holds what may not be deducted, by its name and, where it is known, that of the one above it. */
export function isMemoKkeg(accountCode: string, accountName: string): boolean {
  const name = foldChars(accountName);
  return (
    accountCode.startsWith('9') &&
    (NAMED.test(name) || (accountCode.startsWith(USUAL) && !OF_OTHERS.test(name)))
  );
}
