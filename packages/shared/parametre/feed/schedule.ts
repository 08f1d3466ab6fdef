/**
 * Decides whether the feed has to be checked again and, if not, when. The reasons are tried in a
 * fixed order: no readable last check, a new year, a new month, then the end of the interval.
 * Otherwise the next check falls on the earlier of the interval's end and the first of the next
 * month.
 */
export const PARAMETER_FEED_SCHEDULE = {
  intervalDayOptions: [1, 7, 14, 30],
  defaultIntervalDays: 7,
} as const;

export const isOfferedInterval = (days: number): boolean =>
  PARAMETER_FEED_SCHEDULE.intervalDayOptions.some((offered) => offered === days);

export type FeedDueReason = 'ilk' | 'yil' | 'ay' | 'sure';
export type FeedDue =
  { due: true; reason: FeedDueReason; nextAt: null } | { due: false; reason: null; nextAt: Date };

const DAY_MS = 86_400_000;

/** Legal values change with the year and the month, so a new one asks for a check whatever the interval. */
export function feedCheckDue(now: Date, lastSuccessAt: string | null, intervalDays: number): FeedDue {
  const due = (reason: FeedDueReason): FeedDue => ({ due: true, reason, nextAt: null });
  // Null and unreadable text both end as an invalid date, which the next line takes for a first
  // check.
  const last = new Date(lastSuccessAt ?? Number.NaN);
  if (Number.isNaN(last.getTime())) return due('ilk');
  // The year goes first because January usually differs in month too. A clock set back behind the
  // last check doesn't count as a new year or month.
  if (now > last && now.getFullYear() !== last.getFullYear()) return due('yil');
  if (now > last && now.getMonth() !== last.getMonth()) return due('ay');
  const intervalEnd = last.getTime() + intervalDays * DAY_MS;
  if (now.getTime() >= intervalEnd) return due('sure');
  const nextMonth = new Date(last.getFullYear(), last.getMonth() + 1, 1);
  return { due: false, reason: null, nextAt: new Date(Math.min(nextMonth.getTime(), intervalEnd)) };
}

export const dueLabel = (reason: FeedDueReason, intervalDays: number): string =>
  ({ ilk: 'ilk denetim', yil: 'yeni yıl', ay: 'yeni ay', sure: `${intervalDays} günlük aralık doldu` })[
    reason
  ];
