// Which part of a month's wage the recorded time stands for. Nobody records the days on which a person did no research.
import { isWorkingDay } from '../../dates/due-day.ts';
import { addDays } from '../../dates/iso-date.ts';
import type { Decimal } from '../../money/decimal.ts';
import type { ArgeRole } from './records.ts';
import type { StatusSegment } from './segments.ts';
import type { CoverageRatio, TimeSlice } from './time.ts';

export interface WageCoverage extends Pick<CoverageRatio, 'lower' | 'upper' | 'unverifiedMinutes'> {
  /** Working days of which nobody knows what was done. */
  unrecordedDays: number;
}

interface RecordedMonth {
  coverage: CoverageRatio;
  records: readonly Pick<TimeSlice, 'workDate'>[];
  segments: readonly StatusSegment<{ role: ArgeRole }>[];
}

export function wageCoverageOf({ coverage, records, segments }: RecordedMonth): WageCoverage {
  const recorded = new Set(records.map(({ workDate }) => workDate).filter(isWorkingDay));
  let [outsideDays, unrecordedDays] = [0, 0];
  for (const { from, to, status } of segments)
    for (let day = from; day <= to; day = addDays(day, 1)) {
      if (!isWorkingDay(day) || recorded.has(day)) continue;
      if (status?.role === 'kapsam_disi') outsideDays++;
      else unrecordedDays++;
    }
  const days = recorded.size + unrecordedDays;
  const ofMonth = (share: Decimal | null) =>
    share && outsideDays ? share.times(days).div(days + outsideDays) : share;
  return {
    lower: ofMonth(coverage.lower),
    upper: ofMonth(coverage.upper),
    unverifiedMinutes: coverage.unverifiedMinutes,
    unrecordedDays,
  };
}
