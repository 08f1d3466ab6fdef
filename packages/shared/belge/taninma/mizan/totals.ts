/*
 * Adds up the lines of a trial balance and rebuilds a reading around a changed set of lines, so
 * that its totals and its count of zero balances match the lines it holds. The reading passed in
 * is copied, not altered.
 */
import type { ParsedMizan, ParsedMizanLine } from '../../../analiz/tablolar/lines/parsed-mizan.ts';
import { sumOf } from '../../../analiz/tablolar/lines/sums.ts';
import { type Decimal, toMoney, ZERO } from '../../../money/decimal.ts';

export type MizanTotals = Pick<
  ParsedMizan,
  'totalDebit' | 'totalCredit' | 'totalDebitBalance' | 'totalCreditBalance' | 'zeroBalanceLines'
>;

/**
 * A missing amount counts as zero; toMoney is applied once, to the finished sum.
 */
const sum = (lines: readonly ParsedMizanLine[], amountOf: (line: ParsedMizanLine) => Decimal | undefined) =>
  toMoney(sumOf(lines, (line) => amountOf(line) ?? ZERO));

export const totalsOf = (lines: readonly ParsedMizanLine[]): MizanTotals => ({
  totalDebit: sum(lines, (line) => line.debitTotal),
  totalCredit: sum(lines, (line) => line.creditTotal),
  totalDebitBalance: sum(lines, (line) => line.debitBalance),
  totalCreditBalance: sum(lines, (line) => line.creditBalance),
  zeroBalanceLines: lines.filter((line) => line.debitBalance.isZero() && line.creditBalance.isZero()).length,
});

export const renumbered = (lines: readonly ParsedMizanLine[]): ParsedMizanLine[] =>
  lines.map((line, index) => ({ ...line, rowNo: index + 1 }));

/** The reading with other lines; skipped rows and errors keep the row numbers of the file. */
export function recomputeTotals(
  mizan: ParsedMizan,
  lines: readonly ParsedMizanLine[],
  renumber: boolean,
): ParsedMizan {
  // The new totals are spread last, since the old ones come in with the reading and would
  // otherwise win.
  return { ...mizan, lines: renumber ? renumbered(lines) : [...lines], ...totalsOf(lines) };
}
