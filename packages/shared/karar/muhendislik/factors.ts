// The interest factors of engineering economics.
import { type Decimal, ONE } from '../../money/decimal.ts';
import { defined } from '../../money/defined.ts';
import { annuityFactor, growthFactor } from '../faiz/time-value.ts';

/** The known quantity, then the sought one. */
export const CONVERSIONS = ['P_F', 'F_P', 'P_A', 'A_P', 'F_A', 'A_F', 'G_P', 'G_A'] as const;
export type Conversion = (typeof CONVERSIONS)[number];

const P = 'P (bugünkü tutar)';
const F = 'F (gelecekteki tutar)';
const A = 'A (dönemlik eşit tutar)';
const G = 'G (dönemlik sabit artış)';

export const CONVERSION_TEXT: Readonly<
  Record<Conversion, Record<'from' | 'to' | 'factor' | 'formula', string>>
> = {
  P_F: { from: P, to: F, factor: 'F/P', formula: 'F = P × (1 + i)ⁿ' },
  F_P: { from: F, to: P, factor: 'P/F', formula: 'P = F ÷ (1 + i)ⁿ' },
  P_A: { from: P, to: A, factor: 'A/P', formula: 'A = P × i × (1 + i)ⁿ ÷ ((1 + i)ⁿ − 1)' },
  A_P: { from: A, to: P, factor: 'P/A', formula: 'P = A × ((1 + i)ⁿ − 1) ÷ (i × (1 + i)ⁿ)' },
  F_A: { from: F, to: A, factor: 'A/F', formula: 'A = F × i ÷ ((1 + i)ⁿ − 1)' },
  A_F: { from: A, to: F, factor: 'F/A', formula: 'F = A × ((1 + i)ⁿ − 1) ÷ i' },
  G_P: { from: G, to: P, factor: 'P/G', formula: 'P = G × ((1 + i)ⁿ − i × n − 1) ÷ (i² × (1 + i)ⁿ)' },
  G_A: { from: G, to: A, factor: 'A/G', formula: 'A = G × (1 ÷ i − n ÷ ((1 + i)ⁿ − 1))' },
};

/** The gradient factors need a rate above zero. */
export function equivalenceFactor(conversion: Conversion, rate: Decimal, periods: number): Decimal {
  // All eight factors are built from these two values. At a rate of 0.1 over 2 periods, the growth
  // factor is 1.21 and the annuity factor about 1.735537.
  const power = growthFactor(rate, periods);
  const annuity = annuityFactor(rate, periods);
  switch (conversion) {
    case 'P_F':
      return power;
    case 'F_P':
      return ONE.div(power);
    case 'P_A':
      return ONE.div(annuity);
    case 'A_P':
      return annuity;
    case 'F_A':
      // Annuity times growth is the future value of one unit per period, here 2.1, so the factor
      // is 1 ÷ 2.1, about 0.476190.
      return ONE.div(annuity.times(power));
    case 'A_F':
      return annuity.times(power);
    case 'G_P':
      // The first period carries no increase, so over 2 periods only one G falls due, at the end
      // of period 2. The formula agrees: (1.21 − 0.2 − 1) ÷ (0.01 × 1.21) is about 0.826446, which
      // is 1 ÷ 1.21.
      return power.minus(rate.times(periods)).minus(1).div(rate.pow(2).times(power));
    case 'G_A':
      // Starting from `ONE` keeps the period count in Decimal arithmetic. With the same numbers,
      // 10 − 2 ÷ 0.21 is about 0.476190.
      return ONE.div(rate).minus(ONE.times(periods).div(power.minus(1)));
  }
}

export const EE_GEOMETRIC_TOLERANCE = defined(
  '1e-12',
  'Bundan yakın büyüme ve faiz oranları eşit sayılır.',
  '2000-01-01',
);

/**
 * Future value, at the end of the last period, of payments that grow by a fixed rate. The first
 * payment is not yet increased.
 */
export function geometricSeriesFV(
  first: Decimal,
  growth: Decimal,
  rate: Decimal,
  periods: number,
  atStart = false,
): Decimal {
  // The general formula divides by this gap, so nearly equal rates need the other branch. Starting
  // at 100 over 2 periods at 0.1 interest, growth of 0.05 gives 100 × (1.1025 − 1.21) ÷ −0.05 =
  // 215, and growth of 0.1 gives 100 × 2 × 1.1 = 220.
  const gap = growth.minus(rate);
  const value = gap.abs().lessThan(EE_GEOMETRIC_TOLERANCE.value)
    ? first.times(periods).times(growthFactor(growth, periods - 1))
    : first.times(growthFactor(growth, periods).minus(growthFactor(rate, periods))).div(gap);
  // Payments at the start of each period earn interest for one period more, so the 215 above
  // becomes 236.5.
  return atStart ? value.times(rate.plus(1)) : value;
}

export const PERT_WEIGHTS = defined(
  { pessimistic: 1, mostLikely: 4, optimistic: 1 },
  'Üç nokta (PERT) tahmininin yerleşik ağırlıkları.',
  '2000-01-01',
);

export function pertExpectedValue(pessimistic: Decimal, mostLikely: Decimal, optimistic: Decimal): Decimal {
  // Dividing by the sum of the weights keeps the result on the scale of the estimates: 10, 20 and
  // 60 give (10 + 80 + 60) ÷ 6 = 25.
  const weights = PERT_WEIGHTS.value;
  return pessimistic
    .times(weights.pessimistic)
    .plus(mostLikely.times(weights.mostLikely))
    .plus(optimistic.times(weights.optimistic))
    .div(weights.pessimistic + weights.mostLikely + weights.optimistic);
}
