/*
 * Tells which variables a project holds and scales one of them. A typed net flow belongs to a
 * variable by its sign and period, while itemized projects keep a list for each. Scaling returns a
 * new project and leaves the given one unchanged.
 */
import type { Decimal } from '../../../money/decimal.ts';
import type { FeasibilityVariable } from '../kinds.ts';
import type { Prepared } from './prepare.ts';

/** Which variable a typed net flow belongs to: a later outflow is a cost, never an investment. */
function variableOfFlow(flow: Decimal, period: number): FeasibilityVariable | null {
  if (flow.lt(0)) return period ? 'gider' : 'yatirim';
  return period && flow.gt(0) ? 'gelir' : null;
}

const AMOUNT_VARIABLES = ['gelir', 'gider', 'yatirim'] as const;

/**
 * The discount rate is always listed, the salvage value only when it is not zero.
 */
export function variablesFor({ mode, netFlows, salvageValue }: Prepared): FeasibilityVariable[] {
  const present = netFlows.map(variableOfFlow);
  const amounts = AMOUNT_VARIABLES.filter((variable) => mode === 'kalem' || present.includes(variable));
  return salvageValue.isZero() ? [...amounts, 'iskonto'] : [...amounts, 'iskonto', 'hurda'];
}

export function scaleVariable(project: Prepared, variable: FeasibilityVariable, factor: Decimal): Prepared {
  const scaled = (amount: Decimal) => amount.times(factor);
  // Of −100, 40 and −10, only the −10 is a cost. An inflow in period 0 has no variable and stays
  // unscaled.
  const netFlows = project.netFlows.map((flow, period) =>
    variableOfFlow(flow, period) === variable ? scaled(flow) : flow,
  );
  switch (variable) {
    case 'iskonto':
      return { ...project, discountRate: scaled(project.discountRate) };
    case 'hurda':
      return { ...project, salvageValue: scaled(project.salvageValue) };
    case 'gelir':
      return { ...project, netFlows, revenues: project.revenues.map(scaled) };
    case 'gider':
      return { ...project, netFlows, operatingCosts: project.operatingCosts.map(scaled) };
    case 'yatirim':
      return {
        ...project,
        netFlows,
        investments: project.investments.map((one) => ({ ...one, amount: scaled(one.amount) })),
      };
  }
}
