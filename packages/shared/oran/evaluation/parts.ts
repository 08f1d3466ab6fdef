import { type Decimal, toMoney, toRatio } from '../../money/decimal.ts';
import {
  annualizationFactor,
  annualizationText,
  isInterimPeriod,
  periodDaysOf,
} from '../../sirket/periods/period-length.ts';

/** A ratio before evaluation. */
export interface RatioParts {
  num: Decimal | null;
  den: Decimal | null;
  numLabel: string;
  denLabel: string;
  /** A difference in money, a difference of ratios, or a number of days; without it a quotient. */
  mode?: 'DIFF' | 'DIFF_RATIO' | 'DAYS' | undefined;
  /** The days of the period; those of a year when absent. */
  days?: Decimal;
  /** The parts say nothing together. */
  invalid?: boolean;
  /** The side that grows with the length of the period. */
  annualize?: 'num' | 'den' | undefined;
}

/** Nothing is measured by a loss or by negative equity, whatever else may become known. */
export const lacksBase = ({ den, mode }: RatioParts): boolean =>
  !mode?.startsWith('DIFF') && Boolean(den?.lessThanOrEqualTo(0));

export function evaluate({ num, den, mode, days, invalid }: RatioParts): Decimal | null {
  if (invalid || !num || !den) return null;
  if (mode === 'DIFF') return toMoney(num.minus(den));
  if (mode === 'DIFF_RATIO') return toRatio(num.minus(den));
  if (den.lessThanOrEqualTo(0)) return null;
  const quotient = num.dividedBy(den);
  return toRatio(mode === 'DAYS' ? quotient.times(days ?? periodDaysOf(null)) : quotient);
}

export interface AnnualizedParts {
  parts: RatioParts;
  annualized: boolean;
  /** The value of the period itself. */
  periodValue: Decimal | null;
}

/** Scales the flow of an interim period to a year, so that the ratio compares with that of a whole year. */
export function annualizeParts(parts: RatioParts, months: number): AnnualizedParts {
  const { annualize, num, den, numLabel, denLabel } = parts;
  if (!annualize || !isInterimPeriod(months)) return { parts, annualized: false, periodValue: null };
  const scaled = (value: Decimal | null) => value && toMoney(value.times(annualizationFactor(months)));
  const suffix = ` (yıllıklandırılmış, ${annualizationText(months)})`;
  return {
    parts: {
      ...parts,
      ...(annualize === 'num'
        ? { num: scaled(num), numLabel: numLabel + suffix }
        : { den: scaled(den), denLabel: denLabel + suffix }),
    },
    annualized: true,
    periodValue: evaluate(parts),
  };
}
