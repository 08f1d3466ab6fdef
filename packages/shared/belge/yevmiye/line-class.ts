import { canonicalCode } from '../../analiz/accounts/account-code.ts';
import { valueKey } from '../../text/folding.ts';

export const JOURNAL_LINE_CLASSES = ['normal', 'acilis', 'kapanis'] as const;
export type JournalLineClass = (typeof JOURNAL_LINE_CLASSES)[number];

/** How opening and closing lines of a journal are told apart, and which of them enter the trial balance. */
export interface ClassificationRule {
  periodStart: string;
  periodEnd: string;
  /** The first day of the fiscal year in which the period begins; without it the period's own. */
  yearStart?: string;
  /**
   * To be held against the trial balance that the accounting program prints: VAT that earlier months left open stays on
   * its accounts, and results where ordinary vouchers took them.
   */
  asPrinted?: boolean;
  /** "devir": balances are carried forward, also from lines dated before the period. */
  openingRule: 'devir' | 'haric';
  closingRule: 'dahil' | 'haric';
  /** Voucher types. */
  openingValues: readonly string[];
  closingValues: readonly string[];
}

export interface ClassifiedLine {
  accountCode: string | null;
  voucherType: string | null;
  date: string | null;
}

export interface LineClass {
  sinif: JournalLineClass;
  /** Has an account and a date; other lines are not stored. */
  gecerli: boolean;
  /** Counts into the trial balance that is derived from the journal. */
  mizandaMi: boolean;
}

const ISO_DATE_FORM = /^\d{4}-\d{2}-\d{2}$/;

export function satirSiniflandirici(rule: ClassificationRule): (line: ClassifiedLine) => LineClass {
  const opening = new Set(rule.openingValues.map(valueKey));
  const closing = new Set(rule.closingValues.map(valueKey));

  const classOf = (voucherType: string | null): JournalLineClass => {
    const key = valueKey(voucherType);
    if (!key) return 'normal';
    if (closing.has(key)) return 'kapanis';
    return opening.has(key) ? 'acilis' : 'normal';
  };

  const counts = (sinif: JournalLineClass, date: string): boolean => {
    if (date > rule.periodEnd) return false;
    if (sinif === 'kapanis' && rule.closingRule === 'haric') return false;
    return rule.openingRule !== 'haric' || (sinif !== 'acilis' && date >= rule.periodStart);
  };

  return ({ accountCode, voucherType, date }) => {
    const sinif = classOf(voucherType);
    const valid = canonicalCode(accountCode ?? '') !== '' && date !== null && ISO_DATE_FORM.test(date);
    return { sinif, gecerli: valid, mizandaMi: valid && counts(sinif, date) };
  };
}

const mainOf = (accountCode: string) => accountCode.slice(0, 3);
const RESULTS = /^([67]|59[01])/;
const CLOSING_RESULTS = ['690', '692', '590', '591'];

/** Income, cost and the year's result: what a voucher may move that closes the income statement. */
export const isResultAccount = (accountCode: string): boolean => RESULTS.test(accountCode);

/**
 * Whether a voucher closes the income statement, whatever its type says: it moves nothing but results, and into the
 * accounts that take them. Costs that go from 771 to 632 are none of it, nor is the tax from 691 to 370.
 */
export const closesIncome = (accountCodes: readonly string[]): boolean =>
  accountCodes.every(isResultAccount) && accountCodes.some((code) => CLOSING_RESULTS.includes(mainOf(code)));

/** Whether what evens out are whole books: only these have equity beside assets. Amid a year their results are there, too. */
export const holdsEquityAndAssets = (accountCodes: readonly string[]): boolean =>
  accountCodes.some((code) => code.startsWith('5')) && accountCodes.some((code) => /^[12]/.test(code));

/**
 * Whether what evens out is all that a year has moved, before its opening is booked: what was earned and what it cost stand
 * beside the assets.
 */
export const holdsIncomeAndCosts = (accountCodes: readonly string[]): boolean =>
  [/^[12]/, /^60/, /^(6[235]|7)/].every((part) => accountCodes.some((code) => part.test(code)));

/** Whether a voucher of the first day brings balances along. */
export const opensBalances = (accountCodes: readonly string[]): boolean =>
  holdsEquityAndAssets(accountCodes) && !accountCodes.some((code) => /^[67]/.test(code));
