import type { ParsedMizanLine } from './parsed-mizan.ts';
import { isUnder } from './sums.ts';

/** An income statement alone tells nothing of debts and equity. */
export const NO_BALANCE_SHEET =
  'Yalnız gelir tablosu yüklendiği için borçlar ve özkaynak bilinmiyor; dönemin bilançosunu da yükleyin.';

export const lacksBalanceSheet = (lines: readonly ParsedMizanLine[]): boolean =>
  lines.length > 0 && lines.every(({ accountCode }) => isUnder(accountCode, ['6']));
