import { daysBetween } from '../../../dates/iso-date.ts';

/** Tells how many days lie between two dates, and reads each date once. An unreadable one is endlessly far. */
export function dayGaps(): (one: string, other: string) => number {
  const days = new Map<string, number>();
  const dayOf = (date: string) => {
    let day = days.get(date);
    if (day === undefined) {
      day = daysBetween('2000-01-01', date) ?? Number.NaN;
      days.set(date, day);
    }
    return day;
  };
  return (one, other) => {
    const gap = Math.abs(dayOf(one) - dayOf(other));
    return Number.isNaN(gap) ? Number.POSITIVE_INFINITY : gap;
  };
}
