// How far each variable may move before the project is worth nothing.
import { Decimal, toMoney } from '../../../money/decimal.ts';
import { calcSource, missingFigure, percentText, rateFigure, ratioFigure } from '../figures.ts';
import { FEASIBILITY_VARIABLE_LABELS, type FeasibilityVariable, type RiskLevel } from '../kinds.ts';
import { BREAK_EVEN_SEARCH, RISK_LEVEL_RULE } from '../settings.ts';
import { bisectRoot } from '../solvers/bisection.ts';
import { feasibilityNpv } from './flows.ts';
import type { Prepared } from './prepare.ts';
import { scaleVariable, variablesFor } from './variables.ts';

/**
 * Shared by found and missing thresholds, so both name the same calculation.
 */
const SOURCES = [calcSource('esik', 'Eşik analizi (net bugünkü değer = 0)')];

/**
 * Looks for the factor on one variable that makes the net present value zero; 1 means the variable
 * as entered. Each probe scales the project and rebuilds its flows from scratch, so tax and
 * depreciation follow the change. The search stays inside the configured range, and null means no
 * root was found there.
 */
export function solveMultiplier(project: Prepared, variable: FeasibilityVariable): Decimal | null {
  const { low, high, iterations, tolerance } = BREAK_EVEN_SEARCH.value;
  const npvAt = (factor: Decimal) => feasibilityNpv(scaleVariable(project, variable, factor));
  return bisectRoot(npvAt, low, high, iterations, tolerance);
}

/**
 * The sign of the change picks the sentence. A revenue factor of 0.8 is a change of −0.2: revenue
 * may fall by %20,00 before the value is gone. For the other variables the sense is reversed, so a
 * factor of 1.3 means they may rise by %30,00.
 */
export function breakEvenMessage(variable: FeasibilityVariable, change: Decimal): string {
  const label = FEASIBILITY_VARIABLE_LABELS[variable];
  const by = percentText(change.abs());
  // The Turkish locale matters: with plain lower-casing "I" would become "i" instead of "ı".
  const needed = `Net bugünkü değerin sıfıra çıkması için ${label.toLocaleLowerCase('tr')} ${by}`;
  if (variable === 'gelir')
    return change.lt(0) ? `${label} ${by} düşerse net bugünkü değer sıfıra iner.` : `${needed} artmalıdır.`;
  return change.lt(0) ? `${needed} azalmalıdır.` : `${label} ${by} artarsa net bugünkü değer sıfıra iner.`;
}

function itemOf(project: Prepared, variable: FeasibilityVariable) {
  const label = FEASIBILITY_VARIABLE_LABELS[variable];
  const factor = solveMultiplier(project, variable);
  // Only null gets in here. A factor of zero is still a Decimal object, hence truthy, and counts
  // as a found threshold.
  if (!factor) {
    const message = `${label} 0 ile ${BREAK_EVEN_SEARCH.value.high} kat arasında değiştirildiğinde net bugünkü değer sıfıra ulaşmıyor; eşik bulunamadı.`;
    const [multiplier, change] = [
      missingFigure(message, SOURCES, 'kat'),
      missingFigure(message, SOURCES, 'yuzde'),
    ];
    return { variable, label, multiplier, change, message };
  }
  const message = breakEvenMessage(variable, factor.minus(1));
  const multiplier = ratioFigure(
    factor,
    SOURCES,
    `${label} bu çarpanla ölçeklenirse net bugünkü değer sıfır olur.`,
  );
  return { variable, label, multiplier, change: rateFigure(factor.minus(1), SOURCES, message), message };
}

export interface Risk {
  level: RiskLevel;
  reason: string;
}

/**
 * The order of the checks matters: a project already below zero is high risk whatever its revenue
 * threshold says, and a missing threshold gives no level at all.
 */
function riskOf(npv: Decimal, revenueChange: Decimal | null | undefined): Risk {
  if (npv.lt(0))
    return {
      level: 'yuksek',
      reason: 'Net bugünkü değer zaten negatif; girilen varsayımlarla yatırım değer yaratmıyor.',
    };
  if (!revenueChange)
    return { level: 'belirsiz', reason: 'Satış eşiği hesaplanamadığı için duyarlılık düzeyi belirlenemedi.' };
  // A change of −0.2 becomes a drop of 0.2; an upward change is held at 0. Both limits are
  // exclusive, so a drop equal to `highBelow` is already medium and one equal to `mediumBelow` is
  // low.
  const drop = Decimal.max(revenueChange.negated(), 0);
  const reason = `Satışlardaki ${percentText(drop)} düşüş net bugünkü değeri sıfırlıyor. Bu düzey basit bir kuraldır; gerçek bir risk modeli değildir.`;
  const { highBelow, mediumBelow } = RISK_LEVEL_RULE.value;
  if (drop.lt(highBelow)) return { level: 'yuksek', reason };
  return { level: drop.lt(mediumBelow) ? 'orta' : 'dusuk', reason };
}

/**
 * The discount rate and salvage value get no threshold here. The net present value is rounded to
 * money before it is judged, so a negative remainder that rounds to zero doesn't count as a loss.
 */
export function breakEven(project: Prepared) {
  const items = variablesFor(project)
    .filter((variable) => variable !== 'iskonto' && variable !== 'hurda')
    .map((variable) => itemOf(project, variable));
  const revenue = items.find(({ variable }) => variable === 'gelir');
  return { items, risk: riskOf(toMoney(feasibilityNpv(project)), revenue?.change.value) };
}
