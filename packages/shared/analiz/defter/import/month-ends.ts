// Totals of months are recorded on the last day of theirs.
import { monthEnd, monthKey, monthOf } from '../../../dates/months.ts';
import { normalizeImportText, readDate, wholeYear } from '../../../sheets/list-cells.ts';
import { type Cell, cellText } from '../../../sheets/sheet.ts';
import { FOLDED_MONTH_NAMES } from '../../../text/dates.ts';

interface PeriodDays {
  startDate: string;
  endDate: string;
}

const NAME = FOLDED_MONTH_NAMES.map((name) => `${name.slice(0, 3)}(?:${name.slice(3)})?`).join('|');
const NUMBER = '0?[1-9]|1[0-2]';
/** The last one of several, as in "01/2025-03/2025" or "Ocak-Mart 2025". */
const MONTH = new RegExp(
  `^(?:(?:20\\d\\d (?:${NUMBER})|(?:${NUMBER}) 20\\d\\d|(?:${NAME})(?: 20\\d\\d)?) )*(?:20\\d\\d )?(?:(${NAME})|(${NUMBER}))(?: ayi?)?(?: (?:20\\d\\d|(\\d\\d)))?$`,
);

/** The last day of the month that a cell names, in the period unless it names its year. */
export function monthsEnd(cell: Cell, { startDate, endDate }: PeriodDays): Cell {
  const day = readDate(cell);
  if (day) return monthEnd(monthOf(day));
  const text = normalizeImportText(cell).replace(/^(20\d\d)(\d\d)$/, '$1 $2');
  const [, name, number, shortYear] = MONTH.exec(text) ?? [];
  if (!name && !number) return cell;
  const month = name ? FOLDED_MONTH_NAMES.findIndex((full) => full.startsWith(name)) + 1 : Number(number);
  const year = text.match(/\b20\d\d\b/g)?.at(-1) ?? (shortYear && wholeYear(Number(shortYear)));
  const years = year ? [year] : [startDate.slice(0, 4), endDate.slice(0, 4)];
  const ends = years.map((one) => monthEnd(monthKey(Number(one), month)));
  return ends.find((end) => end >= startDate && end <= endDate) ?? ends[0];
}

/** Reads the days of a column. Among days "Ocak 2025" adds up those above it, and a number alone is no month. */
export function dayReader(cells: readonly Cell[], period: PeriodDays): (cell: Cell) => string | null {
  if (cells.some(readDate)) return readDate;
  return (cell) => (/\p{L}{3}|\b20\d\d/u.test(cellText(cell)) ? readDate(monthsEnd(cell, period)) : null);
}
