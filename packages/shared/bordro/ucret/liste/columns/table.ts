// The amounts of a staff list as its sums are tried on them: whole kuruş, column by column.
import { readNumber } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import type { Cell, Row } from '../../../../sheets/sheet.ts';
import { partOf } from '../earnings/part-of-month.ts';

export type Amount = (place: number) => number;

export interface Listed {
  row: Row;
  days: number | null;
  /** The premium days that the list counts: of 31 with three missing 28, though 27 of 30 are paid by some. */
  premiumDays?: number | null;
  /** Otherwise they follow from those that he missed, or from when he came or left. */
  isCounted: boolean;
  pensioner: boolean;
  /** He came within the month. */
  isNew: boolean;
  /** What he was last paid for a whole month, if a saved payroll tells it. */
  wageBefore?: number | undefined;
}

/** An empty cell is nothing; one that can't be read takes its row out of every sum. */
export function minorIn(cell: Cell): number {
  const { value, error } = readNumber(cell ?? null);
  return error ? Number.NaN : Math.round((value?.toNumber() ?? 0) * 100);
}

export const cellIn = (row: Row, column: number | undefined): Cell => row[column ?? -1] ?? null;

/** Of somebody's rows; what can't be read is nothing. */
export const sumIn = (rows: readonly Row[], column: number): number =>
  rows.reduce((sum, row) => sum + (minorIn(row[column]) || 0), 0);

/** Without those of the list's sums. */
export const amountsBelow = (rows: readonly Row[], headerRow: number, column: number): number[] =>
  rows.slice(headerRow + 1).flatMap((row) => (row.some(namesTotal) ? [] : minorIn(row[column]) || 0));

/** The people of whom the sums tell, with their columns of amounts. */
export class StaffTable {
  readonly headings: readonly string[];
  readonly staff: readonly Listed[];
  readonly places: readonly number[];
  /** The minimum wage of a month; 0 where it isn't known. */
  readonly leastWage: number;
  readonly monthLength: number;
  #filled: readonly number[] | undefined;
  readonly #columns = new Map<number, readonly number[]>();

  constructor(headings: readonly string[], staff: readonly Listed[], leastWage = 0, monthLength = 30) {
    this.leastWage = leastWage;
    this.monthLength = monthLength;
    this.headings = headings;
    this.staff = staff;
    this.places = [...staff.keys()];
  }

  /** What somebody's days are of a month's wage. */
  readonly part: Amount = (place) => partOf(this.staff[place]?.days ?? null);

  amounts(column: number): Amount {
    const known = this.#columns.get(column) ?? this.staff.map(({ row }) => minorIn(row[column]));
    this.#columns.set(column, known);
    return (place) => known[place] ?? 0;
  }

  heading(column: number): string {
    return this.headings[column] ?? '';
  }

  sumIn(columns: readonly number[] = []): Amount {
    return sumOf(columns.map((column) => this.amounts(column)));
  }

  /** The columns that hold an amount for somebody. */
  filled(): readonly number[] {
    this.#filled ??= [...this.headings.keys()].filter((column) => this.some(this.amounts(column)));
    return this.#filled;
  }

  some(amount: Amount): boolean {
    return this.staff.some((_, place) => amount(place) > 0);
  }

  /**
   * Whether two amounts are the same for everybody. They must tell something of at least one: what no row could
   * break proves nothing.
   */
  agree(left: Amount, right: Amount, tells: (place: number) => boolean, slack: Amount = () => 1): boolean {
    let told = false;
    for (const place of this.staff.keys()) {
      const gap = Math.abs(left(place) - right(place));
      if (gap > slack(place)) return false;
      told ||= gap >= 0 && tells(place);
    }
    return told;
  }
}

export const sumOf =
  (amounts: readonly Amount[]): Amount =>
  (place) =>
    amounts.reduce((sum, amount) => sum + amount(place), 0);
