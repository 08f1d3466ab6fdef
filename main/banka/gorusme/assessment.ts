// What an analysis run says of a company that goes to its bank.

import type { ExtendedRatioSnapshot } from '#shared/analiz/snapshot/amounts.ts';
import { groupItemCode } from '#shared/analiz/tablolar/chart/groups.ts';
import { SYNTHETIC_NOTE } from '#shared/analiz/tablolar/formal/reasons.ts';
import { fScore, type ModelPeriod, zPrimeScore } from '#shared/banka/gorusme/models.ts';
import { PREP_RATIOS, PREP_RULE, prepScore } from '#shared/banka/gorusme/prep-score.ts';
import { formatMeasuredValue, ruleText } from '#shared/banka/kovenant/texts.ts';
import type { BankFile } from '#shared/contracts/banka/gorusme.ts';
import { Decimal, decimalText, ZERO } from '#shared/money/decimal.ts';
import { estimated, type Figure, figure, missing } from '#shared/money/figure.ts';
import { resultBandCode } from '#shared/oran/evaluation/result.ts';
import { meanwhile } from '#shared/oran/health/ratio-gravity.ts';
import { findRatioDefinition } from '#shared/oran/library/library.ts';
import { runStressScenarios, type ScenarioResult } from '#shared/oran/stres/report.ts';
import { STRESS_TEST_PRESETS } from '#shared/oran/stres/shocks.ts';
import { NEGATIVE_EQUITY_TEXT, negativeEquityStep } from '#shared/sirket/companies/capital-rules.ts';
import type { CompanyType } from '#shared/sirket/companies/company-types.ts';
import { figuresToDto, toCappedFigureDto, toFigureDto } from '#shared/wire/figure-dto.ts';
import { lostCapital } from '../../analiz/runs/lost-capital.ts';
import { formalLines, storedLines } from '../../analiz/views/stored-lines.ts';
import type { Db } from '../../db/connection.ts';
import type { AnalysisRunRow } from '../../db/stores/analiz/analysis-runs.ts';
import { type ExtendedRun, loadExtended } from '../../oran/advanced/debt-service.ts';
import { stressBaseOf } from '../../oran/stres/service.ts';
import { runStanding } from '../../oran/views/run-standing.ts';
import type { HandlerContext } from '../../router/context.ts';
import { type MeasuredCovenant, measureCompanyCovenants } from '../covenants/measure.ts';

/**
 * The part of the bank file that rests on a run. assessRun and unavailable both fill all of it, so
 * the caller can spread either one into the file.
 */
export type Assessment = Pick<
  BankFile,
  | 'available'
  | 'reason'
  | 'insolvency'
  | 'prep'
  | 'improvements'
  | 'models'
  | 'ratios'
  | 'covenants'
  | 'stress'
>;

/** The ratios that a credit officer asks for first, in his order. */
const SHOWN_RATIOS = [
  'CARI_ORAN',
  'ASIT_TEST',
  'NAKIT_ORANI',
  'NIS',
  'BORC_OZKAYNAK',
  'OZKAYNAK_ORANI',
  'FIN_BORC_AKTIF',
  'FAIZ_KARSILAMA',
  'NET_FIN_BORC_FAVOK',
  'DSCR',
  'FAVOK_MARJ',
  'FAALIYET_MARJ',
  'NET_MARJ',
  'ROE',
  'NAKIT_DONUSUM',
];

const PAID_IN_CAPITAL = ['50'];
/** Profit reserves, earlier years' profits and losses, and the period's result. */
const RETAINED_EARNINGS = ['54', '57', '58', '59'];

/**
 * The score keeps its rule and carries the reason as a missing figure, while lists are empty
 * instead of absent, so a reader needs no separate case for them.
 */
export const unavailable = (reason: string): Assessment => ({
  available: false,
  reason,
  insolvency: null,
  improvements: [],
  models: [],
  ratios: [],
  covenants: [],
  stress: { outcomes: [] },
  prep: { figure: toFigureDto(missing(reason, [], [], 'puan')), rule: PREP_RULE, components: [] },
});

/**
 * Takes the amounts that the snapshot holds ready and adds two equity sums from the run's own
 * balance sheet lines.
 */
function modelPeriod(db: Db, runId: string, { base, extras }: ExtendedRatioSnapshot): ModelPeriod {
  const lines = formalLines(storedLines(db, runId, 'bilanco'));
  const equity = (groups: readonly string[]) => {
    const codes = groups.map((group) => groupItemCode('OZKAYNAK', group));
    // Lines without a value are skipped, and ZERO as the first term gives a sum of 0 when no line
    // matches.
    return Decimal.sum(
      ZERO,
      ...lines.flatMap(({ itemCode, figure }) => (codes.includes(itemCode) && figure.value) || []),
    );
  };
  return {
    base,
    operatingCashflow: extras.operatingCashflow,
    paidInCapital: equity(PAID_IN_CAPITAL),
    retainedEarnings: equity(RETAINED_EARNINGS),
  };
}

/** Each sentence once: several shocks, or a figure and its measurement, often give the same reason. */
const sentences = (parts: readonly (string | null | undefined)[]): string | null =>
  [...new Set(parts.filter(Boolean))].join(' ') || null;

/**
 * Turns a measured covenant into display texts. The measurement's bankName is set after the
 * spread, and its note is merged with the figure's note without repeating a sentence.
 */
const covenantDto = ({
  covenant,
  measurement: { bankName, value, result, note, figure },
}: MeasuredCovenant) => ({
  ...covenant,
  bankName,
  result,
  rule: ruleText(covenant),
  valueText: formatMeasuredValue(
    decimalText(value),
    findRatioDefinition(covenant.metricCode)?.unit ?? null,
    result,
  ),
  note: sentences([note, figure.note]),
});

/** A scenario of which only some shocks could be applied has a result, and names the others. */
function outcomeOf({ name, status, breaches, skipped, metrics }: ScenarioResult) {
  const reasons = sentences(skipped.map(({ reason }) => reason));
  // This flag decides where the skipped shocks' reasons go: into `missing` if the scenario failed,
  // into `skipped` if it still has a result. They never appear in both.
  const failed = status === 'hesaplanamadi';
  return {
    name,
    breachNote: sentences(breaches),
    missing: failed ? (reasons ?? 'Girdisi eksik.') : null,
    absent: failed && skipped.length > 0 && skipped.every(({ absent }) => absent),
    skipped: failed ? null : reasons,
    critical: metrics.flatMap(({ label, bandBefore }) => (bandBefore === 'KRITIK' ? label : [])),
  };
}

/**
 * If the context is marked as estimated, equity is given as an estimate with its note, so that it
 * doesn't look like a figure read from the books.
 */
const equityOf = ({ current: { base }, estimated: rests }: ExtendedRun['context']): Figure =>
  rests ? estimated(base.ozkaynak, [], SYNTHETIC_NOTE, 'para') : figure(base.ozkaynak, [], { unit: 'para' });

/**
 * Ratios and covenants are worked out first because the score needs both. The same covenant list
 * then goes into the result, so the score and the shown covenants can't differ.
 */
export function assessRun(ctx: HandlerContext, run: AnalysisRunRow, companyType: CompanyType): Assessment {
  const { db } = ctx;
  const { context, extended, schedule } = loadExtended(ctx, run.id);
  // Stored ratios stand first, and `find` below takes the first match, so a code present in both
  // lists is shown with its stored result.
  const ratios = [...context.ratios, ...extended];
  const covenants = measureCompanyCovenants(db, run, { ratios: context.ratios, extended }).map(covenantDto);
  const prep = prepScore({
    ratios,
    covenants,
    confidence: run.confidenceScore,
  });
  // Negative equity takes precedence; lostCapital is asked only when equity isn't below zero, and
  // its answer may still be empty.
  const insolvency = context.current.base.ozkaynak.isNegative()
    ? { text: NEGATIVE_EQUITY_TEXT, step: negativeEquityStep(companyType) }
    : lostCapital(run, companyType);
  const standing = runStanding(db, run);
  const now = modelPeriod(db, run.id, context.current);
  // The comparison needs both the earlier run's id, for its balance sheet lines, and its snapshot.
  // If either is absent the model gets null for the earlier year.
  const before = run.prevRunId && context.previous ? modelPeriod(db, run.prevRunId, context.previous) : null;
  return {
    available: true,
    reason: null,
    insolvency: insolvency && { equity: toFigureDto(equityOf(context)), ...insolvency },
    prep: {
      figure: toFigureDto(prep.figure),
      rule: PREP_RULE,
      components: prep.components.map(({ measured: _, ...one }) => ({
        ...one,
        score: decimalText(one.score),
      })),
    },
    improvements: prep.improvements.map((one) => ({ ...one, gain: decimalText(one.gain) })),
    models: figuresToDto([zPrimeScore(now), fScore(now, before)]),
    ratios: SHOWN_RATIOS.flatMap((code) => ratios.find((ratio) => ratio.code === code) ?? []).map(
      (ratio) => ({
        code: ratio.code,
        name: ratio.def.name,
        unit: ratio.def.unit,
        figure: toCappedFigureDto(ratio.figure),
        band: resultBandCode(ratio),
        bandLabel: ratio.band?.label ?? null,
        oncelik:
          ratio.band?.band === 'KRITIK' && PREP_RATIOS.has(ratio.code)
            ? meanwhile(ratio.code, 'kritik', standing)
            : null,
      }),
    ),
    covenants,
    stress: {
      outcomes: runStressScenarios(stressBaseOf({ context, schedule }), STRESS_TEST_PRESETS.value).map(
        outcomeOf,
      ),
    },
  };
}
