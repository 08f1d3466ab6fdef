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

/** The last day that the trial balance tells of itself, if it can have got so far; one that lies in no running month is the period's. */
function toldEnd(
  { startDate, endDate, closesYear }: Period,
  told: string | undefined,
  today: string,
): string | null {
  const running = monthEnd(monthOf(today));
  if (told && startDate < told && told < endDate && told <= running) return told;
  // An interim period that ends with the running month was chosen for it; in its last month every year does.
  const isOver = endDate < running || (endDate === running && !closesYear);
  return isOver || running < startDate ? endDate : null;
}

/** The last month that is over, or the period's first. */
function assumedEnd({ startDate }: Period, today: string): string {
  const over = monthEnd(addMonths(monthOf(today), -1));
  return over > startDate ? over : monthEnd(monthOf(startDate));
}

export function lastDayOfBooks(period: Period, told: string | undefined, today: string) {
  const end = toldEnd(period, told, today);
  const endsOn = end ?? assumedEnd(period, today);
  if (end || endsOn === period.endDate) return { endsOn, note: null };
  return {
    endsOn,
    note: `Mizanın hangi güne kadar olduğu belli değil; ${period.label} dönemi sürdüğü için ${formatDate(endsOn)} gününe kadar sayılır. Başka bir aya kadarsa o ara dönemi seçin ya da ekleyin.`,
  };
}
