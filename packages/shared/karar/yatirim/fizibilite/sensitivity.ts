/*
 * Shows how the net present value of a project answers to changes in its variables.
 * feasibilitySensitivity prepares the input once, checks the options, and hands the same project
 * to a comparison of single variables, an optional grid of two, the break-even search and the
 * discount rate threshold. Changes are made on copies, from scaleVariable or a spread, so the base
 * stays as it was for the next calculation.
 */
import { D, type Decimal, ONE, toMoney, ZERO } from '../../../money/decimal.ts';
import type { Figure } from '../../../money/figure.ts';
import { missingFigure, moneyText, percentText, toDecimalOrNull } from '../figures.ts';
import { FEASIBILITY_VARIABLE_LABELS, type FeasibilityVariable } from '../kinds.ts';
import type { Value } from '../readers.ts';
import { SENSITIVITY_DEFAULTS } from '../settings.ts';
import { breakEven } from './break-even.ts';
import { evaluatePrepared, type FeasibilityResult } from './evaluate.ts';
import { feasibilityNpv } from './flows.ts';
import { type FeasibilityInput, type Prepared, prepareFeasibility } from './prepare.ts';
import { scaleVariable, variablesFor } from './variables.ts';

/**
 * Rounded before a difference is taken, so a swing agrees with the two amounts shown beside it.
 */
const roundedNpv = (project: Prepared) => toMoney(feasibilityNpv(project));

/** What the same change of each variable does to the net present value, the strongest first. */
export function tornado(project: Prepared, wanted: Decimal | null = null) {
  const { tornadoChange, criticalCount } = SENSITIVITY_DEFAULTS.value;
  // The discount rate is scaled here like the amounts: 0.30 with a change of 0.1 is tried at 0.27
  // and 0.33, while the matrix adds points to it.
  const change = wanted ?? D(tornadoChange);
  const rows = variablesFor(project)
    .map((variable) => {
      const npvLow = roundedNpv(scaleVariable(project, variable, ONE.minus(change)));
      const npvHigh = roundedNpv(scaleVariable(project, variable, ONE.plus(change)));
      const label = FEASIBILITY_VARIABLE_LABELS[variable];
      return { variable, label, npvLow, npvHigh, swing: npvHigh.minus(npvLow).abs() };
    })
    .sort((a, b) => b.swing.comparedTo(a.swing));
  // Shows as many decimals as the percentage has: a change of 0.125 is 12.5, which needs one.
  const by = percentText(change, change.times(100).decimalPlaces());
  const critical = rows
    .filter(({ swing }) => swing.gt(0))
    .slice(0, criticalCount)
    .map(
      ({ label, npvLow, npvHigh }) =>
        `${label}: ±${by} değişim net bugünkü değeri ${moneyText(npvLow)} ile ${moneyText(npvHigh)} arasında oynatıyor.`,
    );
  return { baseNpv: roundedNpv(project), change, rows, critical };
}

type Steps = readonly Value[] | null | undefined;

interface Axis {
  variable: FeasibilityVariable;
  label: string;
  steps: Decimal[];
  /** Points added to the rate, or a relative change. */
  kind: 'puan' | 'oran';
}

export function axisOf(variable: FeasibilityVariable, wanted?: Steps): Axis {
  const { rateSteps, amountSteps } = SENSITIVITY_DEFAULTS.value;
  const kind = variable === 'iskonto' ? 'puan' : 'oran';
  const usual = kind === 'puan' ? rateSteps : amountSteps;
  const steps = (wanted?.length ? wanted : usual).map((step) => toDecimalOrNull(step) ?? ZERO);
  return { variable, label: FEASIBILITY_VARIABLE_LABELS[variable], steps, kind };
}

/**
 * Points are added to the rate, so 0.30 and 0.02 give 0.32; a relative step is added to 1, so −0.2
 * gives the factor 0.8. Null marks a rate or factor below zero, such as a rate of 0.01 moved by
 * −0.04.
 */
export function applyStep(project: Prepared, { kind, variable }: Axis, step: Decimal): Prepared | null {
  const moved = step.plus(kind === 'puan' ? project.discountRate : 1);
  if (moved.lt(0)) return null;
  return kind === 'puan' ? { ...project, discountRate: moved } : scaleVariable(project, variable, moved);
}

export interface MatrixRequest {
  x: FeasibilityVariable;
  y: FeasibilityVariable;
  xSteps?: Steps;
  ySteps?: Steps;
}

export function sensitivityMatrix(project: Prepared, request: MatrixRequest) {
  const x = axisOf(request.x, request.xSteps);
  const y = axisOf(request.y, request.ySteps);
  // One row for each y step, one cell for each x step. The x step works on the project already
  // moved by y; if the y step is impossible, its whole row is null.
  const cells = y.steps.map((down) => {
    const row = applyStep(project, y, down);
    return x.steps.map((across) => {
      const cell = row && applyStep(row, x, across);
      return cell && roundedNpv(cell);
    });
  });
  return { x, y, cells, baseNpv: roundedNpv(project) };
}

/**
 * The value stays the internal rate of return; only the note is new. With a discount rate of 0.30,
 * a return of 0.25 and a negative net present value, it says that the rate must fall to 25% for
 * the value to rise to zero.
 */
function thresholdOf(
  { irr, npv }: Pick<FeasibilityResult, 'irr' | 'npv'>,
  { discountRate }: Prepared,
): Figure {
  if (!irr.value) return missingFigure(irr.note ?? 'İç verim oranı bulunamadı.', irr.sources, 'yuzde');
  const moves = irr.value.lt(discountRate) ? 'inerse' : 'çıkarsa';
  const follows = npv.value?.lt(0) ? 'çıkar' : 'iner';
  return {
    ...irr,
    note: `İskonto oranı ${percentText(irr.value)} değerine ${moves} net bugünkü değer sıfıra ${follows} (iç verim oranı).`,
  };
}

const refused = (errors: string[], reason: string) => ({
  errors,
  tornado: null,
  matrix: null,
  breakEven: null,
  discountThreshold: missingFigure(reason, [], 'yuzde'),
});

export function feasibilitySensitivity(
  input: FeasibilityInput,
  { tornadoChange, matrix }: { tornadoChange?: string | null; matrix?: MatrixRequest | null } = {},
) {
  const { prepared, errors } = prepareFeasibility(input);
  if (!prepared) return refused(errors, errors.join(' '));
  const change = toDecimalOrNull(tornadoChange);
  // Both ends are excluded: 0 would move nothing, and 1 would take the lower factor down to 0.
  if (tornadoChange && !(change?.gt(0) && change.lt(1)))
    return refused(['Tornado değişim oranı %0 ile %100 arasında olmalıdır.'], 'Değişim oranı geçersiz.');
  // One variable on both axes would be changed twice over: for an amount, two steps of −0.2 would
  // give 0.64.
  if (matrix && matrix.x === matrix.y)
    return refused(['Hassasiyet matrisinde iki farklı değişken seçin.'], 'Matris değişkenleri aynı.');
  return {
    errors,
    tornado: tornado(prepared, change),
    matrix: matrix ? sensitivityMatrix(prepared, matrix) : null,
    breakEven: breakEven(prepared),
    discountThreshold: thresholdOf(evaluatePrepared(prepared), prepared),
  };
}
