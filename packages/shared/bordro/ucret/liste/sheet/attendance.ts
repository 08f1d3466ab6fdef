// A sheet of attendance has a column for each day of the month, and marks who was there.
import { normalizeImportText, readDate, readNumber } from '../../../../sheets/list-cells.ts';
import { type Cell, cellText, type Row } from '../../../../sheets/sheet.ts';
import { HEADER_SEARCH_ROWS, layoutOf } from '../columns/layout.ts';

export const SHORTEST_MONTH = 28;
export const WEEK = 7;
/** Without pay: "Üİ", "ÜİZ", "D", "DZ", "DVZ", "-". Days of rest, paid leave and sickness have marks of their own. */
const ABSENT = /^(u ?i(z\w*)?|ucretsiz( izin)?|d(v?[sz]|ev)?|devamsiz\w*|g(m|elmedi)?|yok)$/;
/** "Ü" is leave with or without pay. */
const OPEN_LEAVE = /^(u|ucr)$/;

/** "R": without pay where the list's own count of days leaves them out. */
const SICK = /^(r|rp|rpr|rapor\w*|istirahat\w*|hasta\w*)$/;

const SICK_DAYS = /^(rapor\w*|istirahat\w*|hastalik)( gun)?$/;

/** What stands below the days of the month; a department may be "Hastane". */
const marksIn = (row: Row, headings: readonly string[]): Cell[] =>
  headings.flatMap((heading, at) => (/^\d+$/.test(heading) ? [row[at] ?? null] : []));

export const isSick = (cell: Cell): boolean => SICK.test(normalizeImportText(cell));

export const isMarkedAbsent = (cell: Cell): boolean => ABSENT.test(normalizeImportText(cell));

/** How many of a row's days a column of sickness or its marks tell as those without pay. */
export const unpaidDays = (row: Row, headings: readonly string[]): number =>
  readNumber(row[headings.findIndex((heading) => SICK_DAYS.test(heading))] ?? null).value?.toNumber() ??
  marksIn(row, headings).filter((cell) => isSick(cell) || isMarkedAbsent(cell)).length;

/** What the marks of somebody who is paid for the whole month leave open. */
export function openMarks(row: Row, headings: readonly string[]): string | null {
  const marks = marksIn(row, headings);
  if (marks.length >= SHORTEST_MONTH && !marks.some((cell) => cellText(cell))) return 'günleri boş';
  const [first] = marks.filter((cell) => isSick(cell) || OPEN_LEAVE.test(normalizeImportText(cell)));
  if (first === undefined) return null;
  return `${marks.filter((cell) => cellText(cell) === cellText(first)).length} gün “${cellText(first)}”`;
}

/** A day of rest as a rule has one of these, if it has a mark at all. */
const REST = /^(ht\w*|h( t)?|t|tatil|hafta\w*|off|p|pazar)$/;

export const isRest = (cell: Cell): boolean => REST.test(normalizeImportText(cell));

export const isAbsent = (cell: Cell): boolean =>
  isMarkedAbsent(cell) || cellText(cell) === '-' || readNumber(cell).value?.isZero() === true;

/** "1", "01.01.2026", "1 Oca" or "1. Gün" */
const dayOf = (title: Cell): number =>
  Number(readDate(title)?.slice(-2) ?? /^\d{1,2}(?!\d)/.exec(cellText(title))?.[0]);

/** "Oca" of "1 Oca", which comes again; the numbered columns of a payroll each have a name of their own. */
const besideDay = (title: Cell): string =>
  readDate(title) ? '' : cellText(title).replace(/^\d+[^\p{L}]*/u, '');

/** Where the month's first day stands, and how many of them follow; it may run from the 26th to the 25th. */
export function daysIn(titles: Row): { from: number; count: number } | null {
  const days = titles.map(dayOf);
  const follows = (at: number) => {
    const before = days[at - 1] ?? Number.NaN;
    return days[at] === before + 1 || (days[at] === 1 && before >= SHORTEST_MONTH);
  };
  let from = 0;
  for (let at = 1; at <= days.length; at++) {
    if (follows(at)) continue;
    if (at - from >= SHORTEST_MONTH && new Set(titles.slice(from, at).map(besideDay)).size <= WEEK)
      return { from, count: at - from };
    from = at;
  }
  return null;
}

/** Whatever the days of a month are called above their marks, each has its number. */
export function withPlainDays(titles: Row): Row {
  const days = daysIn(titles);
  if (!days) return titles;
  const { from, count } = days;
  return titles.map((title, at) => (at >= from && at < from + count ? String(at - from + 1) : title));
}

const FEWEST_NUMBERED = 2;

/** A payroll may number its columns in a row of their own: from its first one on, which days of attendance leave to the names. */
export function withoutColumnNumbers(rows: readonly Row[]): readonly Row[] {
  const firstOf = (row: Row) => row.findIndex((cell) => cellText(cell));
  const top = rows.slice(0, HEADER_SEARCH_ROWS);
  const first = Math.min(...top.map(firstOf).filter((column) => column >= 0));
  const isNumbered = (row: Row) =>
    row.filter(cellText).length >= FEWEST_NUMBERED &&
    row.every((cell, column) => !cellText(cell) || cellText(cell) === String(column - first + 1));
  return rows.map((row, at) =>
    at < HEADER_SEARCH_ROWS && firstOf(row) === first && isNumbered(row) ? [] : row,
  );
}

/**
 * The days of a month may have rows of their own beside a list's headings: their numbers below "GÜNLER", or their names,
 * "Pt, Sa, Ça". Their numbers go among the headings.
 */
export function withDaysInHeadings(rows: readonly Row[]): readonly Row[] {
  const at = rows.slice(0, HEADER_SEARCH_ROWS).findIndex(daysIn);
  const numbers = rows[at] ?? [];
  const { from = 0, count = 0 } = daysIn(numbers) ?? {};
  const isDay = (column: number) => column >= from && column < from + count;
  const isAlone = (row: Row) => !row.some((cell, column) => !isDay(column) && cellText(cell));
  const filled = (row: Row) => row.filter(cellText).length;
  const next = rows[at + 1] ?? [];
  const withNumbers = (titles: Row): Row =>
    Array.from(
      { length: Math.max(titles.length, numbers.length) },
      (_, column) => (isDay(column) ? numbers : titles)[column] ?? null,
    );
  const places = isAlone(numbers) ? [at + 1, at - 1] : [at];
  // A wide payroll may number all of its columns.
  const heading = places.find((place) => layoutOf([withNumbers(rows[place] ?? [])]));
  if (!count || heading === undefined) return rows;
  const plain = isAlone(next) && filled(next) >= SHORTEST_MONTH ? rows.with(at + 1, []) : rows;
  return plain.with(at, []).with(heading, withNumbers(rows[heading] ?? []));
}

const SHIFT_DAYS = 5;

/** "G" and "D" are those of a shift, "Gündüz", where most of several people have them for days. */
export function withPlainShifts(rows: readonly Row[]): readonly Row[] {
  const { from = 0, count = 0 } = rows.map(daysIn).find(Boolean) ?? {};
  const marksOf = (row: Row) => row.slice(from, from + count).map(normalizeImportText);
  const people = count
    ? rows
        .filter((row) => !daysIn(row))
        .map(marksOf)
        .filter((own) => own.some(Boolean))
    : [];
  const shifts = ['g', 'd'].filter((letter) => {
    const those = people.filter((own) => own.filter((mark) => mark === letter).length >= SHIFT_DAYS);
    return those.length > 1 && those.length * 2 > people.length;
  });
  const isShift = (cell: Cell, at: number) =>
    at >= from && at < from + count && shifts.includes(normalizeImportText(cell));
  return shifts.length ? rows.map((row) => row.map((cell, at) => (isShift(cell, at) ? 'X' : cell))) : rows;
}
