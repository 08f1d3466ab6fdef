/*
 * Runs the stress tests on an analysed run and shapes the result for its users. stressBaseOf turns
 * the loaded run into the input of the calculation, and both entry points start from it:
 * stressView answers the router and the printed report, while readStress supplies the company
 * summary. The view accepts custom scenarios and a currency position and converts figures for the
 * wire; the summary takes the presets and keeps the figures as calculated.
 */
import type { InputOf } from '#shared/contracts/define.ts';
import { analizGelismisStres, type StressView } from '#shared/contracts/oran/stres.ts';
import { D, decimalText } from '#shared/money/decimal.ts';
import { src } from '#shared/money/source-ref.ts';
import { GENERAL_THRESHOLD_SOURCE } from '#shared/oran/definitions/definition.ts';
import type { StressBase } from '#shared/oran/stres/apply.ts';
import { TARGET_LABELS } from '#shared/oran/stres/break-even.ts';
import { runStressReport } from '#shared/oran/stres/report.ts';
import { STRESS_TEST_PRESETS, scenarioBasis } from '#shared/oran/stres/shocks.ts';
import type { SectionData } from '#shared/ozet/summary/input.ts';
import { RATING_DISCLAIMER } from '#shared/text/disclaimers.ts';
import { figuresToDto } from '#shared/wire/figure-dto.ts';
import { ofItsBooks } from '../../analiz/runs/result.ts';
import { offerReports } from '../../rapor/definitions/registry.ts';
import type { HandlerContext } from '../../router/context.ts';
import type { Router } from '../../router/router.ts';
import { debtServiceOf, type ExtendedRun, loadExtended } from '../advanced/debt-service.ts';
import { stressReport } from './report.ts';

export function registerStressService(router: Router): void {
  router.handle(analizGelismisStres, stressView);
  offerReports(stressReport(stressView));
}

/** A run as the stress tests take it, judged by the bands with which it was analysed. */
export function stressBaseOf({ context, schedule }: Pick<ExtendedRun, 'context' | 'schedule'>): StressBase {
  // Only ratios judged by something other than the general thresholds become overrides. They carry
  // the definitions of the analysed run, so the values before and after a shock are measured by
  // the same bands.
  const ofSector = context.ratios.filter(({ def }) => def.thresholdSource !== GENERAL_THRESHOLD_SOURCE);
  return {
    ...context,
    interimMonths: context.summary.interimMonths,
    debtService: debtServiceOf(schedule),
    inflation: context.ratios.find(({ code }) => code === 'ROE')?.inflation ?? null,
    overrides: Object.fromEntries(
      ofSector.map(({ code, def }) => [code, { ...def, source: def.thresholdSource }]),
    ),
  };
}

/**
 * The user's source text is used twice, as the label of the position and inside the source
 * reference. The sign of the amount is kept; a negative one means more foreign currency debt than
 * assets.
 */
function fxPositionOf({ amount, source }: { amount: string; source: string }): StressBase['fxPosition'] {
  const value = D(amount);
  return {
    value,
    label: source,
    sources: [
      src('girdi', 'NET_YP_POZISYONU', `Net yabancı para pozisyonu (kullanıcı girdisi): ${source}`, {
        amount: value,
      }),
    ],
  };
}

export function stressView(
  { runId, scenarios, fxPosition }: InputOf<typeof analizGelismisStres>,
  ctx: HandlerContext,
): StressView {
  const run = loadExtended(ctx, runId);
  const base = stressBaseOf(run);
  // breakEven is taken out because its cells are converted separately below, where decimalText
  // turns their sizes into text. An empty scenario list counts like a missing one and selects the
  // presets. Custom scenarios get their basis from code and shock together.
  const { breakEven, ...report } = runStressReport({
    ...base,
    fxPosition: fxPosition && fxPositionOf(fxPosition),
    scenarios: scenarios?.length
      ? scenarios.map((scenario) => ({ ...scenario, basis: scenarioBasis(scenario.code, scenario.shock) }))
      : STRESS_TEST_PRESETS.value,
  });
  // The debt service note depends on the base: if debt service is known, the note on overdue items
  // is passed on; if not, the note of the window total explains why, with a fixed sentence as the
  // last resort.
  return ofItsBooks(run.context.run, {
    ...figuresToDto(report),
    run: run.context.summary,
    presets: [...STRESS_TEST_PRESETS.value],
    breakEven: {
      ...breakEven,
      cells: breakEven.cells.map((cell) => ({ ...cell, value: decimalText(cell.value) })),
    },
    debtServiceNote: base.debtService
      ? run.schedule.overdueNote
      : (run.schedule.windowTotal.note ?? 'Borç servisi hesaplanamadı.'),
    setBasis: STRESS_TEST_PRESETS.basis,
    disclaimer: RATING_DISCLAIMER,
  });
}

/** What the company summary tells of the preset scenarios. */
export function readStress(run: ExtendedRun): SectionData['stress'] {
  const presets = STRESS_TEST_PRESETS.value;
  // No currency position is added here, unlike in stressView, where the user can supply one.
  const { scenarios, breakEven } = runStressReport({
    ...stressBaseOf(run),
    scenarios: presets,
  });
  return {
    presets,
    scenarios,
    breakEven: breakEven.cells.map((cell) => ({ ...cell, targetLabel: TARGET_LABELS[cell.target] })),
  };
}
