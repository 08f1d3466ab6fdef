/*
 * Describes a ratio as two terms that read amounts from a period, and turns it into the parts that
 * evaluate then divides or subtracts. Each term pairs a way of reading its value with the keys it
 * depends on; partsOf runs both terms against the period and, for growth, the one before. A
 * missing amount travels as null through to the result, so a gap is not taken for zero.
 */
import { AMOUNT_LABELS, type AmountKey, type OpenBooks } from '../../analiz/snapshot/amounts.ts';
import { type Decimal, ZERO } from '../../money/decimal.ts';
import type { SourceRef } from '../../money/source-ref.ts';
import { periodDaysOf } from '../../sirket/periods/period-length.ts';
import { capitalized } from '../../text/folding.ts';
import type { RatioDefinition } from '../definitions/definition.ts';
import { evaluate, type RatioParts } from './parts.ts';

/** The amounts of one period, from whichever record they were read. */
export interface PeriodAmounts {
  months: number;
  values: Readonly<Partial<Record<AmountKey, Decimal | null>>>;
  sourcesOf(keys: readonly AmountKey[]): readonly SourceRef[];
  estimatedKeys: readonly AmountKey[];
  obstacles?: Readonly<Partial<Record<AmountKey, string>>> | undefined;
  open?: OpenBooks | undefined;
}

/** One side of a formula. */
export interface Term {
  label: string;
  /**
   * Sources, obstacles, estimates and missing inputs are looked up by these keys, so an amount
   * that valueIn reads but this list lacks escapes those checks.
   */
  keys: readonly AmountKey[];
  valueIn(now: PeriodAmounts, before: PeriodAmounts | null): Decimal | null;
}

export interface RatioFormula {
  def: RatioDefinition;
  num: Term;
  den: Term;
  mode?: RatioParts['mode'];
  annualize?: RatioParts['annualize'];
  /** Measures a change against the previous period. */
  growth?: true;
}

/** An amount as it stands. */
export const amount = (key: AmountKey): Term => sum(capitalized(AMOUNT_LABELS[key]), { [key]: 1 });

/** Amounts added or taken off; one that is missing makes the whole missing. */
export function sum(label: string, signs: Readonly<Partial<Record<AmountKey, 1 | -1>>>): Term {
  const keys = amountKeys.filter((key) => signs[key]);
  return {
    label,
    keys,
    valueIn: ({ values }) =>
      keys.reduce<Decimal | null>((total, key) => {
        const value = values[key];
        // A Decimal of zero is an object and so truthy: only an absent amount breaks the total.
        // With signs 1 and -1, amounts of 500 and 200 give 0 + 500 - 200 = 300.
        return total && value ? total.plus(signs[key] === -1 ? ZERO.minus(value) : value) : null;
      }, ZERO),
  };
}

const isAmountKey = (key: string): key is AmountKey => key in AMOUNT_LABELS;
const amountKeys = Object.keys(AMOUNT_LABELS).filter(isAmountKey);

/** How many days of the flow the balance stands for. */
export const daysOf = (
  balance: AmountKey,
  flow: AmountKey,
  { values, months }: PeriodAmounts,
): Decimal | null =>
  evaluate({
    num: values[balance] ?? null,
    den: values[flow] ?? null,
    numLabel: '',
    denLabel: '',
    mode: 'DAYS',
    days: periodDaysOf(months),
  });

/**
 * With 120 now and 100 before, the parts are 20 and 100, which evaluate makes 0.2. A previous
 * amount of zero or less is no base, and evaluate gives null. The denominator lists no keys,
 * because sources are looked up in the current period and its amount belongs to the previous one.
 */
export function growthOf(def: RatioDefinition, key: AmountKey): RatioFormula {
  const label = AMOUNT_LABELS[key];
  return {
    def,
    growth: true,
    num: {
      label: `${capitalized(label)} artışı`,
      keys: [key],
      valueIn: ({ values }, before) =>
        (before?.values[key] && values[key]?.minus(before.values[key])) ?? null,
    },
    den: { label: `Önceki dönem ${label}`, keys: [], valueIn: (_, before) => before?.values[key] ?? null },
  };
}

export function partsOf(formula: RatioFormula, now: PeriodAmounts, before: PeriodAmounts | null): RatioParts {
  const { num, den, mode, annualize } = formula;
  return {
    num: num.valueIn(now, before),
    den: den.valueIn(now, before),
    numLabel: num.label,
    denLabel: den.label,
    mode,
    annualize,
    days: periodDaysOf(now.months),
  };
}
