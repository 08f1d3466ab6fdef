// Until when a trial balance goes that is loaded into a longer period: books know no later month than the one that runs.
import { addMonths, monthEnd, monthOf } from '../../dates/months.ts';
import { formatDate } from '../../text/dates.ts';

interface Period {
  label: string;
  startDate: string;
  endDate: string;
  /** It is a fiscal year, as a form proposes it. */
  closesYear: boolean;
}

interface LastDays {
  /** By the file itself: a program may print the whole year's above any of its months. */
  told?: string | undefined;
  /** By what its user calls it. */
  named?: string | null | undefined;
}

/** An interim period that ends with the running month was chosen for it; in its last month every year does. */
const isOver = ({ startDate, endDate, closesYear }: Period, running: string): boolean =>
  endDate < running || (endDate === running && !closesYear) || running < startDate;

/** The last month that is over, or the period's first. */
function assumedEnd({ startDate }: Period, today: string): string {
  const over = monthEnd(addMonths(monthOf(today), -1));
  return over > startDate ? over : monthEnd(monthOf(startDate));
}

export function lastDayOfBooks(period: Period, { told, named }: LastDays, today: string) {
  const { label, startDate, endDate } = period;
  const running = monthEnd(monthOf(today));
  const isReached = (day: string) => startDate < day && day <= endDate && day <= running;
  const until = (endsOn: string, why: string) => ({
    endsOn,
    note:
      endsOn === endDate
        ? null
        : `${why} ${formatDate(endsOn)} gününe kadar sayılır. Başka bir aya kadarsa o ara dönemi seçin ya da ekleyin.`,
  });
  if (told && isReached(told) && (told < endDate || isOver(period, running)))
    return { endsOn: told, note: null };
  if (named && isReached(named)) return until(named, 'Mizan, dosyanın adına göre');
  if (isOver(period, running)) return { endsOn: endDate, note: null };
  return until(
    assumedEnd(period, today),
    `Mizanın hangi güne kadar olduğu belli değil; ${label} dönemi sürdüğü için`,
  );
}
