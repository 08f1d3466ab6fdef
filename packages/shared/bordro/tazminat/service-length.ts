// The length of service, and the notice and leave that follow from it.
import { addDays, daysBetween } from '../../dates/iso-date.ts';
import { addMonthsClamped } from '../../dates/months.ts';
import type { Decimal } from '../../money/decimal.ts';
import { SEVERANCE_CODES as CODES } from '../../parametre/payroll-codes.ts';
import type { ParameterReader } from '../../parametre/reader.ts';
import { readAll } from '../calculation.ts';

export const MONTHS_IN_YEAR = 12;

export interface ServiceLength {
  years: number;
  months: number;
  days: number;
  totalDays: number;
}

/** The day of leaving is a day of service. Months are counted from the hire date, never one from the other. */
export function serviceLengthBetween(hireDate: string, exitDate: string): ServiceLength {
  const between = daysBetween(hireDate, exitDate);
  if (between === null || between < 0) return { years: 0, months: 0, days: 0, totalDays: 0 };
  const end = addDays(exitDate, 1);
  let months = 0;
  while (addMonthsClamped(hireDate, months + 1) <= end) months++;
  return {
    years: Math.floor(months / MONTHS_IN_YEAR),
    months: months % MONTHS_IN_YEAR,
    days: daysBetween(addMonthsClamped(hireDate, months), end) ?? 0,
    totalDays: between + 1,
  };
}

export const serviceText = ({ years, months, days, totalDays }: ServiceLength): string =>
  `${years} yıl ${months} ay ${days} gün (${totalDays} gün)`;

export const completedMonths = ({ years, months }: ServiceLength): number => years * MONTHS_IN_YEAR + months;

/** A contract may lengthen the statutory notice, never shorten it. */
export function noticeWeeks(
  reader: ParameterReader,
  asOf: string,
  service: ServiceLength,
  contractWeeks: number | null,
): number | null {
  const thresholds = readAll(reader, asOf, CODES.noticeThresholdMonths);
  const weeks = readAll(reader, asOf, CODES.noticeWeeks);
  const worked = completedMonths(service);
  // Whoever has worked "more than three years" has worked a day more; at the other limits the month itself counts.
  const isBelow = (months: Decimal, index: number) =>
    months.gt(worked) ||
    (index === CODES.noticeThresholdMonths.length - 1 && months.eq(worked) && !service.days);
  const statutory = thresholds && weeks?.at(thresholds.findIndex(isBelow));
  return statutory ? Math.max(statutory.toNumber(), contractWeeks ?? 0) : null;
}

export function annualLeaveDays(
  reader: ParameterReader,
  asOf: string,
  { years }: ServiceLength,
  age: number,
): number | null {
  const values = readAll(reader, asOf, [
    ...CODES.leaveSeniorityYears,
    ...CODES.leaveDays,
    CODES.leaveYoungAge,
    CODES.leaveOldAge,
    CODES.leaveAgeMinimumDays,
  ]);
  if (!values) return null;
  const [first, second, third, short, middle, long, youngAge, oldAge, ageMinimum] = values;
  if (first.gt(years)) return 0;
  // Leave is earned with each full year (4857 md. 54): "up to five years, the fifth included".
  const entitled = second.gte(years) ? short : third.gt(years) ? middle : long;
  const protectedAge = youngAge.gte(age) || oldAge.lte(age);
  return Math.max(entitled.toNumber(), protectedAge ? ageMinimum.toNumber() : 0);
}
