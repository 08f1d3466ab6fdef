// What a company's saved payrolls tell of whom a list names.
import type { StaffRow } from '../../../../contracts/bordro/inputs.ts';
import { FULL_MONTH } from '../earnings/part-of-month.ts';

export interface PaidBefore {
  /** From the newest payroll. */
  row: Pick<StaffRow, 'grossMinor' | 'days' | 'disabilityDegree'>;
  /** What he was last paid for a whole month before this one. */
  wholeMonthMinor: number | null;
}

export type PaidBeforeOf = (name: string) => PaidBefore | undefined;

const ONE_LIRA = 100;

/**
 * The premium days of a part-timer whose list has none: for a whole month he would have less than the minimum wage, and for
 * his days he has what he had, or just their minimum wage.
 */
export function partTimeDays(
  { days, grossMinor }: StaffRow,
  before: PaidBefore | undefined,
  minimumWageMinor: number,
): number | null {
  const last = before?.row;
  if (days !== null || !grossMinor || grossMinor >= minimumWageMinor || !last?.days) return null;
  const least = (minimumWageMinor * last.days) / FULL_MONTH;
  const isAsBefore = grossMinor === last.grossMinor && grossMinor >= least - ONE_LIRA;
  return last.days < FULL_MONTH && (isAsBefore || Math.abs(grossMinor - least) < ONE_LIRA) ? last.days : null;
}
