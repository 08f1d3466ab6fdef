// Who was there on which days, by the marks of a sheet of attendance.
import { readNumber } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { type Cell, cellText, type Row } from '../../../../sheets/sheet.ts';
import { daysIn, isAbsent, isMarkedAbsent, isRest, isSick, SHORTEST_MONTH, WEEK } from './attendance.ts';

const MOST_RESTS = 2;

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
  const month = new MarkedMonth(marks, count);
  const told = marks.map((own) => month.stayOf(own));
  const numberIn = (at: number, column: number) => readNumber(rows[at]?.[column] ?? null).value?.toNumber();
  const holdsLeft = (at: number, column: number) => numberIn(at, column) === told[at]?.left;
  // Hours of overtime may be as many as one man's days, but not as most people's.
  const countsDays = (column: number) =>
    told.filter((one, at) => one && holdsLeft(at, column)).length * 2 > month.people.length;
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
        const own = numberIn(at, column) ?? 0;
        const isFewer =
          own < Math.min(one?.left ?? 0, SHORTEST_MONTH) && !month.countsStay(marks[at] ?? [], own);
        return one && own > 0
          ? [isFewer && (own > count / 2 || month.countsMarks(marks[at] ?? [], own))]
          : [];
      });
      return counted.filter(Boolean).length * 2 > counted.length;
    },
  };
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

const isThere = (cell: Cell | undefined): boolean =>
  Boolean(cellText(cell ?? null)) && !isAbsent(cell ?? null);
const isOpen = (cell: Cell): boolean => !isThere(cell) && !isMarkedAbsent(cell);

interface Stay {
  /** He came or left within the month. */
  isPart: boolean;
  /** Days without pay. */
  absent: number;
  sick: number;
  /** Days for which he is paid without doubt. */
  left: number;
}

/** How a company works in the month: on which days of the week, and who rests when. */
class MarkedMonth {
  /** The marks of all who have any. */
  readonly people: readonly (readonly Cell[])[];
  readonly #count: number;
  /** Nobody is marked on a day of rest. */
  readonly #worked: readonly boolean[];
  readonly #weeks: number;
  /** How many days most have no mark on. */
  readonly #usual: number;
  readonly #isPartTime: boolean;
  readonly #areGuards: boolean;
  /** A bakery or a hotel is open every day: each has his weekly rest on another one, which is paid (4857 md. 46). */
  readonly #restsInTurn: boolean;

  constructor(marks: readonly (readonly Cell[])[], count: number) {
    const people = marks.filter((own) => own.some((cell) => cellText(cell)));
    const isWorked = (_: unknown, day: number) =>
      people.filter((own) => isThere(own[day])).length * 2 >= people.length;
    const unmarked = people.map((own) => own.filter(isOpen).length).sort((one, other) => one - other);
    const usual = unmarked[Math.floor((people.length - 1) / 2)] ?? 0;
    const weeks = Math.floor(count / WEEK);
    this.people = people;
    this.#count = count;
    this.#worked = Array.from({ length: count }, isWorked);
    this.#weeks = weeks;
    this.#usual = usual;
    // Whoever is away more than two days a week works part-time.
    this.#isPartTime = usual > 2 * (weeks + 1);
    this.#areGuards =
      people.filter((own) => comesInTurn(own.map((cell) => !isOpen(cell)))).length * 2 > people.length;
    const isOftenOpen =
      this.#worked.filter((is) => !is).length < weeks && usual >= weeks && !this.#isPartTime;
    this.#restsInTurn = !people.some((own) => own.some(isRest)) && (this.#areGuards || isOftenOpen);
  }

  /** Null without any mark. */
  stayOf(own: readonly Cell[]): Stay | null {
    const count = this.#count;
    const came = own.findIndex(isThere);
    // Rest between days without pay has none either.
    const isAway = own.some((cell) => cellText(cell) && isAbsent(cell));
    if (isAway && !own.some((cell) => isThere(cell) && !isRest(cell)))
      return { isPart: false, absent: count, sick: 0, left: 0 };
    if (came < 0) return null;
    const went = own.findLastIndex(isThere);
    const isDue = this.#dueDays(own, came, went);
    const rested = this.#restsInTurn ? Math.round(this.#usual / this.#weeks) : 0;
    const [first, last] = [isDue.indexOf(true) + rested, isDue.lastIndexOf(true) - rested];
    const before = came > first ? came : 0;
    const after = went < last ? count - 1 - went : 0;
    const away = own.filter((cell, day) => {
      if (day < before || day >= count - after) return false;
      return isMarkedAbsent(cell) || (isOpen(cell) && day > came && day < went && isDue[day]);
    });
    const absent = away.length - this.#restsOf(own, away.filter(isOpen).length);
    const sick = own.filter(isSick).length;
    return {
      isPart: came > first || went < last,
      absent,
      sick,
      left: count - before - after - absent - sick,
    };
  }

  /** An office may rest on Saturdays where the workshop doesn't: on days of the week on which somebody never was there. */
  #dueDays(own: readonly Cell[], came: number, went: number): boolean[] {
    if (this.#restsInTurn) return this.#worked.map(() => true);
    const rests = [...Array(WEEK).keys()].filter((weekday) =>
      own.every((cell, day) => day % WEEK !== weekday || isOpen(cell)),
    );
    const areOwn = went - came + 1 >= 2 * WEEK && rests.length <= MOST_RESTS;
    return this.#worked.map((isWorked, day) => isWorked && !(areOwn && rests.includes(day % WEEK)));
  }

  /** How many of the days without a mark he rested. */
  #restsOf(own: readonly Cell[], open: number): number {
    // As many weeks may hold one day of rest more.
    if (this.#restsInTurn) return open > this.#usual + 1 ? this.#usual : open;
    // Who came on the others' day of rest had another one.
    return !this.#isPartTime && own.filter(isOpen).length <= this.#usual ? open : 0;
  }

  /** Whoever came or left with all others has premium days from his first mark to his last, or to the month's end. */
  countsStay(own: readonly Cell[], told: number): boolean {
    const came = own.findIndex(isThere);
    return [this.#count, own.findLastIndex(isThere) + 1].some((end) => end - came === told);
  }

  /** Whether as many days have a mark, or the same one: those of half a day make fewer premium days. */
  countsMarks(own: readonly Cell[], told: number): boolean {
    if (this.#isPartTime && !this.#areGuards) return false;
    const kinds = own.filter((cell) => isThere(cell) && !isRest(cell)).map(cellText);
    return [kinds, ...kinds.map((kind) => kinds.filter((one) => one === kind))].some(
      ({ length }) => length === told,
    );
  }
}
