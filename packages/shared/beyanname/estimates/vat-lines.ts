// The lines of a trial balance that hold VAT, and what they moved without the balances with which they began.
import { postedCode } from '../../analiz/accounts/account-code.ts';
import type { ParsedMizanLine } from '../../analiz/tablolar/lines/parsed-mizan.ts';
import { isUnder, sumOf } from '../../analiz/tablolar/lines/sums.ts';
import { Decimal, ZERO } from '../../money/decimal.ts';
import { isAskedBack, isVatRefund } from '../../vergi/kdv/carried.ts';
import { TURET_HESAPLAR } from './accounts.ts';
import { isNettedVat, isVatOwed } from './own-month.ts';

export type Lines = readonly ParsedMizanLine[];

/** What the accounts began with, by code; debits are positive. */
export type Openings = ReadonlyMap<string, Decimal>;

/** What is carried on to deduct, not what is asked back. */
export const isHeld = (line: ParsedMizanLine) =>
  isUnder(line.accountCode, [TURET_HESAPLAR.value.devredenKdv]) && !isAskedBack(line);
export const isOfPosition = (line: ParsedMizanLine) =>
  isHeld(line) || (isNettedVat(line) && !isAskedBack(line));
export const isOfVat = (line: ParsedMizanLine) => isOfPosition(line) || isVatOwed(line) || isVatRefund(line);

export const debitsOf = (lines: Lines) => sumOf(lines, ({ debitTotal = ZERO }) => debitTotal);
export const creditsOf = (lines: Lines) => sumOf(lines, ({ creditTotal = ZERO }) => creditTotal);
export const atLeastNothing = (amount: Decimal) => Decimal.max(amount, ZERO);

export const withoutOpenings = (lines: Lines, openings: Openings): Lines =>
  lines.map((line) => {
    const opening = openings.get(postedCode(line));
    return opening && line.debitTotal && line.creditTotal
      ? {
          ...line,
          debitTotal: line.debitTotal.minus(atLeastNothing(opening)),
          creditTotal: line.creditTotal.minus(atLeastNothing(opening.neg())),
        }
      : line;
  });
