// The three months each for which a company pays provisional tax (GVK mükerrer md. 120).
import { movedDueDateIfKnown } from '../../dates/due-day.ts';
import { addMonths, monthEnd, monthOf } from '../../dates/months.ts';
import { defined } from '../../money/defined.ts';
import type { Days, TaxQuarter } from './fiscal-year.ts';
import { granularityOf, monthsOfPeriod } from './period-label.ts';
import { FULL_YEAR_MONTHS } from './periods.ts';
import { after, calendarYear, earlierOf, laterOf, monthsOfDays } from './year-days.ts';

const PROVISIONAL_TAX_DUE = defined(
  { months: 2, day: 17 },
  'GVK mükerrer md. 120: üç aylık dönemi izleyen ikinci ayın on yedisi.',
  '2022-01-01',
);

/** The month from which a year's quarters count. A short year keeps those of the whole one that it would have been. */
function firstQuarterMonth(whole: readonly Days[], year: Days): string {
  const first = monthOf(year.startDate);
  if (monthsOfDays(year) === FULL_YEAR_MONTHS) return first;
  const earlier = whole.findLast(({ endDate }) => endDate < year.startDate);
  const crosses = year.startDate.slice(0, 4) < year.endDate.slice(0, 4);
  const usual = (earlier ?? whole[0])?.startDate;
  const monthsSince = (begin: string) =>
    (Number(first.slice(5)) - Number(begin.slice(5, 7)) + FULL_YEAR_MONTHS) % FULL_YEAR_MONTHS;
  const fitting = [
    usual ?? (crosses ? after(year.endDate) : calendarYear(first).startDate),
    // Founded before the company changed its year.
    ...(earlier ? [] : [after(year.endDate)]),
  ]
    .map(monthsSince)
    .find((months) => months + monthsOfDays(year) <= FULL_YEAR_MONTHS);
  return addMonths(first, -(fitting ?? 0));
}

/** The quarters of a company's fiscal years: `whole` are those of twelve months, `first` its first books. */
export function quartersOf(
  whole: readonly Days[],
  first: Days | undefined,
  fiscalYearAt: (day: string) => Days,
) {
  function taxQuartersOf(year: Days): TaxQuarter[] {
    const from = firstQuarterMonth(whole, year);
    return [1, 2, 3, 4].flatMap((number) => {
      const lastMonth = addMonths(from, 3 * number - 1);
      const startDate = laterOf(`${addMonths(from, 3 * number - 3)}-01`, year.startDate);
      const endDate = earlierOf(monthEnd(lastMonth), year.endDate);
      if (startDate > endDate) return [];
      const label = `${lastMonth.slice(0, 4)}-Q${Math.ceil(Number(lastMonth.slice(5)) / 3)}`;
      const { months, day } = PROVISIONAL_TAX_DUE.value;
      const dueDate = movedDueDateIfKnown(`${addMonths(lastMonth, months)}-${day}`);
      return [{ number, label, startDate, endDate, dueDate }];
    });
  }

  function taxQuarterOf(day: string): TaxQuarter {
    const found = taxQuartersOf(fiscalYearAt(day)).find(({ endDate }) => day <= endDate);
    if (!found) throw new RangeError(`Çeyreği olmayan gün: ${day}`);
    return found;
  }

  /**
   * It ends in the calendar quarter of its label, and may begin before that. A liquidation that begins within a quarter
   * has no provisional tax (KVK md. 17): the return is that of the months before.
   */
  function taxQuarterNamed(label: string): TaxQuarter | null {
    const months = granularityOf(label) === 'ceyrek' ? monthsOfPeriod(label) : [];
    const quarters = months
      // A company may begin within the quarter's last month.
      .flatMap((month) => [`${month}-01`, monthEnd(month)])
      .flatMap((day) => taxQuartersOf(fiscalYearAt(day)))
      .filter((quarter) => quarter.label === label);
    return (
      // The first quarter of a company begins with it, not with the calendar's.
      quarters.find(({ startDate }) => first && startDate >= first.startDate) ??
      quarters.find(({ endDate }) => first && endDate >= first.startDate) ??
      quarters.at(-1) ??
      null
    );
  }

  return { taxQuartersOf, taxQuarterOf, taxQuarterNamed };
}
