import type { ParsedMizanLine } from '../../analiz/tablolar/lines/parsed-mizan.ts';
import { debitNetOf, isUnder, linesUnder, sumOf } from '../../analiz/tablolar/lines/sums.ts';
import { Decimal, ZERO } from '../../money/decimal.ts';
import { taxesNamedIn } from '../../parametre/tax-deadline.ts';
import { foldChars } from '../../text/folding.ts';

/** What was carried on, what was deducted since and what was reckoned. */
export const CARRIED_VAT_ACCOUNTS = ['190', '191', '391'] as const;

/** Some sellers reckon an invoice's whole VAT and keep on one of these what the buyer withholds of it. */
export const WITHHELD_VAT_ACCOUNTS = ['136', '192'];

/** A refund that is due to a seller whose buyers withhold VAT, as “Tevkifat KDV İade Alacağı”, is none of that VAT. */
export const isWithheldVat = ({
  accountCode,
  accountName,
}: Pick<ParsedMizanLine, 'accountCode' | 'accountName'>): boolean =>
  isUnder(accountCode, WITHHELD_VAT_ACCOUNTS) && /^(?!.*\biade).*tevkif/.test(foldChars(accountName));

/** VAT of deliveries for export is deferred, not asked back. */
const DEFERRED = /tecil|ihrac\w* kay/;

/**
 * What is asked back may stay on an account of its own beside 190, as “İhracat KDV İadesi”: it is carried on no more, nor
 * deferred. What such sales carry on may be named for them, too.
 */
export const isAskedBack = ({
  accountCode,
  accountName,
}: Pick<ParsedMizanLine, 'accountCode' | 'accountName'>): boolean => {
  const name = foldChars(accountName);
  if (!/\biade/.test(name)) return false;
  return isUnder(accountCode, ['190'])
    ? !name.includes('devred')
    : isUnder(accountCode, ['192']) && !DEFERRED.test(name);
};

/** Some name what buyers withhold without its tax: it is mostly VAT. */
function isOfVat(accountName: string): boolean {
  const taxes = taxesNamedIn(accountName);
  return taxes.size ? taxes.has('kdv') || taxes.has('kdv2') : /tevkif/.test(foldChars(accountName));
}

/** Also on a receivable from the state. */
export const isVatRefund = (line: Pick<ParsedMizanLine, 'accountCode' | 'accountName'>): boolean =>
  isAskedBack(line) ||
  (isUnder(line.accountCode, ['136']) &&
    /\biade/.test(foldChars(line.accountName)) &&
    isOfVat(line.accountName));

/**
 * What books carry forward that end with these balances, of which none repeats others. The last month's VAT may not have
 * been netted yet, nor what buyers withheld of it; once it was, 190 alone holds it, and what is left on 391 is no part of it.
 */
export function vatCarriedBy(balances: readonly ParsedMizanLine[]): Decimal {
  const leaves = balances.filter((line) => !isAskedBack(line));
  const [held, deductible, calculated] = CARRIED_VAT_ACCOUNTS.map((code) =>
    sumOf(linesUnder(leaves, [code]), debitNetOf),
  ) as [Decimal, Decimal, Decimal];
  const withheld = sumOf(leaves.filter(isWithheldVat), debitNetOf);
  return Decimal.max(
    deductible.isZero() ? held : held.plus(deductible).plus(calculated).plus(withheld),
    ZERO,
  );
}
