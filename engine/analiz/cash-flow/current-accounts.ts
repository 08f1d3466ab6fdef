import {
  CURRENT_ACCOUNTS,
  type KnownParty,
  type Lender,
  lenderKnown,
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

/** One of other receivables or debts that is known as a partner's or another company's of the group, whatever it is called. */
export interface KnownAccount extends KnownParty {
  accountCode: string;
}

export function lenderFinder(
  sheets: readonly (readonly ParsedMizanLine[])[],
  groupAccounts: readonly KnownAccount[] = [],
): LenderOf {
  const ofCode = new Map(groupAccounts.map((known) => [known.accountCode.trim(), known]));
  // The year before may have had another chart of accounts.
  const ofName = new Map(
    sheets.flat().flatMap(({ accountCode, accountName }) => {
      const known = ofCode.get(accountCode.trim());
      return known ? [[foldChars(accountName), known] as const] : [];
    }),
  );
  const tellsOthers = sheets.every(areNamed);
  return (account) => {
    const { accountCode, accountName } = account;
    if (!tellsOthers && isUnder(accountCode, OTHER_CURRENT_ACCOUNTS)) return undefined;
    const known = ofCode.get(accountCode.trim()) ?? ofName.get(foldChars(accountName));
    return lenderKnown(accountCode, accountName, known);
  };
}

export const linesOfLender = <Line extends Account>(
  lines: readonly Line[],
  lender: Lender,
  ofLines: LenderOf,
): Line[] => linesUnder(lines, CURRENT_ACCOUNTS[lender]).filter((line) => ofLines(line) === lender);
