import { D, type Decimal, type DecimalInput } from '../../../money/decimal.ts';

/** Where a function is zero between two points; none when it has the same sign at both. */
export function bisectRoot(
  valueAt: (point: Decimal) => Decimal,
  from: DecimalInput,
  to: DecimalInput,
  iterations: number,
  tolerance: DecimalInput,
): Decimal | null {
  let low = D(from);
  let high = D(to);
  const atLow = valueAt(low);
  if (atLow.isZero()) return low;
  const atHigh = valueAt(high);
  if (atHigh.isZero()) return high;
  if (atLow.isNegative() === atHigh.isNegative()) return null;
  for (let round = 0; round < iterations && high.minus(low).gt(tolerance); round++) {
    const middle = low.plus(high).dividedBy(2);
    const value = valueAt(middle);
    if (value.isZero()) return middle;
    if (value.isNegative() === atLow.isNegative()) low = middle;
    else high = middle;
  }
  return low.plus(high).dividedBy(2);
}
