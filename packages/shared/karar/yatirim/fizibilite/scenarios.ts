/*
 * Compares a base project with a worse and a better variant, and weighs their net present values
 * by typed probabilities. compareScenarios prepares the base, derives each requested variant from
 * it through applySpec, evaluates them with summarize, and then works out the expected value and
 * the notes. One errors array runs through these steps and is looked at between them: once it
 * holds a message, the answer has no scenarios and a failed expected value.
 */
import { type Decimal, ZERO } from '../../../money/decimal.ts';
import type { Figure } from '../../../money/figure.ts';
import {
  calcSource,
  failedFigure,
  missingFigure,
  moneyFigure,
  percentText,
  pointsText,
  toDecimalOrNull,
  total,
} from '../figures.ts';
import { SCENARIO_KINDS, SCENARIO_LABELS, type ScenarioKind } from '../kinds.ts';
import { amountOrError, type Value } from '../readers.ts';
import { BREAK_EVEN_SEARCH } from '../settings.ts';
import { evaluatePrepared } from './evaluate.ts';
import { type FeasibilityInput, type Prepared, prepareFeasibility } from './prepare.ts';
import { scaleVariable, variablesFor } from './variables.ts';

export interface ScenarioSpec {
  /** −0.1 is a tenth less. */
  revenueChange?: Value;
  costChange?: Value;
  investmentChange?: Value;
  /** Added to the yearly rate. */
  discountPoints?: Value;
  /** Takes the place of all the others. */
  netFlows?: readonly Value[] | null;
}

export interface ScenarioRequest {
  kotu?: ScenarioSpec | null;
  iyi?: ScenarioSpec | null;
  weights?: Record<ScenarioKind, Value> | null;
}

/**
 * Empty input means no change. −1 is the lowest accepted value, because callers add one to make a
 * factor: −0.1 gives 0.9, −1 gives 0, and −1.2 would turn the sign of the amounts.
 */
export function changeOrError(errors: string[], value: Value, label: string): Decimal {
  if (value === null || value === undefined || value === '') return ZERO;
  const change = toDecimalOrNull(value);
  if (change?.gte(-1)) return change;
  errors.push(change ? `${label} %−100'den küçük olamaz.` : `${label} geçerli bir oran olmalıdır.`);
  return ZERO;
}

/**
 * The flows take the place of the base's, one for each period from 0, so a base with 5 periods
 * needs 6. They are signed, since an outflow is negative.
 */
function withOwnFlows(errors: string[], base: Prepared, flows: readonly Value[], label: string): Prepared {
  if (base.mode !== 'net') errors.push(`${label} senaryoda elle akış yalnız net akış biçiminde girilebilir.`);
  else if (flows.length !== base.periodCount + 1)
    errors.push(`${label} senaryonun akış sayısı ${base.periodCount + 1} olmalıdır.`);
  const read = (flow: Value, period: number) =>
    amountOrError(errors, flow, `${label} senaryoda ${period}. dönem akışı`, true);
  return { ...base, netFlows: flows.map(read) };
}

const CHANGES = [
  ['revenueChange', 'gelir', 'gelir'],
  ['costChange', 'gider', 'gider'],
  ['investmentChange', 'yatirim', 'yatırım'],
] as const;

export function applySpec(errors: string[], base: Prepared, spec: ScenarioSpec, label: string) {
  if (spec.netFlows?.length)
    return {
      prepared: withOwnFlows(errors, base, spec.netFlows, label),
      description: 'Senaryo akışı elle girildi.',
    };

  let prepared = base;
  const parts: string[] = [];
  // Each change scales the result of the one before. No net flow is scaled twice, since a factor
  // of zero or more either keeps its sign or makes it zero.
  for (const [field, variable, name] of CHANGES) {
    const change = changeOrError(errors, spec[field], `${label} senaryoda ${name} değişimi`);
    if (change.isZero()) continue;
    prepared = scaleVariable(prepared, variable, change.plus(1));
    parts.push(`${name} ${percentText(change)}`);
  }
  const points = toDecimalOrNull(spec.discountPoints) ?? ZERO;
  // Points are added, not multiplied: a base rate of 0.30 with 0.05 points gives 0.35. A rate of
  // exactly zero is accepted.
  const discountRate = base.discountRate.plus(points);
  if (discountRate.lt(0)) errors.push(`${label} senaryoda iskonto oranı sıfırın altına iniyor.`);
  else if (!points.isZero()) {
    prepared = { ...prepared, discountRate };
    parts.push(`iskonto oranı ${pointsText(points)}`);
  }
  const description = parts.length
    ? `Baz senaryoya göre ${parts.join(', ')}.`
    : 'Baz senaryoyla aynı varsayımlar.';
  return { prepared, description };
}

/** Typed net flows may hold no costs of their own: a change of them then moves nothing. */
function withoutEffect(base: Prepared, spec: ScenarioSpec, label: string): string[] {
  if (spec.netFlows?.length) return [];
  // Itemized projects list all three amounts, so only typed flows can lead to a note: −100, 50 and
  // 50 hold no cost, and a cost change of 0.1 is then reported.
  const present = variablesFor(base);
  return CHANGES.filter(
    ([field, variable]) => !present.includes(variable) && toDecimalOrNull(spec[field])?.isZero() === false,
  ).map(
    ([, , name]) =>
      `${label} senaryoda ${name} değişimi sonucu etkilemedi: net akışlarda ayrı bir ${name} tutarı yok.`,
  );
}

export function summarize(kind: ScenarioKind, prepared: Prepared, description: string) {
  const { npv, irr, mirr, payback, discountedPayback, profitabilityIndex, roi, rows } =
    evaluatePrepared(prepared);
  return {
    kind,
    label: SCENARIO_LABELS[kind],
    description,
    npv,
    irr,
    mirr,
    payback,
    discountedPayback,
    profitabilityIndex,
    roi,
    flows: rows.map(({ net }) => net),
  };
}
type Summary = ReturnType<typeof summarize>;

/**
 * Without weights the figure is merely missing, while bad weights are errors. Weights of 0.3, 0.5
 * and 0.2 on −50, 100 and 200 give −15 + 50 + 40 = 75.
 */
function expectedNpvOf(errors: string[], scenarios: Summary[], weights: ScenarioRequest['weights']): Figure {
  if (!weights)
    return missingFigure('Senaryo olasılıkları girilmediği için beklenen NBD hesaplanmadı.', [], 'para');
  // An unreadable or negative weight is dropped, so a list shorter than the kinds shows that one
  // was bad.
  const read = SCENARIO_KINDS.flatMap((kind) => {
    const weight = toDecimalOrNull(weights[kind]);
    return weight?.gte(0) ? { weight, npv: scenarios.find((one) => one.kind === kind)?.npv.value } : [];
  });
  const sum = total(read.map(({ weight }) => weight));
  if (read.length < SCENARIO_KINDS.length)
    errors.push('Senaryo olasılıkları sıfır veya artı birer oran olmalıdır.');
  else if (sum.minus(1).abs().gt(BREAK_EVEN_SEARCH.value.tolerance))
    errors.push(`Senaryo olasılıklarının toplamı %100 olmalıdır; şu an ${percentText(sum)}.`);
  // A weight of zero lets a scenario be left out. A net present value of zero is still a Decimal
  // object, so it does not count as missing.
  if (read.some(({ weight, npv }) => !npv && !weight.isZero()))
    return missingFigure(
      'Olasılık verilen bir senaryo hesaplanamadığı için beklenen NBD bulunamadı.',
      [],
      'para',
    );
  return moneyFigure(
    total(read.map(({ weight, npv }) => weight.times(npv ?? 0))),
    [calcSource('senaryo-olasilik', 'Senaryo NBD’leri ve girilen olasılıklar')],
    'Beklenen NBD = Σ olasılık × senaryo NBD’si. Olasılıklar sizin varsayımınızdır.',
  );
}

export function compareScenarios(input: FeasibilityInput, request: ScenarioRequest) {
  const { prepared: base, errors } = prepareFeasibility(input);
  // A function, so that the failed figure is built from the errors gathered by the time of the
  // call.
  const empty = () => ({
    errors,
    scenarios: [],
    firstNegative: null,
    expectedNpv: failedFigure(errors, 'para'),
    notes: [],
  });
  if (!base) return empty();

  const variants = SCENARIO_KINDS.flatMap<{ kind: ScenarioKind } & ReturnType<typeof applySpec>>((kind) => {
    if (kind === 'baz') return { kind, prepared: base, description: 'Girilen varsayımlar.' };
    const spec = request[kind];
    return spec ? { kind, ...applySpec(errors, base, spec, SCENARIO_LABELS[kind]) } : [];
  });
  // After an error a variant may hold fallback zeros, so none of them may be evaluated.
  if (errors.length) return empty();
  const scenarios = variants.map(({ kind, prepared, description }) => summarize(kind, prepared, description));
  const expectedNpv = expectedNpvOf(errors, scenarios, request.weights);
  if (errors.length) return empty();

  // The scenarios stand in the order kotu, baz, iyi, so the worse one is named before the base if
  // both are negative.
  const negative = scenarios.find(({ npv }) => npv.value?.lt(0));
  const notes = [
    ...(negative ? [`${negative.label} senaryoda net bugünkü değer negatife dönüyor.`] : []),
    ...(['kotu', 'iyi'] as const).flatMap((kind) =>
      withoutEffect(base, request[kind] ?? {}, SCENARIO_LABELS[kind]),
    ),
  ];
  return { errors, scenarios, firstNegative: negative?.kind ?? null, expectedNpv, notes };
}
