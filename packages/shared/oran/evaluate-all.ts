import type { ExtendedRatioSnapshot } from '../analiz/snapshot/amounts.ts';
import type { Decimal } from '../money/decimal.ts';
import type { SourceRef } from '../money/source-ref.ts';
import { currentRatioFromSnapshot } from './current-ratio.ts';
import type { ThresholdOverrides } from './definitions/overrides.ts';
import type { RatioResult } from './evaluation/result.ts';
import { computeHealthScore } from './health/health-score.ts';
import { computeExtendedRatios, computeRatioLibrary } from './library/library.ts';

export interface EvaluationContext {
  overrides?: ThresholdOverrides | null | undefined;
  previous: ExtendedRatioSnapshot | null;
  incomeAvailable: boolean;
  netProfitReliable: boolean;
  /** By which the run judged the return on equity. */
  inflation: Decimal | null;
}

export interface RatioEvaluation {
  ratios: ReadonlyMap<string, RatioResult>;
  /** The total of the health score. */
  health: number | null;
  snapshot: ExtendedRatioSnapshot;
}

/**
 * Every ratio and the health score of a snapshot, such as one that a shock has changed. What had no value `before` the
 * shock is no part of the score after it: the first customer who pays late makes nobody healthier.
 */
export function evaluateAll(
  snapshot: ExtendedRatioSnapshot,
  { overrides, previous, incomeAvailable, netProfitReliable, inflation }: EvaluationContext,
  estimated: boolean,
  debtService: { value: Decimal; sources?: readonly SourceRef[] } | null,
  before?: RatioEvaluation,
): RatioEvaluation {
  const { base, extras, extraSources } = snapshot;
  const flags = { incomeAvailable, netProfitReliable, estimated };
  const operatingCashflow = extras.operatingCashflow && {
    value: extras.operatingCashflow,
    sources: extraSources.operatingCashflow ?? [],
  };
  const library = computeRatioLibrary(
    {
      ...flags,
      current: base,
      previous: previous?.base ?? null,
      operatingCashflow,
      cashflowObstacle: snapshot.obstacles?.operatingCashflow,
      inflation,
    },
    overrides,
  );
  const currentRatio = currentRatioFromSnapshot(base, overrides, estimated);
  const extended = computeExtendedRatios({ ...flags, current: snapshot, previous: null, debtService });
  const { def, code, status, value, band, figure, numerator, denominator } = currentRatio;
  const ratios = new Map([...library, ...extended].map((result) => [result.code, result]));
  ratios.set(code, {
    def,
    code,
    status,
    value,
    band,
    figure,
    numerator: { label: numerator.label, value: numerator.value, sources: [] },
    denominator: { label: denominator.label, value: denominator.value, sources: [] },
    prevValue: null,
    change: null,
  });
  const scored = library.map((result) => {
    const earlier = before?.ratios.get(result.code);
    return earlier && !earlier.value ? earlier : result;
  });
  const { total } = computeHealthScore(currentRatio, scored);
  const health =
    before?.health && total && isHarmed(before.snapshot, snapshot) ? Math.min(before.health, total) : total;
  return { ratios, health, snapshot };
}

/** Dearer goods shorten the days in which they are paid for, and less idle cash looks better: neither is a gain. */
function isHarmed({ base: before }: ExtendedRatioSnapshot, { base: after }: ExtendedRatioSnapshot): boolean {
  const { netProfit } = before;
  return (
    after.hazirDegerler.lessThanOrEqualTo(before.hazirDegerler) &&
    !(netProfit && after.netProfit?.greaterThan(netProfit))
  );
}
