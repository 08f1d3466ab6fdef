import {
  CURRENT_ACCOUNTS,
  type Lender,
  lenderOf,
  OTHER_CURRENT_ACCOUNTS,
} from '#shared/analiz/accounts/current-accounts.ts';
import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import { creditNetOf, isUnder, linesUnder } from '#shared/analiz/tablolar/lines/sums.ts';
import { foldChars } from '#shared/text/folding.ts';

const MAIN_CODE_LENGTH = 3;

type Account = Pick<ParsedMizanLine, 'accountCode' | 'accountName'>;
export type LenderOf = (account: Account) => Lender | undefined;

/** A balance sheet that names no sub-accounts doesn't tell what of other receivables and debts was the group's. */
const areNamed = (lines: readonly ParsedMizanLine[]) =>
  linesUnder(lines, OTHER_CURRENT_ACCOUNTS).every(
    (line) => line.accountCode.trim().length > MAIN_CODE_LENGTH || creditNetOf(line).isZero(),
  );

/** `groupAccounts` are those that the program knows as another company's of the group, whatever they are called. */
export function lenderFinder(
  sheets: readonly (readonly ParsedMizanLine[])[],
  groupAccounts: readonly string[] = [],
): LenderOf {
  const codes = new Set(groupAccounts.map((code) => code.trim()));
  const isKnown = ({ accountCode }: Account) => codes.has(accountCode.trim());
  // The year before may have had another chart of accounts.
  const names = new Set(
    sheets
      .flat()
      .filter(isKnown)
      .map(({ accountName }) => foldChars(accountName)),
  );
  const tellsOthers = sheets.every(areNamed);
  return (account) =>
    tellsOthers || !isUnder(account.accountCode, OTHER_CURRENT_ACCOUNTS)
      ? lenderOf(
          account.accountCode,
          account.accountName,
          isKnown(account) || names.has(foldChars(account.accountName)),
        )
      : undefined;
}

export const linesOfLender = <Line extends Account>(
  lines: readonly Line[],
  lender: Lender,
  ofLines: LenderOf,
): Line[] => linesUnder(lines, CURRENT_ACCOUNTS[lender]).filter((line) => ofLines(line) === lender);
