import type { TextLine } from '../../belge/taninma/beyanname/text-lines.ts';
import { readPaper } from '../../belge/vergi/paper.ts';
import { labelOfMonths } from '../../sirket/periods/period-label.ts';

/** The label of a fiscal year's quarter, by the calendar year in which the fiscal year begins. */
export type QuarterLabel = (year: number, quarter: number) => string | null;

const calendarQuarter: QuarterLabel = (year, quarter) => `${year}-Q${quarter}`;
const MONTHS_OF_QUARTER = 3;

/** The label of the period that a declaration's head names. */
export function beyannameDonemiCikar(
  lines: readonly TextLine[],
  labelOfQuarter = calendarQuarter,
): string | null {
  const { tax, period } = readPaper(lines);
  const { year, months, quarter } = period;
  if (months && tax === 'gecici') {
    const [, { year: lastYear, month }] = months;
    return calendarQuarter(lastYear, Math.ceil(month / MONTHS_OF_QUARTER));
  }
  if (months) return labelOfMonths(...months);
  if (!year || tax === 'kurumlar') return year ? String(year) : null;
  // Provisional tax alone follows the fiscal year.
  const labelOf = tax === 'gecici' ? labelOfQuarter : calendarQuarter;
  return quarter ? labelOf(year, quarter) : null;
}
