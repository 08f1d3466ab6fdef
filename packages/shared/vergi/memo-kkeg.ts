import { foldChars } from '../text/folding.ts';

const NAMED = /kanunen kabul edilmeyen|\bk\W?k\W?e\W?g\b/;

/** Whether a memo account holds what may not be deducted: most have it on 950, others on one that is named for it. */
export const isMemoKkeg = (accountCode: string, accountName: string): boolean =>
  accountCode.startsWith('9') && NAMED.test(foldChars(accountName));
