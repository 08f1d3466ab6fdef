/*
 * Computes the Beneish M-score from two periods and puts it in words. The indices and the accruals
 * are drafted elsewhere as variables; here they are weighed, added to the intercept and placed in
 * a zone. Without a comparative period there is no score, but the accruals are still returned, as
 * they need one period only.
 */
import { sumOf } from '#shared/analiz/tablolar/lines/sums.ts';
import { D, type Decimal, toRatio } from '#shared/money/decimal.ts';
import { type Figure, figure, missing } from '#shared/money/figure.ts';
import { mergeSources } from '#shared/money/merge-sources.ts';
import { BENEISH_M_SCORE, BENEISH_ZONE_TEXT, type BeneishZone } from '#shared/oran/beneish-zones.ts';
import { BENEISH_INDICES, BENEISH_INTERCEPT, BENEISH_SOURCE } from './model.ts';
import {
  accrualDraft,
  type BeneishInput,
  type BeneishVariable,
  finalize,
  indexVariables,
} from './variables.ts';

/**
 * When available is false the score has no value, the zone and its texts are null, and reason
 * tells why.
 */
export interface BeneishResult {
  name: string;
  available: boolean;
  reason: string | null;
  score: Figure;
  zone: BeneishZone | null;
  zoneLabel: string | null;
  zoneMeaning: string | null;
  /** The score of a company without change. */
  neutralBaseline: Decimal;
  periodText: string;
  variables: readonly BeneishVariable[];
  /** What raises the score above that of a company without change, the strongest first. */
  drivers: readonly string[];
  accrual: { figure: Figure; text: string };
  thresholdsText: string;
  limitations: string;
  source: string;
  thresholdSource: string;
}

const NAME = 'Beneish M-skoru';
const LIMITATIONS =
  'Model halka açık ABD şirketlerinin verileriyle kurulmuştur; skor bir kanıt değil, inceleme göstergesidir. Yüksek enflasyon, hızlı büyüme ve birleşmeler skoru yükseltebilir.';

const intercept = D(BENEISH_INTERCEPT.value);
/**
 * Each index is 1 without change, so the coefficients simply add up: -4.84 + 2.36 = -2.48.
 * Accruals are left out because they are then taken as 0.
 */
const NEUTRAL_BASELINE = intercept.plus(sumOf(BENEISH_INDICES, ({ coefficient }) => D(coefficient)));

/** How far the figures of two periods resemble those of companies that manipulated their earnings. */
export function computeBeneish(input: BeneishInput): BeneishResult {
  const { current, comparative, comparativeReason } = input;
  const accrual = finalize(accrualDraft(input));
  const variables = comparative ? [...indexVariables(current, comparative), accrual] : [];
  const score = comparative ? scoreOf(variables) : missing(`${NAME} hesaplanamadı: ${comparativeReason}`);
  // A score of exactly zero still gets its zone, because a Decimal is an object and so truthy.
  const zone = score.value && zoneOf(score.value);
  const { label, meaning } = zone ? BENEISH_M_SCORE.value.zones[zone] : { label: null, meaning: null };
  return {
    name: NAME,
    available: score.value !== null,
    reason: comparative ? (score.value ? null : (score.note ?? null)) : comparativeReason,
    score,
    zone,
    zoneLabel: label,
    zoneMeaning: meaning,
    variables,
    neutralBaseline: NEUTRAL_BASELINE,
    periodText: comparative ? `${current.label} / ${comparative.label}` : current.label,
    drivers: variables
      .filter(({ deviation }) => deviation?.greaterThan(0))
      .sort((a, b) => (b.deviation ?? intercept).comparedTo(a.deviation ?? intercept))
      .map(({ reason }) => reason),
    accrual: { figure: accrual.figure, text: accrual.reason },
    thresholdsText: BENEISH_ZONE_TEXT,
    limitations: LIMITATIONS,
    source: BENEISH_SOURCE,
    thresholdSource: BENEISH_M_SCORE.basis,
  };
}

function scoreOf(variables: readonly BeneishVariable[]): Figure {
  // Several indices share an amount, and two years a line: added up they would be nobody's amount.
  const sources = mergeSources(
    variables.flatMap(({ figure }) => figure.sources.map(({ amount: _, ...source }) => source)),
  );
  // One variable in this state is enough to withhold the score; all such reasons are joined, so
  // the user learns at once everything that is lacking.
  const unknown = variables.filter(({ state }) => state === 'eksik');
  if (unknown.length) {
    const reasons = unknown.map(({ reason }) => reason).join(' ');
    return missing(
      `${NAME} hesaplanamadı: ${reasons}`,
      sources,
      unknown.map(({ name }) => name),
      'puan',
    );
  }
  // Accruals of 0.05 add 4.679 × 0.05 = 0.23395, an index of 2 for receivables 0.920 × 2 = 1.84.
  const weighed = sumOf(variables, ({ coefficient, value }) => coefficient.times(value ?? 0));
  // A single estimated variable makes the whole score an estimate.
  const estimated = variables.some(({ figure }) => figure.status === 'tahmini');
  return figure(toRatio(intercept.plus(weighed)), sources, {
    status: estimated ? 'tahmini' : 'kesin',
    unit: 'puan',
  });
}

export function zoneOf(score: Decimal): BeneishZone {
  const { high, low } = BENEISH_M_SCORE.value.thresholds;
  // Strictly greater: a score equal to a threshold falls in the lower zone, so the high one itself
  // is still 'SINIRDA'.
  if (score.greaterThan(high)) return 'YUKSEK';
  return score.greaterThan(low) ? 'SINIRDA' : 'DUSUK';
}
