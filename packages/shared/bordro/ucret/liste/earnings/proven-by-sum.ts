// The sums of a list that make its gross pay of a wage and what was paid on top.
import { columnsOfExtras, type Extra, readAllowances, readWagesInTotal } from '../extras.ts';
import { type Amount, sumOf } from '../table.ts';
import { MAY_HOLD_MORE } from './gross-columns.ts';
import { AGREED, isGrossHeading, kindOfGross, RAISED } from './gross-headings.ts';
import type { ListedPay, Way } from './listed-pay.ts';
import { isAgreed } from './measure.ts';
import { mayBeOnTop } from './payment-headings.ts';
import { someOf, someOfFew } from './some-of.ts';

export interface Proven extends Way {
  proof: 'days' | 'sum' | null;
}

interface Parts {
  wage: Amount;
  /** Only the days' share of it is paid. */
  byDays: boolean;
  onTop: Amount;
}

/** What the parts come to, as near as somebody's days may bring it to what is listed. */
const sumNear =
  (pay: ListedPay, { wage, byDays, onTop }: Parts, listed: Amount, slack: Amount): Amount =>
  (place) => {
    const shares = byDays ? pay.sharesFor(place, wage(place), listed(place)) : [1];
    const sums = shares.map((share) => Math.round(wage(place) * share) + onTop(place));
    return sums.find((sum) => Math.abs(sum - listed(place)) <= slack(place)) ?? sums[0] ?? 0;
  };

/** wage × days ÷ 30 = earned; with what was paid on top = total */
export function provenBySum(pay: ListedPay): Proven | null {
  const { table, extras } = pay;
  const columns = table.filled().filter((column) => !extras.some((extra) => extra.column === column));
  const inTotal = readWagesInTotal(table);
  for (const some of someOf([...extras, ...inTotal])) {
    // The old wage and its raise come to the new one.
    const isOfGross = some.some((extra) => inTotal.includes(extra));
    for (const byDays of [false, true])
      for (const from of columns) {
        const column = columnOfSum(pay, columns, from, { byDays, some, isOfGross });
        if (column === undefined) continue;
        // A sum of agreed wages and bonuses makes nobody's days a month.
        const isOfMonth = !byDays && some.length > 0 && !isOfGross && pay.kindOf(from) === 'wage';
        if (isOfMonth && isAgreed(table, from))
          return { column: from, kind: 'wage', byDays: true, holdsExtras: false, extras: some, proof: 'sum' };
        return {
          column,
          kind: pay.kindOf(column),
          byDays: false,
          holdsExtras: some.length > 0,
          extras: some.length ? some : extras,
          proof: byDays ? 'days' : 'sum',
        };
      }
  }
  return null;
}

/** Which column holds what comes of the wage in another. */
function columnOfSum(
  pay: ListedPay,
  columns: readonly number[],
  from: number,
  { byDays, some, isOfGross }: { byDays: boolean; some: readonly Extra[]; isOfGross: boolean },
): number | undefined {
  const { table } = pay;
  const [wage, onTop] = [table.amounts(from), pay.paid(some)];
  const isShare = (place: number) => byDays && table.part(place) < 1;
  const tells = (place: number) => wage(place) > 0 && (onTop(place) > 0 || isShare(place));
  // A day's wage is rounded, too.
  const slack: Amount = (place) => (isShare(place) ? (table.staff[place]?.days ?? 1) : 1);
  const isGross = (column: number) => pay.kindOf(column) !== null;
  // Those that are known by their heading stand for their equals.
  const known = pay.gross.flatMap(({ column }) => (columns.includes(column) ? column : []));
  return [...known, ...columns].find((column) => {
    const listed = table.amounts(column);
    const mayBeSum = isOfGross
      ? isGross(from) && pay.kindOf(column) !== 'wage'
      : isGross(column) || isGross(from);
    return (
      column !== from &&
      mayBeSum &&
      table.agree(sumNear(pay, { wage, byDays, onTop }, listed, slack), listed, tells, slack)
    );
  });
}

const namesWage = (heading: string): boolean => isGrossHeading(heading) || AGREED.test(heading);

/**
 * "NÇ Tutar, HT Tutar, FM Tutar, Brüt", "Maaş, Yol, Brüt Ücret": what stands before the gross, under any name, makes all
 * of it.
 */
export function provenByAll(pay: ListedPay): Proven | null {
  const { table, extras } = pay;
  const headingOf = (column: number) => table.headings[column] ?? '';
  for (const { column } of pay.gross)
    for (const some of someOfFew(partsBefore(pay, column)))
      for (const byDays of [false, true]) {
        const sumUnder = (isWage: boolean) =>
          sumOf(some.flatMap((one) => (namesWage(headingOf(one)) === isWage ? [table.amounts(one)] : [])));
        const [wage, payments, bonuses] = [sumUnder(true), sumUnder(false), pay.paid(extras)];
        const tells = (place: number) =>
          extras.length
            ? wage(place) + payments(place) > 0 && bonuses(place) > 0
            : wage(place) > 0 && payments(place) > 0;
        const parts = { wage, byDays, onTop: sumOf([payments, bonuses]) };
        const listed = table.amounts(column);
        if (
          !table.agree(
            sumNear(pay, parts, listed, () => 1),
            listed,
            tells,
          )
        )
          continue;
        // Agreed wages and bonuses make nobody's days a month.
        const areAgreed =
          !byDays && some.some((one) => kindOfGross(headingOf(one)) === 'wage' && isAgreed(table, one));
        return {
          column,
          kind: 'total',
          byDays: areAgreed,
          holdsExtras: true,
          extras,
          proof: byDays ? 'days' : 'sum',
        };
      }
  return null;
}

/** What may make a column's gross pay; nothing where it names a wage of its own, or a bonus stands behind it. */
function partsBefore({ table, gross, extras }: ListedPay, column: number): number[] {
  const headingOf = (one: number) => table.headings[one] ?? '';
  const allowances = columnsOfExtras(readAllowances(table));
  const parts = table
    .filled()
    .filter(
      (one) =>
        one < column && (allowances.includes(one) || namesWage(headingOf(one)) || mayBeOnTop(headingOf(one))),
    );
  const heading = headingOf(column);
  const isWage = gross.some((one) => one.column === column && one.kind === 'wage');
  const isSum = MAY_HOLD_MORE.includes(heading) || (isWage && parts.some((one) => namesWage(headingOf(one))));
  return isSum && !RAISED.includes(heading) && extras.every((extra) => extra.column < column) ? parts : [];
}
