import type { ParsedMizanLine } from '../../../analiz/tablolar/lines/parsed-mizan.ts';
import { type Decimal, ZERO } from '../../../money/decimal.ts';
import { statementLine } from '../kalemler/statement-line.ts';

/** Closes the income statement; the stored line is known by this beginning of its name. */
export const BALANCING_ACCOUNT = '690';
const BALANCING_LABEL = 'Dönem sonucu (dengeleme';

/** It holds a profit as a debit, unlike 690 in a trial balance. */
export const isBalancingLine = ({
  accountCode,
  accountName,
}: Pick<ParsedMizanLine, 'accountCode' | 'accountName'>): boolean =>
  accountCode === BALANCING_ACCOUNT && accountName.startsWith(BALANCING_LABEL);

/** The accounts on which a balance sheet holds the period's result. */
export const RESULT_ACCOUNTS = ['590', '591'] as const;

const incomeNet = (lines: readonly ParsedMizanLine[]): Decimal =>
  lines
    .filter(({ accountCode }) => accountCode.startsWith('6'))
    .reduce((net, line) => net.plus(line.creditBalance).minus(line.debitBalance), ZERO);

/**
 * Statements carry the result of the period twice: in their income accounts and on 590 or 591. The added line
 * closes the income accounts, so that debits and credits agree.
 */
export function withBalancingEntry(
  lines: readonly ParsedMizanLine[],
  label: string,
  rowNo = lines.length + 1,
): ParsedMizanLine[] {
  const net = incomeNet(lines);
  if (net.isZero()) return [...lines];
  return [
    ...lines,
    statementLine(rowNo, BALANCING_ACCOUNT, label, net.isNegative() ? 'alacak' : 'borc', net),
  ];
}
