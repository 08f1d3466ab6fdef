/*
 * Runs the scenarios on a company's figures and sets each outcome beside the unshocked one.
 * runStressScenarios evaluates the current figures once; for each scenario it applies the shock,
 * evaluates again, has metricRows pair the two evaluations and passes the rows to breachTexts. The
 * rows must come first, since the texts rely on their worsened flags and bands. runStressReport
 * adds the assumptions and the break-even cells.
 */
import type { BandCode } from '../../analiz/bands.ts';
import { type ExtendedRatioSnapshot, knownAmounts } from '../../analiz/snapshot/amounts.ts';
import { ebitdaOf } from '../../analiz/snapshot/extended-snapshot.ts';
import { UNKNOWN_BALANCE } from '../../analiz/tablolar/lines/income-alone.ts';
import { type Decimal, decimalText } from '../../money/decimal.ts';
import { estimated, type Figure, figure, missing } from '../../money/figure.ts';
import { formatTRY } from '../../text/display.ts';
import { formatRatioValue } from '../../text/ratio-value.ts';
import type { RatioUnit } from '../definitions/definition.ts';
import { evaluateAll, type RatioEvaluation } from '../evaluate-all.ts';
import { HEALTH_BAND_POINTS } from '../health/components.ts';
import { applyStressShock, type ShockOutcome, type StressBase } from './apply.ts';
import { breakEvenCells, STRESS_TARGETS, TARGET_LABELS, targetThresholds } from './break-even.ts';
import { STRESS_ASSUMPTIONS, type StressScenario } from './shocks.ts';

/**
 * The order here is the order of the rows.
 */
const RATIO_METRICS = [
  'CARI_ORAN',
  'ASIT_TEST',
  'NAKIT_ORANI',
  'BORC_OZKAYNAK',
  'FAIZ_KARSILAMA',
  'DSCR',
  'NET_FIN_BORC_FAVOK',
  'BRUT_MARJ',
  'NET_MARJ',
];

const AMOUNT_METRICS: readonly [
  code: string,
  label: string,
  pick: (snapshot: ExtendedRatioSnapshot) => Decimal | null,
][] = [
  ['NET_KAR', 'Dönem net kârı', ({ base }) => base.netProfit],
  ['FAVOK', 'FAVÖK', ebitdaOf],
  ['NAKIT', 'Hazır değerler', ({ base }) => knownAmounts(base).hazirDegerler],
  ['OZKAYNAK', 'Özkaynaklar', ({ base }) => knownAmounts(base).ozkaynak],
];

/**
 * The change is null when either side has no value. Bands are filled for ratios only.
 */
export interface MetricRow {
  code: string;
  label: string;
  unit: RatioUnit | 'puan';
  before: Figure;
  after: Figure;
  change: Figure | null;
  bandBefore: BandCode | null;
  bandAfter: BandCode | null;
  worsened: boolean;
}

export const SCENARIO_STATUSES = ['hesaplandi', 'kismi', 'hesaplanamadi'] as const;

export interface ScenarioResult
  extends Omit<StressScenario, 'basis'>,
    Pick<ShockOutcome, 'effects' | 'skipped'> {
  basis: string | null;
  status: (typeof SCENARIO_STATUSES)[number];
  metrics: MetricRow[];
  breaches: string[];
  shortfall: Figure;
}

/**
 * Starts without bands and as not worsened; metricRows overrides these for the ratios and, for the
 * flag, the score.
 */
function row(
  code: string,
  label: string,
  unit: MetricRow['unit'],
  before: Figure,
  shocked: Figure,
): MetricRow {
  // A shocked value is marked as an estimate, whatever status it came with; a missing one keeps
  // its own status and note.
  const after: Figure = shocked.value ? { ...shocked, status: 'tahmini' } : shocked;
  const change =
    before.value && after.value && estimated(after.value.minus(before.value), [], undefined, after.unit);
  return { code, label, unit, before, after, change, bandBefore: null, bandAfter: null, worsened: false };
}

/**
 * With a band missing on either side, only an arrival in KRITIK counts: none to KRITIK is worse,
 * KRITIK to none isn't.
 */
function bandWorsened(before: BandCode | null, after: BandCode | null): boolean {
  if (!before || !after) return after === 'KRITIK';
  // Coming down from "too much" to "good" is no worsening, and the points say so.
  return HEALTH_BAND_POINTS.value[after] < HEALTH_BAND_POINTS.value[before];
}

/**
 * Gives ratios first, then amounts, then the score. Both evaluations must come from the same
 * company for the changes to mean anything.
 */
export function metricRows(before: RatioEvaluation, after: RatioEvaluation): MetricRow[] {
  const ratios = RATIO_METRICS.flatMap((code) => {
    const [first, second] = [before.ratios.get(code), after.ratios.get(code)];
    // A ratio that either evaluation lacks gets no row, while amounts and the score keep theirs
    // and say what is missing.
    if (!first || !second) return [];
    const [bandBefore, bandAfter] = [first.band?.band ?? null, second.band?.band ?? null];
    return {
      ...row(code, first.def.name, first.def.unit, first.figure, second.figure),
      bandBefore,
      bandAfter,
      worsened: bandWorsened(bandBefore, bandAfter),
    };
  });
  const amounts = AMOUNT_METRICS.map(([code, label, pick]) => {
    const amount = ({ snapshot }: RatioEvaluation, lacking: string): Figure => {
      const value = pick(snapshot);
      if (value) return figure(value, [], { unit: 'para' });
      // EBITDA can be blocked by the depreciation figure; the obstacle's own text then replaces
      // the general note, and the row is marked as not calculable.
      const hidden = code === 'FAVOK' && snapshot.obstacles?.depreciation;
      return hidden
        ? { ...missing(`${label} hesaplanamadı: ${hidden}.`, [], [], 'para'), notCalculable: true }
        : missing(`${label} ${lacking}`, [], [label], 'para');
    };
    return row(code, label, 'TL', amount(before, 'bu analizde bulunamadı.'), amount(after, 'hesaplanamadı.'));
  });
  // Compared with null, so that a score of 0 remains a score.
  const score = ({ health }: RatioEvaluation) =>
    health === null
      ? missing('Sağlık puanı hesaplanamadı.', [], [], 'puan')
      : figure(health, [], { unit: 'puan' });
  const health = row('SAGLIK_PUANI', 'Sağlık puanı', 'puan', score(before), score(after));
  // The score has no band, so any fall counts as worsening; an unknown change doesn't.
  return [...ratios, ...amounts, { ...health, worsened: health.change?.value?.lessThan(0) ?? false }];
}

export function breachTexts(
  rows: readonly MetricRow[],
  before: RatioEvaluation,
  after: RatioEvaluation,
  shortfall: Decimal | null,
): string[] {
  // Amount rows never get here as worsened, which is why the turn to a loss is worked out
  // separately below.
  const fallen = rows.flatMap(
    ({ code, label, unit, worsened, bandAfter, before: { value: first }, after: { value: second } }) => {
      // A ratio can be worsened without a value before it, by arriving in KRITIK; there is then no
      // pair to print. The score is left out by its unit.
      if (!worsened || unit === 'puan' || !first || !second) return [];
      const band = bandAfter ? `; "${after.ratios.get(code)?.band?.label ?? bandAfter}" bandına iner` : '';
      return `${label} ${formatRatioValue(unit, first)} → ${formatRatioValue(unit, second)}${band}.`;
    },
  );
  const result = after.snapshot.base.netProfit;
  // A result of exactly zero counts as no loss: 0 to -5 turns to a loss, -5 to -8 doesn't.
  const turnsToLoss = before.snapshot.base.netProfit?.greaterThanOrEqualTo(0) && result?.lessThan(0);
  return [
    ...fallen,
    ...(turnsToLoss ? [`Dönem sonucu ${formatTRY(result)} ile zarara döner.`] : []),
    ...(shortfall?.greaterThan(0)
      ? [`Nakit yetmediği için ${formatTRY(shortfall)} ek kısa vadeli finansman ihtiyacı doğar.`]
      : []),
  ];
}

/** What each scenario does to the ratios, the score and the cash. */
export function runStressScenarios(
  input: StressBase,
  scenarios: readonly StressScenario[],
): ScenarioResult[] {
  // Evaluated once, outside the loop: all scenarios are compared with the same starting point.
  const before = evaluateAll(input.current, input, input.estimated, input.debtService);
  // Pulled out of the rest so that a missing basis becomes null instead of being left out.
  return scenarios.map(({ basis = null, ...scenario }) => {
    const { snapshot, debtService, applied, skipped, effects, shortfall } = applyStressShock(
      input,
      scenario.shock,
    );
    // Built before the check on applied, so a scenario that can't be calculated still tells its
    // effects and what was skipped. A shortfall of zero stays a figure; only null becomes the
    // unknown balance.
    const result = {
      ...scenario,
      basis,
      effects,
      skipped,
      shortfall: shortfall ? estimated(shortfall, [], undefined, 'para') : UNKNOWN_BALANCE,
    };
    // Stops before the second evaluation, which would show unshocked ratios as a result.
    if (!applied) return { ...result, status: 'hesaplanamadi', metrics: [], breaches: [] };
    // The shocked run is flagged as estimated even if the input wasn't, and uses the debt service
    // that the shock returned.
    const after = evaluateAll(snapshot, input, true, debtService, before);
    const metrics = metricRows(before, after);
    // A single skipped item is enough to make the result partial.
    return {
      ...result,
      status: skipped.length ? 'kismi' : 'hesaplandi',
      metrics,
      breaches: breachTexts(metrics, before, after, shortfall),
    };
  });
}

/**
 * The thresholds listed here and those used by breakEvenCells come from the same overrides, so the
 * table and its cells agree.
 */
export function runStressReport(input: StressBase & { scenarios: readonly StressScenario[] }) {
  const thresholds = targetThresholds(input.overrides);
  return {
    assumptions: [...STRESS_ASSUMPTIONS],
    scenarios: runStressScenarios(input, input.scenarios),
    breakEven: {
      targets: STRESS_TARGETS.map((code) => ({
        code,
        label: TARGET_LABELS[code],
        threshold: decimalText(thresholds[code]),
      })),
      cells: breakEvenCells(input),
    },
  };
}
