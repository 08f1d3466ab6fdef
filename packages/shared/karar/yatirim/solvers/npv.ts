// A series of flows begins with period 0, which isn't discounted; outflows are negative.
import { type Decimal, ONE, ZERO } from '../../../money/decimal.ts';

export type Flows = readonly Decimal[];

export const PERIOD_UNITS = ['yil', 'ay'] as const;
export type PeriodUnit = (typeof PERIOD_UNITS)[number];

export const PERIODS_IN_YEAR: Readonly<Record<PeriodUnit, number>> = { yil: 1, ay: 12 };

/** By Horner's rule: one product for each flow, where a power for each would be ten times as slow. */
export function npvOf(flows: Flows, rate: Decimal): Decimal {
  const growth = rate.plus(1);
  const atEnd = flows.reduce((sum, flow) => sum.times(growth).plus(flow), ZERO);
  return atEnd.dividedBy(growth.pow(Math.max(flows.length - 1, 0)));
}

export const npvDerivative = (flows: Flows, rate: Decimal): Decimal =>
  npvOf(
    flows.map((flow, period) => flow.times(-period)),
    rate,
  ).dividedBy(rate.plus(1));

/** A month's rate is the one that compounds to the yearly rate. */
export const periodicRate = (annual: Decimal, unit: PeriodUnit): Decimal =>
  unit === 'yil' ? annual : annual.plus(1).pow(ONE.dividedBy(PERIODS_IN_YEAR.ay)).minus(1);

export const annualRate = (periodic: Decimal, unit: PeriodUnit): Decimal =>
  periodic.plus(1).pow(PERIODS_IN_YEAR[unit]).minus(1);
