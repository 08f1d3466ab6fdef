import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import { mizanRef } from '#shared/analiz/tablolar/lines/source-refs.ts';
import { accountSum, linesUnder, sumOf } from '#shared/analiz/tablolar/lines/sums.ts';
import { Decimal, toMoney, ZERO } from '#shared/money/decimal.ts';
import { formatTRY } from '#shared/text/display.ts';
import type { BookedAmount } from './cash-flow.ts';
import { ACCUMULATED_DEPRECIATION, FIXED_ASSETS, soldCost } from './depreciation.ts';

const PAID_IN = ['50', '51', '52', '53', '54', '55', '56'];
/** A company that merged into this one brings its results with its capital. */
const MERGED = ['50', '52'];
const EARNED = ['57', '58', '59'];
/** Owners may pay for a loss: that is their money. */
const LOSSES = ['580', '591'];
/** Rounded books. */
const LEAST = 1;

/**
 * By how much the results of earlier years are higher than the year before left them. No later event raises them: that
 * year was corrected after its balances had been carried over, or they were carried over wrongly.
 */
export function openedHigher(
  lines: readonly ParsedMizanLine[],
  changes: ReadonlyMap<string, Decimal>,
  { netProfit, ofOwners }: { netProfit: Decimal; ofOwners: Decimal },
): BookedAmount {
  const grown = (groups: readonly string[]) => sumOf(groups, (group) => changes.get(group) ?? ZERO);
  const covered = sumOf(linesUnder(lines, LOSSES), ({ creditTotal = ZERO }) => creditTotal);
  const risen = grown(EARNED)
    .minus(netProfit)
    .minus(covered)
    .plus(Decimal.min(grown(PAID_IN), ZERO));
  const value = toMoney(Decimal.min(risen, ofOwners));
  return value.lessThan(LEAST) || grown(MERGED).greaterThan(0)
    ? { value: ZERO, sources: [] }
    : { value, sources: linesUnder(lines, EARNED).map((line) => mizanRef(line, value)) };
}

/**
 * What of that is depreciation which the year before booked late: the accumulated one is lower than it left it, though no
 * asset has gone.
 */
export function lateDepreciation(
  lines: readonly ParsedMizanLine[],
  openingLines: readonly ParsedMizanLine[],
  { value: opened }: BookedAmount,
): Decimal {
  const [now, before] = [lines, openingLines].map((some) => {
    const accumulated = accountSum(some, ACCUMULATED_DEPRECIATION, 'alacak');
    return { accumulated, cost: accountSum(some, FIXED_ASSETS, 'borc').plus(accumulated) };
  }) as [Record<'accumulated' | 'cost', Decimal>, Record<'accumulated' | 'cost', Decimal>];
  return now.cost.lt(before.cost) || !soldCost(lines).isZero()
    ? ZERO
    : Decimal.max(Decimal.min(before.accumulated.minus(now.accumulated), opened), ZERO);
}

export const openedHigherNote = ({ value }: BookedAmount): string =>
  `Yılın açılışı önceki yılın kapanış mizanından farklı: geçmiş yılların sonucu açılışta ${formatTRY(value)} daha yüksek. Önceki yıl, bakiyeleri devredildikten sonra düzeltilmiş olabilir. Bu tutarı kimse ödemedi; işletme faaliyetlerinde ayrı gösterildi. Açılış fişini kapanış mizanıyla karşılaştırıp düzeltin.`;
