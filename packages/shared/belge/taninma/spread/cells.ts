/*
 * Turns single cells of a spread template into amounts and period headings. Blank, unreadable and
 * valid amounts stay apart, and a heading yields a year with an interim length where it names one.
 * `interimEnd` takes what `yearOf` returns and gives a date only for periods shorter than a year.
 */
import { monthEnd, monthKey } from '../../../dates/months.ts';
import type { Decimal } from '../../../money/decimal.ts';
import { readNumber } from '../../../sheets/list-cells.ts';
import { type Cell, cellText } from '../../../sheets/sheet.ts';
import { FULL_YEAR_MONTHS } from '../../../sirket/periods/periods.ts';
import { foldChars } from '../../../text/folding.ts';
import { writtenEnd } from '../tablo/periods.ts';

/** An empty cell has neither amount nor error. */
export function readAmount(cell: Cell): { amount: Decimal | null; isError: boolean } {
  // Must come first: below, every null value counts as an error.
  if (cellText(cell) === '') return { amount: null, isError: false };
  const { value } = readNumber(cell);
  return { amount: value, isError: value === null };
}

export interface PeriodHeading {
  year: number | null;
  /** Of an interim period: 9 of "2024/9". */
  interimMonths: number | null;
}

const isInterimLength = (months: number) => months >= 1 && months <= FULL_YEAR_MONTHS;

/** "2024", "2024/9" or "30.09.2024". */
export function yearOf(cell: Cell): PeriodHeading {
  const text = cellText(cell);
  // The lookahead drops months of three digits; "2024/13" does match and is refused by
  // `isInterimLength`.
  const [, year, months] = text.match(/(\d{4})(?:\s*\/\s*(\d{1,2})(?!\d))?/) ?? [];
  const lastMonth = (writtenEnd(foldChars(text)) ?? 0) % 100;
  // Written months win over a date; a date in the year's last month gives 0 and so no interim
  // period.
  const interimMonths = months ? Number(months) : lastMonth < FULL_YEAR_MONTHS ? lastMonth : 0;
  return {
    year: year ? Number(year) : null,
    interimMonths: isInterimLength(interimMonths) ? interimMonths : null,
  };
}

/** The last day of an interim period that a heading names by its months. */
export const interimEnd = ({ year, interimMonths }: PeriodHeading): string | null =>
  year !== null && interimMonths !== null && interimMonths < FULL_YEAR_MONTHS
    ? monthEnd(monthKey(year, interimMonths))
    : null;
