// Finds the argument at which a function that never falls reaches a target.
import { D, type Decimal, ONE, ZERO } from '../../money/decimal.ts';

const SOLVER_GROWTH_FACTOR = 2;
/** From one lira to beyond any amount that a form takes. */
const SOLVER_MAX_DOUBLINGS = 50;
const SOLVER_MAX_ITERATIONS = 100;
const SOLVER_TOLERANCE = D('0.001');
const SOLVER_MIN_INTERVAL = D('0.001');

type Increasing = (input: Decimal) => Decimal;

function findUpperBound(target: Decimal, output: Increasing): Decimal {
  let candidate = ONE;
  for (let doublings = 0; doublings < SOLVER_MAX_DOUBLINGS && output(candidate).lt(target); doublings++)
    candidate = candidate.times(SOLVER_GROWTH_FACTOR);
  return candidate;
}

/** Bisects from zero on; a target out of reach gives the nearer end. */
export function solveIncreasing(target: Decimal, output: Increasing): { input: Decimal; iterations: number } {
  if (target.lte(output(ZERO))) return { input: ZERO, iterations: 0 };
  let [low, high] = [ZERO, findUpperBound(target, output)];
  if (output(high).lt(target.minus(SOLVER_TOLERANCE))) return { input: high, iterations: 0 };
  let middle = low;
  let iterations = 0;
  for (; iterations < SOLVER_MAX_ITERATIONS; iterations++) {
    middle = low.plus(high).div(SOLVER_GROWTH_FACTOR);
    const value = output(middle);
    if (value.minus(target).abs().lte(SOLVER_TOLERANCE)) break;
    if (value.lt(target)) low = middle;
    else high = middle;
    if (high.minus(low).lt(SOLVER_MIN_INTERVAL)) break;
  }
  return { input: middle, iterations };
}
