import type { ParsedMizanLine } from '../analiz/tablolar/lines/parsed-mizan.ts';
import { accountSum } from '../analiz/tablolar/lines/sums.ts';
import type { Decimal } from '../money/decimal.ts';
import { defined } from '../money/defined.ts';
import { foldChars } from '../text/folding.ts';

/** Where a company books the dividends of others. */
export const DIVIDEND_ACCOUNTS = defined<readonly string[]>(['640', '641'], 'KVK md. 5/1-a, b', '2006-01-01');

const ABROAD = /\b(yurt ?disi|yabanci)/;
const FOREIGN_FORM =
  /\b(gmbh|ag|b\.?v|n\.?v|s\.?a\.?r\.?l|s\.?r\.?l|s\.p\.a|d\.?o\.?o|llc|inc|corp|plc|kft|ooo|eood|pte|pty|ltda)\b/;
const TURKISH_FORM = /\b(a\.? ?s|anonim|sti|sirketi)\b/;

/**
 * Whose name tells that it is a company abroad. Its dividends are exempt on conditions alone (KVK md. 5/1-b), and the
 * minimum tax takes its part of them in any case (md. 32/C).
 */
export function isCompanyAbroad(accountName: string): boolean {
  const name = foldChars(accountName);
  return ABROAD.test(name) || (FOREIGN_FORM.test(name) && !TURKISH_FORM.test(name));
}

/** The dividends of which no corporate tax is taken, whatever else the company earned. */
export const exemptDividends = (lines: readonly ParsedMizanLine[]): Decimal =>
  accountSum(
    lines.filter(({ accountName }) => !isCompanyAbroad(accountName)),
    DIVIDEND_ACCOUNTS.value,
    'alacak',
  );
