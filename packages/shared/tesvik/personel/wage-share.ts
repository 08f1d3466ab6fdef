// Which part of a month's wage the recorded time stands for. Nobody records the days on which a person did no research.
import { FULL_MONTH } from '../../bordro/ucret/liste/earnings/part-of-month.ts';
import { isWorkingDay } from '../../dates/due-day.ts';
import { addDays, isWeekend } from '../../dates/iso-date.ts';
import { D, Decimal } from '../../money/decimal.ts';
import type { ArgeRole } from './records.ts';
import type { StatusSegment } from './segments.ts';
import { type CoverageRatio, normalMinutes, type TimeSlice } from './time.ts';

export interface WageCoverage
  extends Pick<CoverageRatio, 'lower' | 'upper' | 'unverifiedMinutes' | 'unapproved'> {
  /** Working days of which nobody knows what was done. */
  unrecordedDays: number;
  /** Working days with neither a record nor a status, while the month's others have one: before or after the research. */
  statuslessDays: number;
  /** Working days with fewer hours than the person has: of the rest nobody knows. */
  shortDays: number;
  /** Whether some of the unverified time is sickness. */
  hasSickness: boolean;
}

interface PaidDays {
  /** The month's premium days; none while nobody has told them. */
  paidDays: number | null;
  /** The month's days of the employment, as the calendar has them. */
  employedDays: number;
}

/** Days for which nobody paid a wage: the premium days, which lack them, tell. */
const unpaidDays = ({ paidDays, employedDays }: PaidDays): number =>
  paidDays === null || paidDays >= FULL_MONTH ? 0 : Math.max(0, employedDays - paidDays);

const countDays = (slices: readonly TimeSlice[]): number =>
  new Set(slices.map(({ workDate }) => workDate)).size;

/** Sick days that nobody paid have no part in the wage of the others. */
function withoutUnpaidSickness(
  coverage: CoverageRatio,
  sick: readonly TimeSlice[],
  unpaid: number,
): Pick<CoverageRatio, 'lower' | 'upper' | 'unverifiedMinutes'> {
  if (!sick.length || !unpaid) return coverage;
  const minutes = sick.reduce((sum, slice) => sum + slice.minutes, 0);
  const { coveredMinutes, denominatorMinutes, unverifiedMinutes } = coverage;
  const left = Decimal.min(unverifiedMinutes, D(minutes).times(Math.min(1, unpaid / countDays(sick))));
  const [all, unverified] = [denominatorMinutes.minus(left), unverifiedMinutes.minus(left)];
  if (all.lte(0)) return coverage;
  return {
    lower: coveredMinutes.div(all),
    upper: coveredMinutes.plus(unverified).div(all),
    unverifiedMinutes: unverified,
  };
}

interface RecordedMonth {
  person: { dailyNormalMinutes: number | null; hireDate?: string | null };
  coverage: CoverageRatio;
  records: readonly TimeSlice[];
  segments: readonly StatusSegment<{ role: ArgeRole; dailyNormalMinutes?: number | null }>[];
  /** Whether the person's workplace earned nobody anything on the day. */
  isClosedOn?(day: string): boolean;
}

/** The eve of a holiday is half a day, which may stand without its free half. */
const isEve = (day: string): boolean => {
  const next = addDays(day, 1);
  return !isWeekend(next) && !isWorkingDay(next);
};

/** Only before 29 October and the religious feasts does the law free the afternoon. */
const WHOLE_EVES: ReadonlySet<string> = new Set(['12-31', '04-22', '04-30', '05-18', '07-14', '08-29']);
const isHalf = (day: string): boolean => isEve(day) && !WHOLE_EVES.has(day.slice('yyyy-'.length));

const shortDaysOf = ({ person, records, segments }: RecordedMonth): number =>
  [...Map.groupBy(records, ({ workDate }) => workDate)].filter(([day, ofDay]) => {
    const minutes = ofDay.reduce(
      (sum, slice) => sum + (slice.category === 'fazla_calisma' ? 0 : slice.minutes),
      0,
    );
    const whole = normalMinutes(person, segments.find(({ from, to }) => from <= day && day <= to)?.status);
    return whole !== null && isWorkingDay(day) && minutes < (isEve(day) ? whole / 2 : whole);
  }).length;

export function wageCoverageOf(month: RecordedMonth, paid?: PaidDays): WageCoverage {
  const { records, segments } = month;
  const unpaid = paid ? unpaidDays(paid) : 0;
  const sick = records.filter(({ category }) => category === 'rapor');
  const coverage = withoutUnpaidSickness(month.coverage, sick, unpaid);
  const recorded = new Set(records.map(({ workDate }) => workDate).filter(isWorkingDay));
  const daysIn = (days: Iterable<string>) => [...days].reduce((sum, day) => sum + (isHalf(day) ? 0.5 : 1), 0);
  const outside: string[] = [];
  const unrecorded: string[] = [];
  // Without the day of his hiring nobody knows whether he was there before his first status.
  const isKnown = Boolean(month.person.hireDate) && segments.some(({ status }) => status);
  const statusless: string[] = [];
  for (const { from, to, status } of segments)
    for (let day = from; day <= to; day = addDays(day, 1)) {
      if (!isWorkingDay(day) || recorded.has(day)) continue;
      if (status?.role === 'kapsam_disi' || month.isClosedOn?.(day)) outside.push(day);
      else (isKnown && !status ? statusless : unrecorded).push(day);
    }
  // Of unpaid leave there is nothing to record.
  const onLeave = Math.max(0, unpaid - countDays(sick));
  const elsewhere = statusless.slice(onLeave);
  outside.push(...elsewhere);
  const days = daysIn(recorded) + daysIn(unrecorded);
  const ofMonth = (share: Decimal | null) =>
    share && outside.length ? share.times(days).div(days + daysIn(outside)) : share;
  return {
    lower: ofMonth(coverage.lower),
    upper: ofMonth(coverage.upper),
    unverifiedMinutes: coverage.unverifiedMinutes,
    unapproved: month.coverage.unapproved,
    unrecordedDays: Math.max(0, unrecorded.length - Math.max(0, onLeave - statusless.length)),
    statuslessDays: elsewhere.length,
    shortDays: shortDaysOf(month),
    hasSickness: coverage.unverifiedMinutes.gt(0) && sick.length > 0,
  };
}
