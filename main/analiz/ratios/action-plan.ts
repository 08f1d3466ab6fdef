/*
 * Turns the stored health, result and ratio rows of a run into planned actions. planOf shapes them
 * into one input, which feeds both the engine that picks the steps and evidenceOf, so the quoted
 * numbers come from the same values as the plan.
 */
import { type ActionPlanInput, planAssessmentActions } from '#engine/analysis/action-plan.ts';
import { D } from '#shared/money/decimal.ts';
import type { PlannedAction } from '#shared/oranlar/info/ratio-info.ts';
import { formatTRY } from '#shared/text/display.ts';
import type { Db } from '../../db/connection.ts';
import type { AnalysisRunRow } from '../../db/stores/analyses/analysis-runs.ts';
import type { RatioResultRow } from '../../db/stores/analyses/run-results.ts';
import { resultOf } from '../runs/result.ts';
import { storedHealth } from '../views/scores.ts';

/** What a stored run advises to do within 30, 60 and 90 days. */
export function planOf(db: Db, run: AnalysisRunRow, ratios: readonly RatioResultRow[]): PlannedAction[] {
  const { topMoves = [], detail } = storedHealth(db, run.id);
  const { currentRatio, snapshot } = resultOf(run);
  // A missing DSO row gives a null dso, whereas a row without a value still passes its band along
  // with a null value.
  const dso = ratios.find(({ ratioCode }) => ratioCode === 'DSO');
  const input: ActionPlanInput = {
    topMoves,
    coverageNote: detail?.coverageNote ?? '',
    currentRatioTargets: currentRatio?.targets ?? {},
    dso: dso ? { value: dso.value === null ? null : D(dso.value), band: dso.band, unit: 'gün' } : null,
    financeExpense: snapshot?.financeExpense ?? null,
  };
  // Built once for the whole plan: the returned actions share this one object, so changing it
  // through one action changes it for the others.
  const evidence = evidenceOf(input);
  return planAssessmentActions(input).items.map(({ text, horizon, ratioCode }) => ({
    text,
    horizon,
    ratioCode,
    evidence,
  }));
}

/** The numbers that the steps quote. */
function evidenceOf({ currentRatioTargets, financeExpense }: ActionPlanInput): Record<string, string> {
  // A target that is absent gets no key at all, rather than an empty text. The floor is a decimal
  // string, so '1.5' is quoted as '1,5'.
  const { assetIncreaseToGood, liabilityDecreaseToGood, goodBandFloor } = currentRatioTargets;
  return {
    ...(assetIncreaseToGood && { donen_artis: formatTRY(assetIncreaseToGood) }),
    ...(liabilityDecreaseToGood && { kvyk_azalis: formatTRY(liabilityDecreaseToGood) }),
    ...(goodBandFloor && { iyi_taban: goodBandFloor.replace('.', ',') }),
    ...(financeExpense && { finansman_gideri: formatTRY(financeExpense) }),
  };
}
