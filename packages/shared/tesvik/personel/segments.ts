// What a person was on each day of a month.

import { addDays, daysBetween } from '../../dates/iso-date.ts';
import { monthEnd } from '../../dates/months.ts';
import { formatDate } from '../../text/dates.ts';
import { OPEN_END } from './records.ts';

export interface Validity {
  validFrom: string;
  validTo: string | null;
}
export interface DateRange {
  from: string;
  to: string;
}

export const rangeOf = ({ validFrom, validTo }: Validity): DateRange => ({
  from: validFrom,
  to: validTo ?? OPEN_END,
});
export const overlap = (a: DateRange, b: DateRange): boolean => a.from <= b.to && a.to >= b.from;

interface Employment {
  hireDate: string | null;
  exitDate: string | null;
}

/** What of the range lies within the bounds; its end comes before its start when nothing does. */
function clip({ from, to }: DateRange, bounds: DateRange): DateRange {
  const clipped = { ...bounds };
  if (from > bounds.from) clipped.from = from;
  if (to < bounds.to) clipped.to = to;
  return clipped;
}

const monthRangeOf = (month: string): DateRange => ({ from: `${month}-01`, to: monthEnd(month) });

export const employmentOf = ({ hireDate, exitDate }: Employment): DateRange => ({
  from: hireDate ?? '',
  to: exitDate ?? OPEN_END,
});

/** The days of the month on which the person is employed; none when there is no such day. */
export function employedRange(person: Employment, month: string): DateRange | null {
  const range = clip(employmentOf(person), monthRangeOf(month));
  return range.from <= range.to ? range : null;
}

export interface StatusSegment<Period> extends DateRange {
  days: number;
  /** None in a gap. */
  status: Period | null;
}

const segment = <Period>(from: string, to: string, status: Period | null): StatusSegment<Period> => ({
  from,
  to,
  days: (daysBetween(from, to) ?? 0) + 1,
  status,
});

/** Takes the active periods only. */
export function segmentsOf<Period extends Validity>(
  periods: readonly Period[],
  range: DateRange | null,
): { segments: StatusSegment<Period>[]; gaps: string[] } {
  if (!range) return { segments: [], gaps: [] };
  const segments: StatusSegment<Period>[] = [];
  let cursor = range.from;
  for (const period of periods.toSorted((a, b) => a.validFrom.localeCompare(b.validFrom))) {
    if (cursor > range.to) break;
    const { from, to } = clip(rangeOf(period), range);
    if (from > to || to < cursor) continue;
    if (from > cursor) {
      segments.push(segment<Period>(cursor, addDays(from, -1), null));
      cursor = from;
    }
    segments.push(segment(cursor, to, period));
    cursor = addDays(to, 1);
  }
  if (cursor <= range.to) segments.push(segment<Period>(cursor, range.to, null));
  return {
    segments,
    gaps: segments
      .filter(({ status }) => !status)
      .map(({ from, to }) => `${formatDate(from)} – ${formatDate(to)}`),
  };
}

/** That of the month's first day, else the first that begins in it; one out of scope only when the month has no other. */
export const statusInMonth = <Period extends Validity & { role: string }>(
  periods: readonly Period[],
  month: string,
): Period | null =>
  periods
    .filter((period) => overlap(rangeOf(period), monthRangeOf(month)))
    .sort(
      (a, b) =>
        Number(a.role === 'kapsam_disi') - Number(b.role === 'kapsam_disi') ||
        a.validFrom.localeCompare(b.validFrom),
    )[0] ?? null;
