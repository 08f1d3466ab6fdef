import { foldChars } from '../../text/folding.ts';

/** Whether an account is named for what may not be deducted: "K.K.E.G.", "Kan. Kab. Edilmeyen Gid.". */
export const namesKkeg = (accountName: string): boolean =>
  /kanunen kabul edilmeyen|\bkab\w*\W{1,2}edilme\w*\W{1,2}gid|\bk\W?k\W?e\W?g\b/.test(foldChars(accountName));
