import { type Figure, missing } from '../../../money/figure.ts';
import type { ParsedMizanLine } from './parsed-mizan.ts';
import { isUnder } from './sums.ts';

/** An income statement alone tells nothing of debts and equity. */
export const NO_BALANCE_SHEET =
  'Yalnız gelir tablosu yüklendiği için borçlar ve özkaynak bilinmiyor; dönemin bilançosunu da yükleyin.';

/** What a balance is where there is no balance sheet. */
export const UNKNOWN_BALANCE: Figure = missing(NO_BALANCE_SHEET, [], ['dönemin bilançosu'], 'para');

export const lacksBalanceSheet = (lines: readonly Pick<ParsedMizanLine, 'accountCode'>[]): boolean =>
  lines.length > 0 && lines.every(({ accountCode }) => isUnder(accountCode, ['6']));
