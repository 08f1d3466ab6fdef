import { readPaper } from '../../vergi/paper.ts';
import { readTitleDates, type TitleDates } from '../title-dates.ts';
import { type TextLine, textLines } from './text-lines.ts';

/** The year of a return and the quarter to which a provisional one belongs. */
export interface DeclaredPeriod {
  year: number | null;
  quarter: number | null;
  /** The last month that the return names, from 1 to 12: its quarter bears another number in a year from July. */
  lastMonth: number | null;
}

const MONTHS_OF_QUARTER = 3;

export function declaredPeriod(lines: readonly TextLine[]): DeclaredPeriod {
  const { year, months, quarter } = readPaper(lines).period;
  const lastMonth = months?.[1].month ?? null;
  return { year, quarter: lastMonth ? Math.ceil(lastMonth / MONTHS_OF_QUARTER) : quarter, lastMonth };
}

/** The days that a return names as those of its period. */
export function declaredDays(lines: readonly string[]): TitleDates | null {
  const { days } = readPaper(textLines(lines)).period;
  return days && readTitleDates([[days.join(' - ')]]);
}
