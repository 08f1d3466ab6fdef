import { foldChars } from '../../text/folding.ts';

/** Whether an account is named for what may not be deducted: "K.K.E.G.", "Kanunen Kabul Edilmeyen Giderler". */
export const namesKkeg = (accountName: string): boolean =>
  /kanunen kabul edilmeyen|\bk\W?k\W?e\W?g\b/.test(foldChars(accountName));
