import type { TextLine } from '../../belge/taninma/beyanname/text-lines.ts';
import { readPaper } from '../../belge/vergi/paper.ts';
import { monthOf } from '../../dates/months.ts';
import { type CalendarMonth, labelOfMonths, monthsOfPeriod } from '../../sirket/periods/period-label.ts';

/** How the periods of a company's fiscal years are named. */
export interface FiscalLabels {
  /** Of a fiscal year's quarter, by the calendar year in which the fiscal year begins. */
  ofQuarter(year: number, quarter: number): string | null;
  /** Of the fiscal year from one month to another; none where no fiscal year has these months. */
  ofYear(first: CalendarMonth, last: CalendarMonth): string | null;
}

const calendarQuarter = (year: number, quarter: number) => `${year}-Q${quarter}`;
const CALENDAR_LABELS: FiscalLabels = { ofQuarter: calendarQuarter, ofYear: () => null };
const MONTHS_OF_QUARTER = 3;

/** The label of the period that a declaration's head names. */
export function beyannameDonemiCikar(lines: readonly TextLine[], labels = CALENDAR_LABELS): string | null {
  const { tax, period, filedAt } = readPaper(lines);
  const { year, months, quarter } = period;
  if (months && tax === 'gecici') {
    const [, { year: lastYear, month }] = months;
    return calendarQuarter(lastYear, Math.ceil(month / MONTHS_OF_QUARTER));
  }
  if (months) return (tax === 'kurumlar' && labels.ofYear(...months)) || labelOfMonths(...months);
  if (!year || tax === 'kurumlar') return year ? String(year) : null;
  if (!quarter) return null;
  // Provisional tax alone follows the fiscal year.
  if (tax !== 'gecici') return calendarQuarter(year, quarter);
  const label = labels.ofQuarter(year, quarter);
  // A return that was filed before its quarter was over names the year in which the fiscal year ends.
  const isAhead = label && filedAt && (monthsOfPeriod(label).at(-1) ?? '') >= monthOf(filedAt);
  return isAhead ? labels.ofQuarter(year - 1, quarter) : label;
}
