import { monthEnd, monthKey } from '../../../dates/months.ts';
import { type Cell, cellText, type Row, type SheetData } from '../../../sheets/sheet.ts';
import { foldChars } from '../../../text/folding.ts';
import { parseAmount } from '../../../text/number-cell.ts';
import { placeLabel } from '../kalemler/place-label.ts';

const HEADING_ROWS = 15;
/** Longer texts are titles and notes. */
const LONGEST_HEADING = 60;

const EARLIER = 0;
const CURRENT = 999_999;

const DATE = /(?<!\d)(?:(\d{1,2})[./](\d{1,2})[./](20\d\d)|(20\d\d)-(\d\d)-(\d\d))(?!\d)/g;
/** "2025", "2025/06" */
const YEAR = /(?<![\d.,])(20\d\d)(?:\s*\/\s*(\d{1,2}))?(?![\d.,])/;

/** Year and month in which the period of a heading ends, as one number; none where it names no date. */
function writtenEnd(text: string): number | null {
  const date = [...text.matchAll(DATE)].at(-1);
  if (date) {
    const [day, month, year] = date[1] ? [date[1], date[2], date[3]] : [date[6], date[5], date[4]];
    // A period may begin on the first of a month, but never ends on it.
    return Number(day) === 1 ? null : Number(year) * 100 + Number(month);
  }
  const [, year, month = '12'] = YEAR.exec(text) ?? [];
  return year ? Number(year) * 100 + Number(month) : null;
}

/** By it headings are put in order; none for a cell that names no period. */
function periodEnd(cell: Cell): number | null {
  const text = foldChars(cellText(cell));
  if (!text || text.length > LONGEST_HEADING) return null;
  if (/\b(onceki|gecen) (donem|yil)/.test(text)) return EARLIER;
  return /\b(cari|bu) (donem|yil)/.test(text) ? CURRENT : writtenEnd(text);
}

/** What stands behind the periods and compares them. */
const isComparison = (cell: Cell) => /^(%|fark|degisim|artis|oran)/.test(foldChars(cellText(cell)));

const isItem = (row: Row) => {
  const label = row.find((cell) => cellText(cell) && !parseAmount(cell));
  const placed = placeLabel(cellText(label), { part: null, group: null });
  return placed?.kind === 'kalem' || placed?.kind === 'grup';
};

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
    body.some((row) => columnsOf(column).some((covered) => parseAmount(row[covered]))),
  );
  const latest = Math.max(...periods.map(({ end }) => end));
  const earlier = periods.filter(({ end }) => end < latest).flatMap(({ column }) => columnsOf(column));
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
  for (const [index, headings] of rows.slice(0, HEADING_ROWS).entries()) {
    if (isItem(headings)) continue;
    const earlier = earlierColumns(headings, rows.slice(index + 1));
    if (!earlier.size) continue;
    const isLeftOut = (row: Row, column: number) =>
      earlier.has(column) && (row === headings || parseAmount(row[column]) !== null);
    return {
      rows: rows.map((row) => row.map((cell, column) => (isLeftOut(row, column) ? null : cell))),
      lastDay: lastDayOf(headings),
    };
  }
  return { rows, lastDay: null };
}

/** Of sheets named for several years those of the latest, with all that name none: joined, the years would add up. */
export function sheetsOfLatestYear(sheets: readonly SheetData[]): readonly SheetData[] {
  const yearOf = ({ name }: SheetData) => Number(/(?<!\d)20\d\d(?!\d)/.exec(name)?.[0] ?? 0);
  const latest = Math.max(...sheets.map(yearOf));
  return sheets.filter((sheet) => [0, latest].includes(yearOf(sheet)));
}
