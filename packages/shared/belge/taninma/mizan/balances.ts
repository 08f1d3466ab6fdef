// What only the whole sheet tells of its balances.

import type { ParsedMizanLine } from '../../../analiz/tablolar/lines/parsed-mizan.ts';
import { type Decimal, ZERO } from '../../../money/decimal.ts';
import { onItsSide } from './account-rows.ts';

/**
 * Some programs count the opening entry among the turnovers, others list it beside them. An opening balance larger than
 * the turnover of its side can't be part of it. `openings` are debit less credit, by row number.
 */
export function withOpeningBalances(
  lines: ParsedMizanLine[],
  openings: ReadonlyMap<number, Decimal>,
): ParsedMizanLine[] {
  const standApart = lines.some(({ rowNo, debitTotal, creditTotal }) => {
    const opening = openings.get(rowNo);
    return opening?.abs().greaterThan((opening.isNegative() ? creditTotal : debitTotal) ?? ZERO);
  });
  if (!standApart) return lines;
  return lines.map((line) => ({
    ...line,
    ...onItsSide(line.debitBalance.minus(line.creditBalance).plus(openings.get(line.rowNo) ?? ZERO)),
  }));
}

/** Where every credit balance has a minus, the minus only repeats the side. */
export function withPlainCredits(lines: ParsedMizanLine[]): ParsedMizanLine[] {
  const credits = lines.filter(({ creditBalance }) => !creditBalance.isZero());
  if (credits.length < 2 || !credits.every(({ creditBalance }) => creditBalance.isNegative())) return lines;
  return lines.map((line) => ({ ...line, creditBalance: line.creditBalance.abs() }));
}
