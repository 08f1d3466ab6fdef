import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import { creditNet } from '#shared/analiz/tablolar/lines/sums.ts';
import { type Decimal, toMoney, ZERO } from '#shared/money/decimal.ts';
import type { SourceRef } from '#shared/money/source-ref.ts';

export const ACCUMULATED_DEPRECIATION = ['257', '268', '278'];

export interface PeriodDepreciation {
  value: Decimal;
  sources: readonly SourceRef[];
}

/**
 * The period's depreciation: by how much the accumulated one grew since the opening balance sheet. None when it
 * shrank, because assets sold or written off have taken theirs along.
 */
export function periodDepreciation(
  lines: readonly ParsedMizanLine[],
  openingLines: readonly ParsedMizanLine[],
): PeriodDepreciation | null {
  const now = creditNet(lines, ACCUMULATED_DEPRECIATION);
  const before = creditNet(openingLines, ACCUMULATED_DEPRECIATION);
  const value = toMoney(now.value.minus(before.value));
  if (value.lessThan(0)) return null;
  const opening = before.figure.sources.map((source) => ({
    ...source,
    label: `${source.label} (açılış)`,
    amount: ZERO.minus(source.amount ?? ZERO),
  }));
  return { value, sources: [...now.figure.sources, ...opening] };
}
