import { namesKkeg } from '../analiz/accounts/kkeg-name.ts';
import { lowersNoProfit } from '../analiz/defter/fines.ts';
import type { ParsedMizanLine } from '../analiz/tablolar/lines/parsed-mizan.ts';
import { debitNetOf, sumOf } from '../analiz/tablolar/lines/sums.ts';
import { Decimal, ZERO } from '../money/decimal.ts';
import { foldChars } from '../text/folding.ts';

/** Most offices keep it there. */
const USUAL = '950';
/** What else offices keep among the memo accounts, which the chart leaves free. */
const OF_OTHERS =
  /teminat|mektup|ipotek|kefalet|konsinye|emanet|akreditif|taahhut|yatirima katki|\b(cek|senet)(ler)?i?\b/;

const COSTS = /^(?:7|6[23568])/;

/**
 * Whether an account of costs is named for what may not be deducted, as many keep one beside 689, or for what lowers no
 * profit: fines and late interest that are paid to the state (KVK md. 11/1-d), and the tax on communication.
 */
export const isNamedKkeg = (accountCode: string, accountName: string): boolean =>
  (/^[67]/.test(accountCode) && namesKkeg(accountName)) ||
  (COSTS.test(accountCode) && lowersNoProfit(accountName));

/** Whether a memo account holds what may not be deducted. */
export const isMemoKkeg = (accountCode: string, accountName: string): boolean =>
  accountCode.startsWith('9') &&
  (namesKkeg(accountName) || (accountCode.startsWith(USUAL) && !OF_OTHERS.test(foldChars(accountName))));

/** Class 63 repeats what class 7 has reflected. */
export const reflectedOnce = <Line>(
  costs: readonly Line[],
  codeOf: (line: Line) => string,
): readonly Line[] =>
  costs.some((line) => codeOf(line).startsWith('7'))
    ? costs.filter((line) => !codeOf(line).startsWith('63'))
    : costs;

/** What a trial balance itself names as not deductible; memo accounts repeat what those of costs hold. */
export function namedKkeg(leaves: readonly ParsedMizanLine[]): Decimal {
  const codeOf = ({ accountCode }: ParsedMizanLine) => accountCode.trim();
  const balances = leaves.filter((line) => !debitNetOf(line).isZero());
  const costs = reflectedOnce(
    balances.filter((line) => isNamedKkeg(codeOf(line), line.accountName)),
    codeOf,
  );
  const memos = Map.groupBy(
    balances.filter((line) => codeOf(line).startsWith('9') && namesKkeg(line.accountName)),
    (line) => codeOf(line).slice(0, 3),
  );
  return Decimal.max(ZERO, ...[costs, ...memos.values()].map((lines) => sumOf(lines, debitNetOf)));
}
