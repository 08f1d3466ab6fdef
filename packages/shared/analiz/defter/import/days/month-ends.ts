// Totals of months are recorded on the last day of theirs.
import { monthEnd, monthKey, monthOf } from '../../../../dates/months.ts';
import { normalizeImportText, readDate, wholeYear } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { type Cell, cellText, type Row } from '../../../../sheets/sheet.ts';
import { FOLDED_MONTH_NAMES } from '../../../../text/dates.ts';
import { foldChars } from '../../../../text/folding.ts';
import type { BookImportMapping } from '../headings/columns.ts';

export interface PeriodDays {
  startDate: string;
  endDate: string;
}

const NAME = FOLDED_MONTH_NAMES.map((name) => `${name.slice(0, 3)}(?:${name.slice(3)})?`).join('|');
const NUMBER = '0?[1-9]|1[0-2]';
/** The last one of several, as in "01/2025-03/2025" or "Ocak-Mart 2025". */
const MONTH = new RegExp(
  `^(?:(?:20\\d\\d (?:${NUMBER})|(?:${NUMBER}) 20\\d\\d|(?:${NAME})(?: 20\\d\\d)?) )*(?:20\\d\\d )?(?:(${NAME})|(${NUMBER}))(?: ayi?)?(?: (?:20\\d\\d|(\\d\\d)))?$`,
);

/** A year of the calendar, by which single-entry books are kept. */
export const ofYear = (year: number): PeriodDays => ({
  startDate: `${monthKey(year, 1)}-01`,
  endDate: monthEnd(monthKey(year, 12)),
});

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

const NO_YEAR = new RegExp(`^(\\d{1,2})(?:[./-](\\d{1,2})\\.?| ?(${NAME}))$`);

/** "05.03" or "5 Mart" is a day of the period. */
export function dayInPeriod(cell: Cell, { startDate, endDate }: PeriodDays): string | null {
  const [, day, number, name] = NO_YEAR.exec(foldChars(cellText(cell))) ?? [];
  if (!day) return null;
  const month = name ? FOLDED_MONTH_NAMES.findIndex((full) => full.startsWith(name)) + 1 : number;
  const days = [startDate, endDate].map((own) => readDate(`${day}.${month}.${own.slice(0, 4)}`));
  return days.find((own) => own && own >= startDate && own <= endDate) ?? days[0] ?? null;
}

/** Reads the days of a column. Among days "Ocak 2025" adds up those above it, and a number alone is no month. */
export function dayReader(cells: readonly Cell[], period: PeriodDays): (cell: Cell) => string | null {
  if (cells.some(readDate)) return readDate;
  if (cells.some((cell) => dayInPeriod(cell, period))) return (cell) => dayInPeriod(cell, period);
  return (cell) => (/\p{L}{3}|\b20\d\d/u.test(cellText(cell)) ? readDate(monthsEnd(cell, period)) : null);
}

const NO_ENTRY =
  /^(?:(?:gun(?:u|un|luk|ler\w*|sonu)?|hafta\w*|ay|aylik|ara|genel|net|sonu|toplam\w*|kalan|kasa\w*|bakiye\w*|devir|devreden|fark|kar|zarar|sonuc|imza|onay|hazirlayan)(?: |$))+$/;

/** Whether a row says what its amounts were for, and isn't what the others come to. */
export const isNamedEntry = (row: Row, texts: readonly number[] = [...row.keys()]): boolean =>
  !row.some(namesTotal) &&
  texts.some((column) => /\p{L}/u.test(cellText(row[column]))) &&
  !row.some((cell) => NO_ENTRY.test(normalizeImportText(cell)));

/**
 * The day of a row that leaves it out, as merged cells do: where a list writes each day once, it holds for all rows below.
 * A list that repeats its days has merely lost one.
 */
export function daysAbove(
  rows: readonly Row[],
  headerRow: number,
  { date = -1, description, counterparty }: BookImportMapping,
  readDay: (cell: Cell) => string | null,
): (at: number) => string | null {
  const days = new Map<number, string>();
  const texts = [description, counterparty].filter((column) => column !== undefined);
  let above: string | null = null;
  for (const [at, row] of rows.entries()) {
    if (at <= headerRow) continue;
    const day = readDay(row[date] ?? null);
    if (day && day === above) return () => null;
    if (cellText(row[date])) above = day;
    else if (above && isNamedEntry(row, texts)) days.set(at, above);
  }
  return (at) => days.get(at) ?? null;
}

const OF_COLUMN = new RegExp(`^(?:${FOLDED_MONTH_NAMES.join('|')})(?: 20\\d\\d)?(?: kirasi)?$`);

/** "5 Zeynep Ak · Şubat": what a page with a column for each month calls its entries. */
export function isOfMonthColumn(description: string): boolean {
  const [month = '', ...before] = description.split(' · ').reverse();
  return before.length > 0 && OF_COLUMN.test(normalizeImportText(month));
}
