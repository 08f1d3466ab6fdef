/*
 * Turns the bands of a company's ratios into one score out of 100, with an explanation and the
 * steps that would raise it. The ratios are indexed by code, each component averages the points of
 * its ratios, and the weights are then shared out among the components that have a score. Total,
 * coverage note, sources and steps are all derived from those finished components, so they agree
 * on which ratios counted. Null points mean "not scored" throughout and are never treated as zero.
 */
import {
  findBand,
  NOT_APPLICABLE_BAND_CODE,
  type RatioBand,
  type StoredBandCode,
} from '../../analiz/bands.ts';
import { type Figure, figure, missing } from '../../money/figure.ts';
import { type SourceRef, src } from '../../money/source-ref.ts';
import { formatRatioValue } from '../../text/ratio-value.ts';
import type { CurrentRatioResult } from '../current-ratio.ts';
import { currentRatioAsLibraryResult } from '../current-ratio.ts';
import { trailsInflation } from '../evaluation/profitability-tier.ts';
import { owesTradeAlone, type RatioResult, resultBandCode } from '../evaluation/result.ts';
import {
  HEALTH_BAND_POINTS,
  HEALTH_COMPONENT_BAND_SUBSTITUTES,
  HEALTH_COMPONENTS,
  type HealthComponentSpec,
} from './components.ts';
import { judgedBand } from './judged-band.ts';
import { distributeWeights } from './weights.ts';

export interface HealthComponentRatio {
  code: string;
  name: string;
  band: StoredBandCode | null;
  value: string | null;
  /**
   * Null for a ratio that is shown but doesn't count, which can still have a value and a band.
   */
  points: number | null;
  notCalculable?: true;
}

export interface HealthComponent {
  code: string;
  label: string;
  score: number | null;
  /** In percent, after the weights of components without a score went to the others. */
  effectiveWeight: number;
  ratios: readonly HealthComponentRatio[];
}

export interface HealthMove {
  ratioCode: string;
  ratioName: string;
  /** Without the ratio's name, which readers put in front. */
  move: string;
  /**
   * Points of the total, taken as the difference of two rounded totals.
   */
  estimatedGain: number;
}

export interface HealthScore {
  total: number | null;
  figure: Figure;
  coverageNote: string;
  components: readonly HealthComponent[];
  topMoves: readonly HealthMove[];
}

const TOP_MOVES = 3;

export function computeHealthScore(
  currentRatio: CurrentRatioResult,
  library: readonly RatioResult[],
): HealthScore {
  // Later entries of a Map win, so a library result with the current ratio's code would replace
  // the one put in front.
  const results = new Map(
    [currentRatioAsLibraryResult(currentRatio), ...library].map((result) => [result.code, result]),
  );
  const components = scoreComponents(results);
  const total = totalOf(components);
  const coverageNote = coverageNoteOf(components);
  return {
    total,
    figure:
      total === null
        ? missing(coverageNote, [], [], 'puan')
        : figure(total, scoredSources(components), { unit: 'puan' }),
    coverageNote,
    components,
    topMoves: total === null ? [] : topMovesOf(components, results, total),
  };
}

interface BandLookup {
  band: StoredBandCode | null;
  bandDef: RatioBand | null;
  bands: readonly RatioBand[];
}

/**
 * Gives no points to an informational ratio, one without a band, or one that doesn't apply; the
 * average then passes over it.
 */
export function ratioPoints(
  { code, informational }: HealthComponentSpec,
  ratioCode: string,
  { band, bandDef, bands }: BandLookup,
): number | null {
  if (informational?.includes(ratioCode) || !band || band === NOT_APPLICABLE_BAND_CODE) return null;
  const points = HEALTH_BAND_POINTS.value;
  // An information band is scored as its neighbour: a DPO of 20 days lies in the band below 30, so
  // it takes the 100 points of the good band that starts there, not the 70 of its own code. This
  // comes before the substitutes, which therefore never touch such a band.
  if (bandDef?.info) return points[adjacentBand(bandDef, bands)?.band ?? 'IYI'];
  // A DPO of 130 days is ASIRI, which in FAALIYET counts as KRITIK: 10 points instead of 80.
  return points[HEALTH_COMPONENT_BAND_SUBSTITUTES.value[code]?.[band] ?? band];
}

/** The band above an information band, or the one below the highest. */
const adjacentBand = ({ min, max }: RatioBand, bands: readonly RatioBand[]): RatioBand | undefined =>
  bands.find((other) => max !== null && other.min === max) ??
  bands.find((other) => min !== null && other.max === min);

function scoreComponents(results: ReadonlyMap<string, RatioResult>): HealthComponent[] {
  const specs = HEALTH_COMPONENTS.value;
  const scored = specs.map((spec) => {
    const ratios = spec.ratios.flatMap((code) => {
      const result = results.get(code);
      // A code without any result is left out of the component, while a result without a value
      // stays listed with null points.
      if (!result) return [];
      const ratio = componentRatio(spec, result);
      // Only the points are withdrawn, so value and band are still shown. The iterator is taken
      // anew for each ratio because it can be walked only once.
      return [owesTradeAlone(code, results.values()) ? { ...ratio, points: null } : ratio];
    });
    return {
      code: spec.code,
      label: spec.label,
      ratios,
      score: averageOf(ratios.map(({ points }) => points)),
    };
  });
  // The scores must be known first, since only components that have one share in the weights.
  const weights = distributeWeights(
    specs.map(({ weight }) => weight),
    scored.map(({ score }) => score !== null),
  );
  return scored.map((component, index) => ({ ...component, effectiveWeight: weights[index] ?? 0 }));
}

function componentRatio(spec: HealthComponentSpec, result: RatioResult): HealthComponentRatio {
  const { code, def, value } = result;
  const band = resultBandCode(result);
  return {
    code,
    name: def.name,
    band,
    value: value && formatRatioValue(def.unit, value),
    points: ratioPoints(spec, code, { band, bandDef: result.band, bands: def.bands }),
    ...(result.status === 'NOT_CALCULABLE' && { notCalculable: true }),
  };
}

function averageOf(points: readonly (number | null)[]): number | null {
  const known = points.filter((point) => point !== null);
  // An empty list gives null rather than 0, so missing data removes a component from the score
  // instead of pulling it down.
  return known.length ? Math.round(known.reduce((sum, point) => sum + point, 0) / known.length) : null;
}

function totalOf(components: readonly Pick<HealthComponent, 'score' | 'effectiveWeight'>[]): number | null {
  if (components.every(({ score }) => score === null)) return null;
  const weighted = components.reduce(
    (sum, { score, effectiveWeight }) => sum + (score ?? 0) * effectiveWeight,
    0,
  );
  // Once any component has a score the effective weights add up to 100, so the result stays on the
  // scale of the points. A null score counted as 0 does no harm, as its weight is 0.
  return Math.round(weighted / 100);
}

const scoredRatios = (components: readonly HealthComponent[]): HealthComponentRatio[] =>
  components.flatMap(({ ratios }) => ratios).filter(({ points }) => points !== null);

const scoredSources = (components: readonly HealthComponent[]): SourceRef[] =>
  scoredRatios(components).map(({ code, name }) => src('hesap', code, name));

function coverageNoteOf(components: readonly HealthComponent[]): string {
  const count = scoredRatios(components).length;
  if (!count) return 'Sağlık puanı hesaplanamadı: puanlanabilen oran yok.';
  // A ratio that doesn't apply is not reported as lacking; the rest are split by whether data
  // could still supply a value.
  const withoutValue = components
    .flatMap(({ ratios }) => ratios)
    .filter(({ value, band }) => value === null && band !== NOT_APPLICABLE_BAND_CODE);
  const namesOf = (notCalculable: boolean) =>
    withoutValue
      .filter((ratio) => Boolean(ratio.notCalculable) === notCalculable)
      .map(({ name }) => name)
      .join(', ');
  // Negative equity allows no return on it, although nothing is missing.
  const [lacking, notCalculable] = [namesOf(false), namesOf(true)];
  const data = lacking ? `veri eksikliğinden puanlanamayanlar: ${lacking}` : 'veri eksiği yok';
  return `Sağlık puanı ${count} oranla hesaplandı; ${data}${notCalculable && `; tutarları elvermediği için hesaplanamayanlar: ${notCalculable}`}.`;
}

/** The steps that would lift the total most, each ratio moved to its good band on its own. */
function topMovesOf(
  components: readonly HealthComponent[],
  results: ReadonlyMap<string, RatioResult>,
  total: number,
): HealthMove[] {
  return scoredRatios(components)
    .flatMap(({ code }) => {
      const result = results.get(code);
      const move = result && moveOf(result);
      if (!move) return [];
      // The component already has a score, so the weights stay valid and only its average changes.
      // For a liquidity of 70 at weight 63, raising the current ratio from 40 to 100 points gives
      // an average of 100 and about 19 points more in total.
      const estimatedGain =
        (totalOf(components.map((component) => withGoodRatio(component, code))) ?? total) - total;
      return [{ ratioCode: code, ratioName: result.def.name, move, estimatedGain }];
    })
    .filter(({ estimatedGain }) => estimatedGain > 0)
    .sort((a, b) => b.estimatedGain - a.estimatedGain)
    .slice(0, TOP_MOVES);
}

function withGoodRatio(component: HealthComponent, ratioCode: string): HealthComponent {
  if (!component.ratios.some(({ code }) => code === ratioCode)) return component;
  const points = component.ratios.map((ratio) =>
    ratio.code === ratioCode ? HEALTH_BAND_POINTS.value.IYI : ratio.points,
  );
  return { ...component, score: averageOf(points) };
}

function moveOf({ def, value, band, prevValue }: RatioResult): string | null {
  // An acceptable ratio still gets a step, because its good band is worth 30 points more.
  if (!value || !band || band.band === 'IYI' || band.info) return null;
  // Too much liquidity is no urgent task.
  if (judgedBand({ ...def, band: band.band }) === 'ASIRI') return null;
  const good = findBand(def, 'IYI');
  const now = formatRatioValue(def.unit, value);
  // Without a good band there is no fixed target, so the step names what the value has to exceed:
  // inflation, zero or the previous period. If none of these applies there is no step.
  if (!good) {
    const hurdles = [
      ...(trailsInflation(band.band, value) ? ['enflasyonun'] : []),
      ...(value.lessThan(0) ? ['sıfırın'] : []),
      ...(prevValue ? ['önceki dönemin'] : []),
    ];
    return hurdles.length ? `${now} olan değeri ${hurdles.join(' ve ')} üstüne çıkarın` : null;
  }
  // A value below the good band must rise, any other must fall under its upper limit: a DSO of 200
  // days is told to go below 45, as that band has no lower limit.
  if (good.min !== null && value.lessThan(good.min))
    return `${now} olan değeri en az ${formatRatioValue(def.unit, good.min)} düzeyine çıkarın`;
  return good.max && `${now} olan değeri ${formatRatioValue(def.unit, good.max)} altına indirin`;
}
