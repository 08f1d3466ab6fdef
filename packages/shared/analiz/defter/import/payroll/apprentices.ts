// An apprentice gets his whole wage: neither he nor his employer pays premiums or taxes for it. So his row proves nothing of what a
// payroll's columns are, and contradicts what the others prove.
import { decimalToMinor } from '../../../../money/minor.ts';
import { withJoinedHeadings } from '../../../../sheets/joined-headings.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { type Cell, cellText, type Row, type SheetData, widthOf } from '../../../../sheets/sheet.ts';
import { numberIn } from '../headings/cells.ts';
import { withColumns } from '../kinds/kind-column.ts';
import { GROSS, WAGE_BESIDE_SHARES, WITHIN_WAGE } from './names.ts';
import { type Payroll, payrollIn } from './payroll-list.ts';
import { ROUNDED } from './premium-rates.ts';
import { subsetsOf } from './subsets.ts';
import { JOINED, withSumNamed } from './sum-rows.ts';
import {
  COST,
  EARNED,
  EMPLOYERS,
  EXEMPT,
  GROSS_WAGE,
  INCOME_TAX,
  LOWERS_PREMIUM,
  NET_WAGE,
  OF_STAMP,
  PREMIUM,
  TOTAL,
  WAGE,
} from './words.ts';

/** What a reader calls the columns that it adds for whole wages. */
const WHOLE_WAGES = [GROSS, WAGE_BESIDE_SHARES, 'Tutar'];
/** Kept back of what was paid, and of no premium's or tax's account. */
const PAID_BEFORE = /\b(?:avans|icra|haciz|nafaka|borc)/;
const MOST_PARTS = 6;
const minorIn = (row: Row, column: number): number => decimalToMinor(numberIn(row, column));
const nameIn = (row: Row, people: readonly number[]): string =>
  people
    .map((column) => cellText(row[column]))
    .join(' ')
    .trim();
const sumIn = (rows: readonly Row[], column: number): number =>
  rows.reduce((sum, row) => sum + minorIn(row, column), 0);
const BASES = /\b(?:matrah\w*|kum\w*|devreden|onceki|gun\w*)\b/;

/** What each apprentice got, by his row; nothing where nobody else is paid. */
export function apprenticesIn({
  amounts,
  below,
  isOfStaff,
  is,
  valuesIn,
}: Payroll): ReadonlyMap<Row, number> {
  const of = (...names: RegExp[]) => amounts.filter((column) => is(column, ...names));
  const nets = of(NET_WAGE).filter((column) => !is(column, INCOME_TAX));
  const kept = of(PREMIUM, EMPLOYERS, OF_STAMP, INCOME_TAX, EXEMPT, LOWERS_PREMIUM, /\bisci\b/, /\bkesinti/);
  const taken = kept.filter((column) => !is(column, COST, BASES, PAID_BEFORE));
  const paid = amounts.filter((column) => ![...nets, ...kept].includes(column) && !is(column, COST, BASES));
  // Where nothing else was kept back of any wage, an advance is a part of what its worker got.
  const advances = taken.length ? [] : of(PAID_BEFORE);
  const found = new Map<Row, number>();
  for (const [at, row] of below.entries()) {
    const left = Math.max(0, ...nets.map((column) => valuesIn(column)[at] ?? 0));
    const net = advances.reduce((sum, column) => sum + (valuesIn(column)[at] ?? 0), left);
    const parts = paid.filter((column) => valuesIn(column)[at] ?? 0).slice(0, MOST_PARTS);
    // What is left after an advance is as much as the net wage, too.
    const isWhole = subsetsOf(parts).some(
      (some) =>
        some.some((column) => is(column, GROSS_WAGE, EARNED, WAGE, TOTAL)) &&
        some.reduce((sum, column) => sum + (valuesIn(column)[at] ?? 0), 0) === net,
    );
    if (net && isWhole && !taken.some((column) => valuesIn(column)[at] ?? 0)) found.set(row, net);
  }
  return isOfStaff ? found : new Map();
}

/** The workers whom each total below some has in it: those since the one before, or all of them. */
function toldInTotals(rows: readonly Row[], { headerRow, amounts, below }: Payroll): ReadonlyMap<Row, Row[]> {
  const found = new Map<Row, Row[]>();
  let part: Row[] = [];
  const all: Row[] = [];
  const isSumOf = (row: Row, some: readonly Row[]) =>
    some.length > 0 &&
    amounts.every((column) => {
      const minor = minorIn(row, column);
      return !minor || Math.abs(minor - sumIn(some, column)) <= ROUNDED * some.length;
    });
  for (const row of rows.slice(headerRow + 1)) {
    if (below.includes(row)) {
      part.push(row);
      all.push(row);
    } else if (row.some(namesTotal) && amounts.some((column) => minorIn(row, column))) {
      const own = [part, all].find((some) => isSumOf(row, some));
      if (own) found.set(row, [...own]);
      part = [];
    }
  }
  return found;
}

export function apprenticesOf(given: SheetData) {
  const summed = withSumNamed(withJoinedHeadings(given, JOINED));
  const payroll = payrollIn(summed.rows);
  return { summed, payroll, paid: payroll ? apprenticesIn(payroll) : new Map<Row, number>() };
}

interface Apart {
  payroll: Payroll;
  /** The list as its reader has it, and as it was. */
  others: SheetData;
  rows: readonly Row[];
  paid: ReadonlyMap<Row, number>;
  /** What a total below has of them in it. */
  apartIn(total: Row): readonly Row[];
}

/** A payroll read by the rows of its other workers; null where nobody is an apprentice. */
function readApart(
  given: SheetData,
  read: (sheet: SheetData, apartMinor: number) => SheetData,
): Apart | null {
  const { summed, payroll, paid } = apprenticesOf(given);
  if (!payroll || !paid.size || paid.size === payroll.below.length) return null;
  const { headerRow } = payroll;
  const rows = given.rows.map((row, at) => (at > headerRow ? (summed.rows[at] ?? []) : row));
  const totals = toldInTotals(rows, payroll);
  const apartIn = (total: Row) => (totals.get(total) ?? []).filter((row) => paid.has(row));
  const withoutThem = (row: Row): Row => {
    const apart = apartIn(row);
    return apart.length
      ? Array.from(row, (cell, column) => {
          const [minor, apartMinor] = [minorIn(row, column), sumIn(apart, column)];
          return minor && apartMinor ? (minor - apartMinor) / 100 : cell;
        })
      : row;
  };
  const apartMinor = [...paid.values()].reduce((sum, minor) => sum + minor, 0);
  const others = read(
    { ...given, rows: rows.map((row) => (paid.has(row) ? [] : withoutThem(row))) },
    apartMinor,
  );
  return { payroll, others, rows, paid, apartIn };
}

/** With the apprentices and all totals where they stood. */
function putBack(
  { others, rows, paid, apartIn }: Apart,
  cellOf: (row: Row, column: number) => Cell,
): SheetData {
  const width = widthOf(others.rows);
  const cellsOf = (row: Row): Row => Array.from({ length: width }, (_, column) => cellOf(row, column));
  return {
    ...others,
    rows: others.rows.map((read, at) => {
      const row = rows[at] ?? [];
      if (paid.has(row)) return cellsOf(row);
      const apart = apartIn(row).map(cellsOf);
      // A reader may leave a total out.
      return apart.length && read.some(cellText)
        ? Array.from(read, (cell, column) => {
            const [minor, more] = [minorIn(read, column), sumIn(apart, column)];
            return (minor || minorIn(row, column)) && more ? (minor + more) / 100 : cell;
          })
        : read;
    }),
  };
}

/** A payroll with what is told below it; `apartMinor` is what its apprentices got. */
export function withApprenticesApart(
  given: SheetData,
  read: (sheet: SheetData, apartMinor: number) => SheetData,
): SheetData {
  const apart = readApart(given, read);
  if (!apart) return read(given, 0);
  const headings = apart.others.rows[apart.payroll.headerRow] ?? [];
  const width = widthOf(given.rows);
  return putBack(apart, (row, column) => {
    if (column < width) return row[column] ?? null;
    return cellText(headings[column]) === GROSS ? (apart.paid.get(row) ?? 0) / 100 : null;
  });
}

/** A payroll of apprentices: what they got is all that they cost; null where somebody else is paid. */
function withApprenticesAlone(given: SheetData): SheetData | null {
  const { summed, payroll, paid } = apprenticesOf(given);
  if (!payroll || !paid.size || paid.size < payroll.below.length) return null;
  const { headerRow, amounts, people } = payroll;
  const headings = Array.from(summed.rows[headerRow] ?? [], (heading, column) =>
    amounts.includes(column) || people.includes(column) ? WITHIN_WAGE : heading,
  );
  return withColumns({ ...summed, rows: summed.rows.with(headerRow, headings) }, headerRow, [
    { heading: 'Adı Soyadı', cellOf: (row) => nameIn(row, people) },
    { heading: WAGE_BESIDE_SHARES, cellOf: (row) => (paid.has(row) ? (paid.get(row) ?? 0) / 100 : null) },
  ]);
}

/** A payroll in the words of a book's reader, in which an apprentice costs what he got. */
export function withApprenticesPaid(given: SheetData, read: (sheet: SheetData) => SheetData): SheetData {
  const apart = readApart(given, read);
  if (!apart) return withApprenticesAlone(given) ?? read(given);
  const { payroll, others, rows, paid } = apart;
  const headings = others.rows[payroll.headerRow] ?? [];
  const ofWage = headings.findIndex((heading) => WHOLE_WAGES.includes(cellText(heading)));
  const another = others.rows.find(
    (_, at) => payroll.below.includes(rows[at] ?? []) && !paid.has(rows[at] ?? []),
  );
  const width = widthOf(given.rows);
  return putBack(apart, (row, column) => {
    if (column === ofWage) return (paid.get(row) ?? 0) / 100;
    if (column < width) return ofWage >= 0 && payroll.amounts.includes(column) ? null : (row[column] ?? null);
    const heading = cellText(headings[column]);
    if (heading === 'Adı Soyadı') return nameIn(row, payroll.people);
    return heading === 'Açıklama' ? (another?.[column] ?? null) : null;
  });
}
