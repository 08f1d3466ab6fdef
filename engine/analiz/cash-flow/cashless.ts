import { postedCode } from '#shared/analiz/accounts/account-code.ts';
import type { CashlessMove } from '#shared/analiz/cashless-moves.ts';
import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import { mizanRef } from '#shared/analiz/tablolar/lines/source-refs.ts';
import { sumOf } from '#shared/analiz/tablolar/lines/sums.ts';
import { toMoney } from '#shared/money/decimal.ts';
import { minorToDecimal } from '#shared/money/minor.ts';
import type { BookedAmount } from './cash-flow.ts';

/** What takes the changes out of some accounts that no money made. All accounts together change by nothing. */
export function cashlessMover(lines: readonly ParsedMizanLine[], moves: readonly CashlessMove[] = []) {
  const byCode = new Map(moves.length ? lines.map((line) => [postedCode(line), line]) : []);
  const moved = moves.flatMap(({ accountCode, minor }) => {
    const line = byCode.get(accountCode);
    return line ? [{ line, amount: minorToDecimal(minor).negated() }] : [];
  });
  return (holds: (line: ParsedMizanLine) => boolean): BookedAmount => {
    const own = moved.filter(({ line }) => holds(line));
    return {
      value: toMoney(sumOf(own, ({ amount }) => amount)),
      sources: own.map(({ line, amount }) => mizanRef(line, amount)),
    };
  };
}
