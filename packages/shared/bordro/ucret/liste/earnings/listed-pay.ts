// What a list pays by its headings: wages, and what comes on top of them.
import type { Row } from '../../../../sheets/sheet.ts';
import type { Extra } from '../columns/extras.ts';
import { readExtras } from '../columns/read-extras.ts';
import { type Amount, minorIn, type StaffTable } from '../columns/table.ts';
import { type GrossColumn, type Kind, kindOfGross } from './gross-headings.ts';
import { FULL_MONTH, partOf, saysPartTime } from './part-of-month.ts';

/** A way to read the gross pay of a month. */
export interface Way {
  column: number;
  kind: Kind | null;
  /** The column is a full month's wage, and the days' share of it is paid. */
  byDays: boolean;
  /** What is paid on top of the wage stands in the column already. */
  holdsExtras: boolean;
  extras: readonly Extra[];
  /** Some of them are paid by no heading's word: the list's sums must come out with them. */
  isGuess?: boolean;
}

export class ListedPay {
  readonly table: StaffTable;
  /** The columns with gross pay, the surest first. */
  readonly gross: readonly GrossColumn[];
  readonly wages: readonly GrossColumn[];
  readonly extras: readonly Extra[];
  readonly paid: (extras: readonly Extra[]) => Amount;
  /** What whoever worked the whole month has. */
  readonly #fullWages: ReadonlySet<number>;

  constructor(table: StaffTable, gross: readonly GrossColumn[]) {
    this.table = table;
    this.gross = gross;
    this.wages = gross.filter(({ kind }) => kind !== 'total');
    const whole = table.places.filter((place) => table.part(place) === 1);
    this.#fullWages = new Set(gross.flatMap(({ column }) => whole.map(table.amounts(column))));
    const grossOrBases = table.headings.flatMap((heading, column) =>
      kindOfGross(heading) || /matrah$/.test(heading) ? [table.amounts(column)] : [],
    );
    // Beside a full month's wage stands the premium of the days.
    const sharesOfDays = this.wages.map(({ column }): Amount => {
      const wage = table.amounts(column);
      return (place) => wage(place) * table.part(place);
    });
    const wages = table.staff.map(({ row, days }) => this.monthlyWage(row, days));
    const { extras, paid } = readExtras(table, wages, [...grossOrBases, ...sharesOfDays]);
    this.extras = extras;
    this.paid = paid;
  }

  readonly kindOf = (column: number): Kind | null =>
    this.gross.find((one) => one.column === column)?.kind ?? null;

  readonly way = (column: number, kind: Kind | null): Way => ({
    column,
    kind,
    byDays: false,
    holdsExtras: false,
    extras: this.extras,
  });

  /** Of a whole month. */
  readonly monthlyWage = (row: Row, days: number | null): number =>
    Math.max(
      0,
      ...(this.wages.length ? this.wages : this.gross).map(
        ({ column, kind }) => (minorIn(row[column]) || 0) / (kind === 'wage' ? 1 : partOf(days)),
      ),
    );

  /** What somebody is paid of a full month's wage for his days. */
  readonly payOfDays = (row: Row, wage: number, days: number | null): number => {
    // Less than the least wage is that of a part-time job, or of the days already; what a colleague has is a full one.
    const { leastWage } = this.table;
    const isOwn = wage < leastWage || (saysPartTime(row) && wage !== leastWage && !this.#fullWages.has(wage));
    return isOwn ? wage : Math.round(wage * partOf(days));
  };

  /** All that somebody is paid for the month. */
  amountOf({ column, byDays, holdsExtras, extras }: Way): Amount {
    const { table } = this;
    const amount = table.amounts(column);
    const onTop = holdsExtras ? () => 0 : this.paid(extras);
    return (place) => {
      const { row = [], days = null } = table.staff[place] ?? {};
      return (byDays ? this.payOfDays(row, amount(place), days) : amount(place)) + onTop(place);
    };
  }

  /**
   * What of a wage may be paid for somebody's days beside what comes on top: of 31 days with three missing 28 bear
   * premiums, and 27 of 30 are paid. Not where the list has the days' share alone: a day's wage for a holiday makes up for
   * no missing one.
   */
  sharesFor(place: number, wage: number, listed: number): number[] {
    const part = this.table.part(place);
    const isAlone = Math.abs(wage * part - listed) <= FULL_MONTH;
    return isAlone ? [part] : [part, part - (this.table.monthLength - FULL_MONTH) / FULL_MONTH];
  }
}
