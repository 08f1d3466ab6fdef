/*
 * Sends the lines of an adjusted balance through the same statementsOf as an ordinary analysis and
 * returns one list, the current ratio first and the ratio library after it.
 */
import type { AdjustedBalance } from '#shared/analiz/tablolar/balance/adjusted.ts';
import { computeCurrentRatio, currentRatioAsLibraryResult } from '#shared/oran/current-ratio.ts';
import type { RatioResult } from '#shared/oran/evaluation/result.ts';
import { computeRatioLibrary } from '#shared/oran/library/library.ts';
import { restsOnEstimates, statementsOf } from '../analiz/statements.ts';

/** The current ratio and the ratio library on the adjusted balance sheet. */
export function duzeltilmisTabanOranlari(
  { lines }: AdjustedBalance,
  periodMonths?: number | null,
): RatioResult[] {
  // No uncosted sales or opening lines are passed, so the defaults apply; without a previous
  // period the library has only these lines to go by.
  const { sheet, income, snapshot } = statementsOf(lines, periodMonths);
  return [
    currentRatioAsLibraryResult(computeCurrentRatio(sheet)),
    ...computeRatioLibrary({
      current: snapshot,
      previous: null,
      incomeAvailable: income.available,
      estimated: restsOnEstimates({ sheet, income }),
      netProfitReliable: income.netProfitReliable,
    }),
  ];
}
