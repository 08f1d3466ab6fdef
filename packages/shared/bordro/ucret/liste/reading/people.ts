// The people of a staff list in one of its readings, and the rows that are left out.
import type { StaffRow } from '../../../../contracts/bordro/inputs.ts';
import { decimalToMinor } from '../../../../money/minor.ts';
import { normalizeImportText, readNumber } from '../../../../sheets/list-cells.ts';
import { cellText, isEmptyRow, type Row } from '../../../../sheets/sheet.ts';
import { UnreadableCell } from '../columns/cells.ts';
import { hasOwnSums, heldAgainstList, type OwnSums } from '../columns/own-sums.ts';
import { cellIn, minorIn } from '../columns/table.ts';
import { type Identity, identityIn, joinedParts } from '../person/same-person.ts';
import { nameColumns } from '../sheet/workplaces.ts';
import type { Reading } from './readings.ts';
import { staffRowOf } from './staff-row.ts';
import { nameOf, paidIn, SumRows } from './sum-rows.ts';

export interface Taken extends StaffRow {
  row: Row;
}

export interface People {
  rows: StaffRow[];
  /** Where each of them stands in the list. */
  sources: readonly (readonly Row[])[];
  taken: readonly Taken[];
  /** What was read as gross in each row of the list. */
  grosses: ReadonlyMap<number, number>;
  repeated: ReadonlySet<string>;
  skipped: readonly string[];
  /** How the list's own sums bear the reading out. */
  sums: OwnSums;
}

/** Where a row stands in the file, as the user finds it. */
export type RowName = (index: number) => string;

export const TOTAL_ROW = 'toplam satırı';
/** Above how many people a row is of, where a list has a row for each job or department. */
const HEADCOUNT = /^(kisi|adet)$|^(kisi|personel|calisan|isci|sigortali) (sayisi|adedi|adet)$/;

export function peopleOf(all: readonly Row[], reading: Reading, rowName: RowName = String): People {
  const { layout, earnings } = reading;
  const found = new FoundPeople(reading);
  const sumRows = new SumRows(layout.columns, earnings.column, true);
  for (const [index, row] of all.entries()) {
    if (index <= layout.headerRow || isEmptyRow(row) || isRemark(row)) continue;
    try {
      if (sumRows.isSum(row)) throw new UnreadableCell(TOTAL_ROW);
      found.add(row, index);
    } catch (error) {
      if (!(error instanceof UnreadableCell)) throw error;
      const name = nameOf(row, layout.columns);
      found.skipped.push(`${rowName(index)}${name && ` (${name})`} atlandı: ${error.message}.`);
    }
  }
  const { sources, taken, grosses, repeated, skipped } = found;
  const rows = withoutOwnBases(found.rows, sources, reading);
  return { rows, sources, taken, grosses, repeated, skipped, sums: sumsOf(rows, sources, reading) };
}

/** "Kaynak: …" below a list is nobody. */
function isRemark(row: Row): boolean {
  const [only = '', another] = row.map(cellText).filter(Boolean);
  return another === undefined && /: /.test(only);
}

class FoundPeople {
  readonly rows: StaffRow[] = [];
  readonly sources: Row[][] = [];
  readonly taken: Taken[] = [];
  readonly grosses = new Map<number, number>();
  readonly repeated = new Set<string>();
  readonly skipped: string[] = [];
  readonly #reading: Reading;
  readonly #identity: Identity;
  /** Where those with a number stand among the rows. */
  readonly #places = new Map<string, number>();
  readonly #names = new Set<string>();
  readonly #headcount: number;

  constructor(reading: Reading) {
    const { titles, columns } = reading.layout;
    this.#reading = reading;
    this.#identity = identityIn(titles);
    const counted = titles.findIndex((title) => HEADCOUNT.test(normalizeImportText(title)));
    this.#headcount = nameColumns(columns).some((column) => column !== counted) ? -1 : counted;
  }

  /** Throws an `UnreadableCell` where the row is left out. */
  add(row: Row, index: number): void {
    const { layout, earnings } = this.#reading;
    const { columns } = layout;
    const name = nameOf(row, columns);
    const { gross, days } = paidIn(row, earnings.column, columns);
    if (days === 0 && this.#paidFurther(row, name)) {
      this.grosses.set(index, gross);
      return;
    }
    const people = readNumber(cellIn(row, this.#headcount)).value;
    if (people?.gt(1)) throw new UnreadableCell(`${people} kişi bir satırda; her kişi ayrı satırda olmalı`);
    if ((columns.name ?? columns.firstName) !== undefined && !name && gross > 0)
      throw new UnreadableCell('ad soyad yazılı değil');
    const person = staffRowOf(row, this.#reading);
    this.grosses.set(index, gross);
    this.#place(person, row, this.#identity.of(row, name));
    this.taken.push({ ...person, row });
  }

  /** A further payroll of the month pays somebody bonuses without any days. */
  #paidFurther(row: Row, name: string): boolean {
    const { column, extras, holdsExtras } = this.#reading.earnings;
    const further = [column, ...(holdsExtras ? [] : extras.map((extra) => extra.column))].reduce(
      (sum, at) => sum + (minorIn(row[at]) || 0),
      0,
    );
    const place =
      this.#identity.column < 0
        ? this.rows.findIndex((person) => name && person.name === name)
        : (this.#places.get(this.#identity.of(row, name) ?? '') ?? -1);
    const payee = this.rows[place];
    if (!payee || further <= 0) return false;
    this.rows[place] = { ...payee, extraPaymentsMinor: (payee.extraPaymentsMinor ?? 0) + further };
    this.sources[place]?.push(row);
    return true;
  }

  /** With the other parts of his month, or as a row of its own. */
  #place(person: StaffRow, row: Row, id: string | null): void {
    const known = id ? this.#places.get(id) : undefined;
    const first = this.rows[known ?? -1];
    const whole = first ? joinedParts(first, person) : null;
    // Two people may have one name; without their numbers only the user knows.
    const isNamesake = this.#identity.column < 0 && person.name && this.#names.has(person.name);
    this.#names.add(person.name);
    if (isNamesake || (first && !whole)) this.repeated.add(person.name);
    if (known !== undefined && whole) {
      this.rows[known] = whole;
      this.sources[known]?.push(row);
      return;
    }
    if (id && !first) this.#places.set(id, this.rows.length);
    this.rows.push(person);
    this.sources.push([row]);
  }
}

/** The cumulative bases without the month's own, where these follow from the payroll alone. */
function withoutOwnBases(
  rows: StaffRow[],
  sources: People['sources'],
  { base, holdsMonth, month }: Reading,
): StaffRow[] {
  const isWithin = typeof base?.less === 'function';
  if (!holdsMonth && !isWithin) return rows;
  const payrolls = month.payrollsOf(rows);
  return rows.map((row, at) => {
    const payroll = payrolls[at];
    const own = payroll?.taxBase.value;
    // Above the premium ceiling the month's own base is more than the rates leave of the wage, with a disability less.
    const hasOwnBase = payroll?.ceilingApplied || row.disabilityDegree;
    if (!row.cumulativeBaseMinor || !own || (isWithin && !hasOwnBase)) return row;
    const held = isWithin ? minorIn(cellIn(sources[at]?.[0] ?? [], base.column)) : row.cumulativeBaseMinor;
    return { ...row, cumulativeBaseMinor: Math.max(held - decimalToMinor(own), 0) };
  });
}

/** What the payroll of these rows comes to beside the list's own premiums, taxes and net wages. */
export function sumsOf(rows: readonly StaffRow[], sources: People['sources'], reading: Reading): OwnSums {
  const { layout, bonuses, base, month } = reading;
  const { titles, headings } = layout;
  const payrolls = base?.isMonthEnd || !hasOwnSums(headings, bonuses) ? [] : month.payrollsOf(rows);
  const read = rows.map(({ name }, at) => ({
    name,
    rows: sources[at] ?? [],
    payroll: payrolls[at] ?? null,
  }));
  return heldAgainstList(titles, headings, bonuses, read);
}
