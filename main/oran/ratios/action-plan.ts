/*
 * Makes the list of steps for a run out of what the run has stored. `planOf` gathers the input
 * from the stored health, the run's result and its ratio rows, lets the shared planner choose the
 * steps, and hands each step the numbers that may be quoted.
 */
import type { RatioResult } from '#shared/oran/evaluation/result.ts';
import { type ActionPlanInput, planAssessmentActions } from '#shared/oran/health/action-plan.ts';
import { bandSeverity } from '#shared/oran/health/judged-band.ts';
import type { PlannedAction } from '#shared/oran/info/ratio-info.ts';
import { formatTRY } from '#shared/text/display.ts';
import { resultOf } from '../../analiz/runs/result.ts';
import type { Db } from '../../db/connection.ts';
import type { AnalysisRunRow } from '../../db/stores/analiz/analysis-runs.ts';
import type { RatioResultRow } from '../../db/stores/analiz/run-results.ts';
import { storedHealth } from '../views/scores.ts';
import { ratioFromRow, storedBands } from './stored-ratio.ts';

/**
 * `outOfBand` is left to the caller, since it takes all the ratio rows to decide. Parts that the
 * run lacks become an empty value or null, so it still gets an input.
 */
export function planInputOf(
  db: Db,
  run: AnalysisRunRow,
  dso: RatioResult | undefined,
): Omit<ActionPlanInput, 'outOfBand'> {
  const { topMoves = [], detail } = storedHealth(db, run.id);
  const { currentRatio, snapshot } = resultOf(run);
  return {
    topMoves,
    coverageNote: detail?.coverageNote ?? '',
    currentRatioTargets: currentRatio?.targets ?? {},
    dso: dso ? { value: dso.value, band: dso.band?.band ?? null, unit: 'gün' } : null,
    financeExpense: snapshot?.financeExpense ?? null,
  };
}

/** What a stored run advises to do within 30, 60 and 90 days. */
export function planOf(db: Db, run: AnalysisRunRow, ratios: readonly RatioResultRow[]): PlannedAction[] {
  const dso = ratios.find(({ ratioCode }) => ratioCode === 'DSO');
  const input = {
    ...planInputOf(db, run, dso && ratioFromRow(dso)),
    outOfBand: ratios.some((row) =>
      bandSeverity({ group: row.ratioGroup, band: row.band, bands: storedBands(row) }),
    ),
  };
  const evidence = evidenceOf(input);
  // Every step gets the same evidence object, whether or not its own text quotes from it.
  return planAssessmentActions(input).items.map(({ text, horizon, ratioCode }) => ({
    text,
    horizon,
    ratioCode,
    evidence,
  }));
}

/** The numbers that the steps quote. */
function evidenceOf({ currentRatioTargets, financeExpense }: ActionPlanInput): Record<string, string> {
  const { assetIncreaseToGood, liabilityDecreaseToGood, goodBandFloor } = currentRatioTargets;
  // A number that is missing adds no key at all. The floor is only rewritten with a decimal comma,
  // so "1.50" becomes "1,50", while the amounts are formatted as lira.
  return {
    ...(assetIncreaseToGood && { donen_artis: formatTRY(assetIncreaseToGood) }),
    ...(liabilityDecreaseToGood && { kvyk_azalis: formatTRY(liabilityDecreaseToGood) }),
    ...(goodBandFloor && { iyi_taban: goodBandFloor.replace('.', ',') }),
    ...(financeExpense && { finansman_gideri: formatTRY(financeExpense) }),
  };
}
