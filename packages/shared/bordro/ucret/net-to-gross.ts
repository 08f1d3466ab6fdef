/*
 * Searches for the gross wage whose net comes to a wanted amount. The month's legal values are
 * resolved once and then serve every trial, since none of them depends on the gross. A solver
 * gives a first gross, its neighbours a few kuruş either way are computed too, and the best of
 * them goes into the full payroll. Where the values can't be resolved nothing is solved, and the
 * errors come back as notes.
 */
import { D, type Decimal, toMoney, ZERO } from '../../money/decimal.ts';
import { src } from '../../money/source-ref.ts';
import { ParameterReader } from '../../parametre/reader.ts';
import type { ParameterSet } from '../../parametre/versions.ts';
import { formatTRY as tl } from '../../text/display.ts';
import { inputSource, missingMoney, moneyFigure } from '../calculation.ts';
import { computeRaw } from './compute.ts';
import { checkDays, normalize, type PayrollInput, resolveParameters } from './parameters.ts';
import { buildResult, failedResult } from './payroll.ts';
import type { NetToGrossResult } from './results.ts';
import { solveIncreasing } from './solver.ts';

/** Four deductions are rounded each by itself, so the net may step back a kuruş or two while the gross rises. */
const NET_TO_GROSS_NEIGHBOR_STEPS = 8;
/**
 * Inclusive: a net one kuruş off the target still counts as converged.
 */
const NET_TO_GROSS_ACCEPTANCE = D('0.01');
const KURUS = D('0.01');

/** The smallest gross, before the extra payments, whose net comes closest to the target: the minimum wage sooner than less. */
export function netToGross(
  set: ParameterSet,
  target: Decimal,
  template: Omit<PayrollInput, 'gross'>,
): NetToGrossResult {
  const reader = new ParameterReader(set);
  // The zero only fills the field; `monthAt` puts each trial's gross in its place.
  const input = normalize({ ...template, gross: ZERO });
  const targetNet = target.toString();
  const { values, errors } = checkDays(resolveParameters(reader, input), input.days);
  if (!values) {
    const unknown = missingMoney(errors.join(' '));
    const payroll = failedResult(input, errors, reader);
    return {
      converged: false,
      targetNet,
      gross: unknown,
      achievedNet: unknown,
      difference: unknown,
      iterations: 0,
      payroll,
      notes: errors,
    };
  }

  const monthAt = (gross: Decimal) => computeRaw(values, { ...input, gross: toMoney(gross) });
  const { input: found, iterations } = solveIncreasing(target, (gross) => monthAt(gross).net);
  // Seventeen candidates in rising order, from 0.08 below the found gross to 0.08 above. `reduce`
  // has no start value and needs at least one left: a found gross of 0 still leaves nine.
  const { gross, net } = Array.from({ length: 2 * NET_TO_GROSS_NEIGHBOR_STEPS + 1 }, (_, index) =>
    toMoney(found).plus(KURUS.times(index - NET_TO_GROSS_NEIGHBOR_STEPS)),
  )
    .filter((candidate) => candidate.gte(0))
    .map((candidate) => ({ gross: candidate, ...monthAt(candidate) }))
    .reduce((best, next) => {
      // Positive when `next` is nearer: misses of 0.02 and 0.01 give 0.01. On a tie the earlier,
      // lower gross stays, unless only that one has `floorApplied`.
      const closer = best.net.minus(target).abs().minus(next.net.minus(target).abs());
      return closer.gt(0) || (closer.isZero() && best.floorApplied && !next.floorApplied) ? next : best;
    });

  const difference = net.minus(target);
  const converged = difference.abs().lte(NET_TO_GROSS_ACCEPTANCE);
  const targetSource = inputSource('hedef-net', 'Hedef net ücret', target);
  return {
    converged,
    targetNet,
    gross: moneyFigure(gross, [targetSource, src('hesap', 'cozum', 'İkiye bölme yöntemiyle çözüm')]),
    achievedNet: moneyFigure(net, [src('hesap', 'bordro', 'Bulunan brütle bordro')]),
    difference: moneyFigure(difference, [targetSource]),
    iterations,
    payroll: buildResult(values, { ...input, gross }, reader),
    notes: converged
      ? []
      : [
          `Hedef net tutara tam ulaşılamadı; gösterilen brüt en yakın değerdir ve neti ${tl(net)} olur (fark ${tl(difference)}). Prime esas kazanç tavanı veya istisna sınırı nedeniyle net bu bölgede adım adım değişir.`,
        ],
  };
}
