// Cells of a staff list that hold more or less than the payroll takes them for, as it must read them.
import { readNumber } from '../../../sheets/list-cells.ts';
import { type Cell, cellText, type Row } from '../../../sheets/sheet.ts';
import { isGrossHeading, isTotalGrossHeading } from './earnings.ts';
import { namesExtra } from './extras.ts';
import type { Layout } from './layout.ts';
import { minorIn } from './table.ts';

const LONGEST_MONTH = 31;

/** Days of rest that are paid, too, beside the days of work. */
const PAID_REST =
  /^((h|hafta|genel|resmi|ulusal bayram|bayram)( genel)? tatili?|ubgt|((yillik|ucretli|mazeret) )+izin(li)?)( gun)?$/;

const countIn = (cell: Cell): number => readNumber(cell).value?.toNumber() ?? 0;

/** "30 gün" is a count; work of 22 days with 8 of paid rest makes 30 premium days. */
function premiumDays({ headings, columns }: Layout, rows: readonly Row[]) {
  const { days = -1 } = columns;
  const plain = (row: Row) => {
    const cell = row[days] ?? null;
    return typeof cell === 'string' ? cell.replace(/\s*gün$/i, '') : cell;
  };
  const rest = headings.flatMap((heading, column) => (PAID_REST.test(heading) ? [column] : []));
  const all = (row: Row) =>
    rest.reduce((sum, column) => sum + countIn(row[column] ?? null), countIn(plain(row)));
  const people = rows.filter((row) => countIn(plain(row)) > 0 && countIn(plain(row)) <= LONGEST_MONTH);
  // Premium days hold the rest already, and beside them it makes more than a month; amounts do so, too.
  const isApart =
    rest.length > 0 &&
    people.length > 0 &&
    people.every((row) => Number.isInteger(all(row)) && all(row) <= LONGEST_MONTH);
  return {
    rest: isApart ? rest : [],
    daysOf: (row: Row): Cell => (isApart && countIn(plain(row)) > 0 ? all(row) : plain(row)),
  };
}

const INDEMNITY = /^(brut )?(kidem|ihbar|kidem ihbar|ihbar kidem) taz(minati?)?( tutar| odeme)?$/;
export const namesIndemnity = (heading: string): boolean => INDEMNITY.test(heading);

/** What is paid for the end of a contract is no wage, though a list's total may hold it. */
function totalsWithout({ headings }: Layout): (row: Row) => ReadonlyMap<number, number> {
  const columnsOf = (isNamed: (heading: string) => boolean) =>
    headings.flatMap((heading, column) => (isNamed(heading) ? [column] : []));
  const indemnities = columnsOf(namesIndemnity);
  const totals = columnsOf(isTotalGrossHeading);
  const wages = columnsOf((heading) => isGrossHeading(heading) && !isTotalGrossHeading(heading));
  const extras = columnsOf(namesExtra);
  const sumIn = (row: Row, columns: readonly number[]) =>
    columns.reduce((sum, column) => sum + (minorIn(row[column]) || 0), 0);
  return (row) => {
    const paid = sumIn(row, indemnities);
    const wage = Math.max(0, ...wages.map((column) => minorIn(row[column]) || 0));
    const least = paid + wage + sumIn(row, extras);
    return new Map(
      totals.flatMap((column) => {
        const total = minorIn(row[column]) || 0;
        return paid > 0 && total >= least ? [[column, (total - paid) / 100] as const] : [];
      }),
    );
  };
}

/** The rows as the payroll must take them, and the further columns that were read for it. */
export function correctedRows(rows: readonly Row[], layout: Layout): { rows: Row[]; read: number[] } {
  const { headerRow, headings, columns } = layout;
  const { rest, daysOf } = premiumDays(layout, rows.slice(headerRow + 1));
  const totalsOf = totalsWithout(layout);
  const corrected = rows.map((row, index) => {
    if (index <= headerRow) return row;
    const totals = totalsOf(row);
    return row.map(
      (cell, at) => totals.get(at) ?? (at === columns.days && cellText(cell) ? daysOf(row) : cell),
    );
  });
  const indemnities = headings.flatMap((heading, column) => (namesIndemnity(heading) ? [column] : []));
  return { rows: corrected, read: [...rest, ...indemnities] };
}
