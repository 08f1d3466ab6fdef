/*
 * Joins the calendar of the current year with that of the next when the window crosses the new
 * year, and reports loading and errors from either query.
 */
import { addDays } from '#shared/dates/iso-date.ts';
import { useApiQuery } from '../../app/api/hooks.ts';

/** The tax deadlines of the coming days; in December they reach into the next year's calendar. */
export function useTaxDeadlines(enabled: boolean, companyId?: string) {
  const current = useApiQuery('uyum.takvim', { companyId }, { enabled });
  const { asOf = '', deadlineWindowDays: windowDays = 0 } = current.data ?? {};
  // With asOf '2030-12-20' and 30 days the window ends in January, so year is '2030' plus one and
  // the second query wakes.
  const year = asOf && addDays(asOf, windowDays).slice(0, 4);
  const reachesNext = enabled && !asOf.startsWith(year);
  const next = useApiQuery('uyum.takvim', { companyId, year: Number(year) }, { enabled: reachesNext });
  const items = enabled ? [...(current.data?.items ?? []), ...((reachesNext && next.data?.items) || [])] : [];
  return {
    items: items.filter(({ daysLeft, isRepeat }) => !isRepeat && daysLeft >= 0 && daysLeft <= windowDays),
    windowDays,
    loading: current.isLoading || next.isLoading,
    error: current.error ?? next.error,
  };
}
