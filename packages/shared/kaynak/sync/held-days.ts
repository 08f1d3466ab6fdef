import type { HeldBooks } from '../../belge/taninma/outcome.ts';
import { monthEnd, monthOf } from '../../dates/months.ts';
import type { Days } from '../../sirket/periods/fiscal-year.ts';

const earlier = (a: string, b: string) => (a < b ? a : b);

/**
 * Which days of its period a reading holds. While the period runs, they end with the last entry's month, though
 * vouchers may be dated ahead.
 */
export function heldDays(
  { startDate, endDate }: Days,
  lastEntry: string | null,
  readOn: string,
): Pick<HeldBooks, 'endDate' | 'until'> {
  if (readOn > endDate) return { endDate, until: null };
  const last = earlier(lastEntry ?? readOn, readOn);
  const begun = last < startDate ? startDate : last;
  const end = earlier(monthEnd(monthOf(begun)), endDate);
  return { endDate: end, until: end < readOn ? null : begun };
}
