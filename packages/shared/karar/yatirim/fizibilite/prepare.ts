/*
 * Turns a feasibility project as typed into one whose amounts and rates are decimals, or into a
 * list of messages. The checks don't stop at the first problem: the readers push to one shared
 * errors array and hand back a fallback zero or null, so the whole object can still be built. That
 * object is returned only while the array is empty, so a fallback never gets out to a calculation.
 * Scenarios and sensitivity both start from this step.
 */
import type { Decimal } from '../../../money/decimal.ts';
import type { Sources } from '../figures.ts';
import type { FLOW_BASES, FLOW_MODES, LOSS_TREATMENTS } from '../kinds.ts';
import { amountOrError, rateOrError, req, type Value } from '../readers.ts';
import { YATIRIM_MAX_PERIODS } from '../settings.ts';
import type { PeriodUnit } from '../solvers/npv.ts';

/**
 * Value for both parameters gives the typed form, Decimal and a nullable Decimal the checked one.
 * discountRate is an Amount although it is a rate, because it must be present: in the checked form
 * it cannot be null.
 */
interface Project<Amount, Rate> {
  periodUnit: PeriodUnit;
  /** The periods after period 0. */
  periodCount: number;
  /** Yearly, like every rate here. */
  discountRate: Amount;
  mode: (typeof FLOW_MODES)[number];
  /** From period 0. */
  netFlows: readonly Amount[];
  investments: readonly { period: number; amount: Amount }[];
  /** From period 1. */
  revenues: readonly Amount[];
  operatingCosts: readonly Amount[];
  salvageValue: Amount;
  workingCapital: { amount: Amount; period: number; recover: boolean } | null;
  /**
   * Null when left out; a 0 becomes null too.
   */
  depreciationYears: number | null;
  taxRate: Rate;
  taxSources: Sources;
  lossTreatment: (typeof LOSS_TREATMENTS)[number];
  inflationRate: Rate;
  flowBasis: (typeof FLOW_BASES)[number];
  targetReturn: Rate;
  financeRate: Rate;
  reinvestRate: Rate;
  sources: Sources;
}

export type FeasibilityInput = Project<Value, Value>;
export type Prepared = Project<Decimal, Decimal | null>;

/** Prices may fall, but not to nothing. */
const LOWEST_INFLATION = '-0.5';

/** The checked form of a project. What belongs to the other mode is left empty. */
export function prepareFeasibility(input: FeasibilityInput): { prepared: Prepared | null; errors: string[] } {
  const errors: string[] = [];
  const { periodCount, mode, flowBasis } = input;
  const itemized = mode === 'kalem';
  if (!Number.isInteger(periodCount) || periodCount < 1 || periodCount > YATIRIM_MAX_PERIODS)
    errors.push(`Dönem sayısı 1 ile ${YATIRIM_MAX_PERIODS} arasında olmalıdır.`);

  // The period of the first value sets the length: with periodCount 5, net flows from period 0
  // need 6 values and revenues from period 1 need 5. Values are read even when their count is
  // wrong, so their own errors show as well.
  const series = (values: readonly Value[], first: number, name: string, signed = false) => {
    const length = periodCount + 1 - first;
    if (values.length !== length) errors.push(`Her dönemin ${name} girilmelidir (${length} tutar).`);
    return values.map((value, index) =>
      amountOrError(errors, value, `${index + first}. dönem ${name}`, signed),
    );
  };
  // Period 0 and the last period are both allowed. The spread keeps the item's other fields, such
  // as recover of the working capital.
  const placed = <Item extends { period: number; amount: Value }>(item: Item, name: string) => {
    if (item.period < 0 || item.period > periodCount)
      errors.push(`${name} dönemi 0 ile ${periodCount} arasında olmalıdır.`);
    return { ...item, amount: amountOrError(errors, item.amount, `${name} tutarı`) };
  };

  const prepared: Prepared = {
    ...input,
    discountRate: req(errors, input.discountRate, 'İskonto oranı'),
    netFlows: itemized ? [] : series(input.netFlows, 0, 'net akışı', true),
    investments: itemized ? input.investments.map((one, index) => placed(one, `${index + 1}. yatırım`)) : [],
    revenues: itemized ? series(input.revenues, 1, 'geliri') : [],
    operatingCosts: itemized ? series(input.operatingCosts, 1, 'gideri') : [],
    salvageValue: amountOrError(errors, (itemized && input.salvageValue) || 0, 'Hurda değeri'),
    workingCapital:
      itemized && input.workingCapital ? placed(input.workingCapital, 'İşletme sermayesi') : null,
    depreciationYears: (itemized && input.depreciationYears) || null,
    taxRate: itemized ? rateOrError(errors, input.taxRate, 'Vergi oranı', { max: 1 }) : null,
    inflationRate: rateOrError(errors, input.inflationRate, 'Enflasyon oranı', {
      required: flowBasis === 'reel',
      min: LOWEST_INFLATION,
    }),
    targetReturn: rateOrError(errors, input.targetReturn, 'Hedef getiri'),
    financeRate: rateOrError(errors, input.financeRate, 'Finansman oranı'),
    reinvestRate: rateOrError(errors, input.reinvestRate, 'Yeniden yatırım oranı'),
  };
  // Mapping an empty list pushes no error, so a project without investments is caught here.
  if (itemized && !input.investments.length) errors.push('En az bir yatırım tutarı girilmelidir.');
  return { prepared: errors.length ? null : prepared, errors };
}
