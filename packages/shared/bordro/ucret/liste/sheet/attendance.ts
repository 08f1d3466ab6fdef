// A sheet of attendance has a column for each day of the month, and marks who was there.
import { normalizeImportText, readDate, readNumber } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { type Cell, cellText, type Row } from '../../../../sheets/sheet.ts';
import { HEADER_SEARCH_ROWS, layoutOf } from '../columns/layout.ts';

const SHORTEST_MONTH = 28;
const WEEK = 7;
const MOST_RESTS = 2;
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

const isSick = (cell: Cell): boolean => SICK.test(normalizeImportText(cell));

const isMarkedAbsent = (cell: Cell): boolean => ABSENT.test(normalizeImportText(cell));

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

const isRest = (cell: Cell): boolean => REST.test(normalizeImportText(cell));

const isAbsent = (cell: Cell): boolean =>
  isMarkedAbsent(cell) || cellText(cell) === '-' || readNumber(cell).value?.isZero() === true;

/** "1", "01.01.2026", "1 Oca" or "1. Gün" */
const dayOf = (title: Cell): number =>
  Number(readDate(title)?.slice(-2) ?? /^\d{1,2}(?!\d)/.exec(cellText(title))?.[0]);

/** "Oca" of "1 Oca", which comes again; the numbered columns of a payroll each have a name of their own. */
const besideDay = (title: Cell): string =>
  readDate(title) ? '' : cellText(title).replace(/^\d+[^\p{L}]*/u, '');

/** Where the month's first day stands, and how many of them follow; it may run from the 26th to the 25th. */
function daysIn(titles: Row): { from: number; count: number } | null {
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

/** In days: a guard works one and rests two, or rests as many as he works. */
const TURNS = [3, 8];

/** Whether somebody comes by turns that don't follow the week, as no part-timer does, from his first day to his last. */
function comesInTurn(isDue: readonly boolean[]): boolean {
  const own = isDue.slice(isDue.indexOf(true), isDue.lastIndexOf(true) + 1);
  return (
    own.includes(false) &&
    TURNS.some((turn) => own.length > turn && own.every((is, day) => day < turn || is === own[day - turn]))
  );
}

interface Attendance {
  /** For each row the days worked or missing; nothing where somebody was there on all of them. */
  days: readonly { worked?: number; missed?: number }[];
  /** Whether a column counts days of work alone, without the rest and the leave that are paid, too. */
  countsWork(column: number): boolean;
}

export function readAttendance(rows: readonly Row[], headerRow: number): Attendance | null {
  const days = daysIn(rows[headerRow] ?? []);
  if (!days) return null;
  const { from, count } = days;
  const marks = rows.map((row, at) =>
    at <= headerRow || row.some(namesTotal)
      ? []
      : Array.from({ length: count }, (_, day) => row[from + day] ?? null),
  );
  const isThere = (cell: Cell | undefined) => Boolean(cellText(cell ?? null)) && !isAbsent(cell ?? null);
  const isOpen = (cell: Cell) => !isThere(cell) && !isMarkedAbsent(cell);
  const people = marks.filter((own) => own.some((cell) => cellText(cell)));
  // Nobody is marked on a day of rest.
  const worked = Array.from(
    { length: count },
    (_, day) => people.filter((own) => isThere(own[day])).length * 2 >= people.length,
  );
  // A bakery or a hotel is open every day: each has his weekly rest on another one, which is paid (4857 md. 46).
  const unmarked = people.map((own) => own.filter(isOpen).length);
  const usual = unmarked.toSorted((one, other) => one - other)[Math.floor((people.length - 1) / 2)] ?? 0;
  const weeks = Math.floor(count / WEEK);
  // Whoever is away more than two days a week works part-time.
  const isPartTime = usual > 2 * (weeks + 1);
  const areGuards =
    people.filter((own) => comesInTurn(own.map((cell) => !isOpen(cell)))).length * 2 > people.length;
  const restsInTurn =
    !people.some((own) => own.some(isRest)) &&
    (areGuards || (worked.filter((isWorked) => !isWorked).length < weeks && usual >= weeks && !isPartTime));
  /** An office may rest on Saturdays where the workshop doesn't: on days of the week on which somebody never was there. */
  const restsOf = (own: readonly Cell[], came: number, went: number): readonly number[] => {
    if (restsInTurn || went - came + 1 < 2 * WEEK) return [];
    const rests = [...Array(WEEK).keys()].filter((weekday) =>
      own.every((cell, day) => day % WEEK !== weekday || isOpen(cell)),
    );
    return rests.length <= MOST_RESTS ? rests : [];
  };
  const told = marks.map((own) => {
    const came = own.findIndex(isThere);
    // Rest between days without pay has none either.
    const isAway = own.some((cell) => cellText(cell) && isAbsent(cell));
    if (isAway && !own.some((cell) => isThere(cell) && !isRest(cell)))
      return { isPart: false, absent: count, sick: 0, left: 0 };
    if (came < 0) return null;
    const went = own.findLastIndex(isThere);
    const ownRests = restsOf(own, came, went);
    const isDue = worked.map((isWorked, day) => restsInTurn || (isWorked && !ownRests.includes(day % WEEK)));
    const rested = restsInTurn ? Math.round(usual / weeks) : 0;
    const [first, last] = [isDue.indexOf(true) + rested, isDue.lastIndexOf(true) - rested];
    const isPart = came > first || went < last;
    const before = came > first ? came : 0;
    const after = went < last ? count - 1 - went : 0;
    const away = own.filter((cell, day) => {
      if (day < before || day >= count - after) return false;
      return isMarkedAbsent(cell) || (isOpen(cell) && day > came && day < went && isDue[day]);
    });
    const marked = away.filter(isMarkedAbsent).length;
    const open = away.length - marked;
    // As many weeks may hold one day of rest more.
    const inTurn = open > usual + 1 ? usual : open;
    // Who came on the others' day of rest had another one.
    const instead = !isPartTime && own.filter(isOpen).length <= usual ? open : 0;
    const rests = restsInTurn ? inTurn : instead;
    const absent = marked + open - rests;
    const sick = own.filter(isSick).length;
    return { isPart, absent, sick, left: count - before - after - absent - sick };
  });
  /** Whoever came or left with all others has premium days from his first mark to his last, or to the month's end. */
  const countsStay = (own: readonly Cell[], told: number) => {
    const came = own.findIndex(isThere);
    return [count, own.findLastIndex(isThere) + 1].some((end) => end - came === told);
  };
  /** Whether as many days have a mark, or the same one: those of half a day make fewer premium days. */
  const countsMarks = (own: readonly Cell[], told: number) => {
    if (isPartTime && !areGuards) return false;
    const kinds = own.filter((cell) => isThere(cell) && !isRest(cell)).map(cellText);
    return [kinds, ...kinds.map((kind) => kinds.filter((one) => one === kind))].some(
      ({ length }) => length === told,
    );
  };
  const holdsLeft = (at: number, column: number) =>
    readNumber(rows[at]?.[column] ?? null).value?.eq(told[at]?.left ?? Number.NaN) === true;
  // Hours of overtime may be as many as one man's days, but not as most people's.
  const countsDays = (column: number) =>
    told.filter((one, at) => one && holdsLeft(at, column)).length * 2 > people.length;
  return {
    days: told.map((one, at) => {
      if (!one) return {};
      const { isPart, absent, sick, left } = one;
      const isLeftOut = () =>
        rows[at]?.some((_, column) => column >= from + count && holdsLeft(at, column) && countsDays(column));
      const unpaid = sick && isLeftOut() ? sick : 0;
      if (isPart) return { worked: left + sick - unpaid };
      return absent + unpaid ? { missed: absent + unpaid } : {};
    }),
    countsWork(column) {
      const counted = told.flatMap((one, at) => {
        const own = readNumber(rows[at]?.[column] ?? null).value?.toNumber() ?? 0;
        const isFewer = own < Math.min(one?.left ?? 0, SHORTEST_MONTH) && !countsStay(marks[at] ?? [], own);
        return one && own > 0 ? [isFewer && (own > count / 2 || countsMarks(marks[at] ?? [], own))] : [];
      });
      return counted.filter(Boolean).length * 2 > counted.length;
    },
  };
}
