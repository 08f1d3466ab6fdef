import { monthEnd, monthKey } from '../../../dates/months.ts';
import { amountIn } from '../../../sheets/list-cells.ts';
import { type Cell, cellText, normalizeHeader, type Row } from '../../../sheets/sheet.ts';
import { FOLDED_MONTH_NAMES } from '../../../text/dates.ts';
import { foldChars } from '../../../text/folding.ts';
import { placeLabel } from '../kalemler/place-label.ts';

const HEADING_ROWS = 15;
/** Longer texts are titles and notes. */
const LONGEST_HEADING = 60;

/** Of the items of a year's income, as corrections may lower some. */
const FALLING_SHARE = 0.2;

const EARLIER = 0;
const CURRENT = 999_999;

const DATE = /(?<![\d.,/])(?:(\d{1,2})[./](\d{1,2})[./]((?:20)?\d\d)|(20\d\d)-(\d\d)-(\d\d))(?!\d)/g;
/** "12.2025", "12/2025" */
const MONTH_OF_YEAR = /(?<![\d.,/])(\d{1,2})\s*[./-]\s*(20\d\d)(?!\d)/;
/** "2025", "2025/06" */
const YEAR = /(?<![\d.,])(20\d\d)(?:\s*\/\s*(\d{1,2}))?(?![\d.,])/;

/** "31.12.25" */
const fullYear = (year: number) => (year < 100 ? 2000 + year : year);

/** Year and month in which the period of a heading ends, as one number; none where it names no date. */
export function writtenEnd(text: string): number | null {
  const date = [...text.matchAll(DATE)].at(-1);
  if (date) {
    const [day, month, year] = date[1] ? [date[1], date[2], date[3]] : [date[6], date[5], date[4]];
    // A period may begin on the first of a month, but never ends on it.
    return Number(day) === 1 ? null : fullYear(Number(year)) * 100 + Number(month);
  }
  const [, monthNumber, yearOfMonth] = MONTH_OF_YEAR.exec(text) ?? [];
  if (yearOfMonth) return Number(yearOfMonth) * 100 + Number(monthNumber);
  const named = FOLDED_MONTH_NAMES.findLastIndex((name) => text.includes(name)) + 1 || 12;
  const [, year, month = named] = YEAR.exec(text) ?? [];
  return year ? Number(year) * 100 + Number(month) : null;
}

const EARLIER_PERIOD =
  /\b(onceki|gecen|gecmis|evvelki) (hesap )?(donem|yil)|^(onceki|gecen|gecmis|evvelki)$|\bdonem basi|\bacilis\b/;
const CURRENT_PERIOD = /\b(cari|bu) (hesap )?(donem|yil)|^cari$|\bdonem sonu|\bkapanis\b/;

/** What stands beside the periods: shares, changes, and amounts that were only planned. */
export const isComparison = (cell: Cell): boolean => {
  const text = foldChars(cellText(cell));
  return (
    text.length <= LONGEST_HEADING &&
    /^(fark|degisim|artis|oran)|%|\b(butce|planlanan|hedeflenen|tahmin)/.test(text)
  );
};

/** By it headings are put in order; none for a cell that names no period. */
function periodEnd(cell: Cell): number | null {
  const text = normalizeHeader(cell);
  if (!text || text.length > LONGEST_HEADING || isComparison(cell)) return null;
  if (EARLIER_PERIOD.test(text)) return EARLIER;
  return CURRENT_PERIOD.test(text) ? CURRENT : writtenEnd(text);
}

/** The code of the item that a row tells of. */
export function itemCode(row: Row): string | null {
  const label = row.find((cell) => cellText(cell) && !amountIn(cell));
  const placed = placeLabel(cellText(label), { part: null, group: null });
  return placed?.kind === 'kalem' || placed?.kind === 'grup' ? placed.code : null;
}

export const isItem = (row: Row): boolean => itemCode(row) !== null;

/** Income grows until the year's end: where it falls from one column to the next, each is a month or quarter. */
function arePartsOfYear(body: readonly Row[], columns: readonly number[]): boolean {
  const income = body.flatMap((row) => {
    const amounts = columns.map((column) => amountIn(row[column])?.abs().toNumber() ?? 0);
    return amounts.some(Boolean) && itemCode(row)?.startsWith('6') ? [amounts] : [];
  });
  const falling = income.filter((amounts) => amounts.some((own, index) => own < (amounts[index - 1] ?? 0)));
  return falling.length > income.length * FALLING_SHARE;
}

/** The columns that the headings in a row give to earlier periods; none when it doesn't tell periods apart. */
function earlierColumns(headings: Row, body: readonly Row[]): Set<number> {
  const named = headings.flatMap((cell, column) => {
    const end = periodEnd(cell);
    return end === null ? [] : [{ column, end }];
  });
  if (named.length < 2) return new Set();
  // A merged heading covers as many columns as lie between it and the next.
  const width = Math.min(...named.slice(1).map(({ column }, index) => column - (named[index]?.column ?? 0)));
  const columnsOf = (first: number) => Array.from({ length: width }, (_, offset) => first + offset);
  // The day of the printout may stand there, too, but without amounts below it.
  const periods = named.filter(({ column }) =>
    body.some((row) => columnsOf(column).some((covered) => amountIn(row[covered]))),
  );
  const latest = Math.max(...periods.map(({ end }) => end));
  const isOfYear = ({ end }: { end: number }) => Math.floor(end / 100) === Math.floor(latest / 100);
  const ofYear = periods.filter(isOfYear).sort((one, other) => one.end - other.end);
  const hasParts = arePartsOfYear(
    body,
    ofYear.map(({ column }) => column),
  );
  const before = periods.filter(({ end }) => end < latest);
  const earlier = before
    .filter((period) => !(hasParts && isOfYear(period)))
    .flatMap(({ column }) => columnsOf(column));
  if (!earlier.length) return new Set();
  return new Set([...earlier, ...[...headings.keys()].filter((column) => isComparison(headings[column]))]);
}

/** The last day of the latest period that the headings date. */
function lastDayOf(headings: Row): string | null {
  const ends = headings.map((cell) => writtenEnd(foldChars(cellText(cell))) ?? 0);
  const end = Math.max(...ends);
  const month = end % 100;
  return month >= 1 && month <= 12 ? monthEnd(monthKey(Math.floor(end / 100), month)) : null;
}

/** "Önceki" above "Dönem". */
const stackedOver = (upper: Row, lower: Row): Row =>
  Array.from({ length: Math.max(upper.length, lower.length) }, (_, column) =>
    amountIn(lower[column]) ? upper[column] : `${cellText(upper[column])} ${cellText(lower[column])}`,
  );

export interface CurrentPeriod {
  rows: readonly Row[];
  /** Where the table tells periods apart by dates. */
  lastDay: string | null;
}

/**
 * A table without its earlier periods. Statements print two periods side by side, the official form the earlier one
 * first; and an item that only the earlier one has is none of the current one.
 */
export function currentPeriodOf(rows: readonly Row[]): CurrentPeriod {
  for (const [index, own] of rows.slice(0, HEADING_ROWS).entries()) {
    if (isItem(own)) continue;
    const body = rows.slice(index + 1);
    const [below = []] = body;
    const stacked = isItem(below) ? own : stackedOver(own, below);
    const found = [own, stacked].map((headings) => ({ headings, earlier: earlierColumns(headings, body) }));
    const { headings = own, earlier = new Set() } = found.find((columns) => columns.earlier.size) ?? {};
    if (!earlier.size) continue;
    const isLeftOut = (row: Row, column: number) =>
      earlier.has(column) && (row === own || amountIn(row[column]) !== null);
    return {
      rows: rows.map((row) => row.map((cell, column) => (isLeftOut(row, column) ? null : cell))),
      lastDay: lastDayOf(headings),
    };
  }
  return { rows, lastDay: null };
}
