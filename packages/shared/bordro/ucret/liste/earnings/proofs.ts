// The sums of a list that prove how its gross pay came about.
import { columnsOfExtras, type Extra, extraIn } from '../columns/extras.ts';
import { namesNoWage } from '../columns/headings.ts';
import { namesPaidOut } from '../columns/net-pay.ts';
import { readAllowances, readWagesInTotal } from '../columns/read-extras.ts';
import { type Amount, sumOf } from '../columns/table.ts';
import { areMonthly, MAY_HOLD_MORE } from './gross-columns.ts';
import { AGREED, isGrossHeading, kindOfGross, RAISED } from './gross-headings.ts';
import type { ListedPay, Way } from './listed-pay.ts';
import { isAgreed } from './measure.ts';
import { mayBeOnTop, mayBePaid } from './payment-headings.ts';

interface Proven extends Way {
  proof: 'days' | 'sum' | null;
}

const HALF_LIRA = 50;
/** So many columns between a wage and its total are tried in all their combinations. */
const MOST_PARTS = 7;
const TOTAL = /^(?!.*\b(net|isveren|maliyet|kesinti)\b).*\btoplam\b/;
const namesWage = (heading: string): boolean => isGrossHeading(heading) || AGREED.test(heading);

/** All of them first, then fewer, none at last. */
export const someOf = <Item>(items: readonly Item[]): Item[][] =>
  items
    .reduce<Item[][]>((found, item) => found.flatMap((part) => [[...part, item], part]), [[]])
    .sort((a, b) => b.length - a.length);

const someOfFew = (columns: readonly number[]): number[][] =>
  columns.length > MOST_PARTS ? [[...columns]] : someOf(columns);

/** A wage, or its share for somebody's days, with what is paid on top, as near as it comes to what is listed. */
const sumNear =
  (pay: ListedPay, wage: Amount, byDays: boolean, onTop: Amount, listed: Amount, slack: Amount): Amount =>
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
        const column = columnOfSum(pay, columns, from, byDays, some, isOfGross);
        if (column === undefined) continue;
        // A sum of agreed wages and bonuses makes nobody's days a month.
        const isOfMonth = !byDays && some.length > 0 && !isOfGross && pay.kindOf(from) === 'wage';
        if (isOfMonth && isAgreed(table, from))
          return { ...pay.way(from, 'wage'), byDays: true, extras: some, proof: 'sum' };
        const way = { ...pay.way(column, pay.kindOf(column)), proof: byDays ? 'days' : 'sum' } as const;
        return some.length ? { ...way, holdsExtras: true, extras: some } : way;
      }
  }
  return null;
}

/** Which column holds what comes of the wage in another. */
function columnOfSum(
  pay: ListedPay,
  columns: readonly number[],
  from: number,
  byDays: boolean,
  some: readonly Extra[],
  isOfGross: boolean,
): number | undefined {
  const { table, kindOf } = pay;
  const [wage, onTop] = [table.amounts(from), pay.paid(some)];
  const isShare = (place: number) => byDays && table.part(place) < 1;
  const tells = (place: number) => wage(place) > 0 && (onTop(place) > 0 || isShare(place));
  // A day's wage is rounded, too.
  const slack: Amount = (place) => (isShare(place) ? (table.staff[place]?.days ?? 1) : 1);
  const mayBeSum = (column: number) =>
    isOfGross ? kindOf(from) && kindOf(column) !== 'wage' : (kindOf(column) ?? kindOf(from));
  // Those that are known by their heading stand for their equals.
  const known = pay.gross.flatMap(({ column }) => (columns.includes(column) ? column : []));
  return [...known, ...columns].find((column) => {
    const listed = table.amounts(column);
    const sum = sumNear(pay, wage, byDays, onTop, listed, slack);
    return column !== from && mayBeSum(column) && table.agree(sum, listed, tells, slack);
  });
}

/**
 * "NÇ Tutar, HT Tutar, FM Tutar, Brüt", "Maaş, Yol, Brüt Ücret": what stands before the gross, under any name, makes all
 * of it.
 */
export function provenByAll(pay: ListedPay): Proven | null {
  const { table, extras } = pay;
  const bonuses = pay.paid(extras);
  for (const { column } of pay.gross)
    for (const some of someOfFew(partsBefore(pay, column)))
      for (const byDays of [false, true]) {
        const [wages, others] = [true, false].map((isWage) =>
          some.filter((one) => namesWage(table.heading(one)) === isWage),
        );
        const [wage, payments] = [table.sumIn(wages), table.sumIn(others)];
        const tells = (place: number) =>
          extras.length
            ? wage(place) + payments(place) > 0 && bonuses(place) > 0
            : wage(place) > 0 && payments(place) > 0;
        const listed = table.amounts(column);
        const sum = sumNear(pay, wage, byDays, sumOf([payments, bonuses]), listed, () => 1);
        if (!table.agree(sum, listed, tells)) continue;
        // Agreed wages and bonuses make nobody's days a month.
        const areAgreed =
          !byDays && some.some((one) => kindOfGross(table.heading(one)) === 'wage' && isAgreed(table, one));
        const way = { ...pay.way(column, 'total'), byDays: areAgreed, holdsExtras: true };
        return { ...way, proof: byDays ? 'days' : 'sum' };
      }
  return null;
}

/** What may make a column's gross pay; nothing where it names a wage of its own, or a bonus stands behind it. */
function partsBefore({ table, kindOf, extras }: ListedPay, column: number): number[] {
  const allowances = columnsOfExtras(readAllowances(table));
  const mayBePart = (one: number) =>
    allowances.includes(one) || namesWage(table.heading(one)) || mayBeOnTop(table.heading(one));
  const parts = table.filled().filter((one) => one < column && mayBePart(one));
  const heading = table.heading(column);
  const isSum =
    MAY_HOLD_MORE.includes(heading) ||
    (kindOf(column) === 'wage' && parts.some((one) => namesWage(table.heading(one))));
  return isSum && !RAISED.includes(heading) && extras.every((extra) => extra.column < column) ? parts : [];
}

/**
 * a day's or an hour's wage × their count = earned; else a full month's × somebody's hours or share ÷ those of the month =
 * earned
 */
export function provenByCount(pay: ListedPay, isRate: boolean): Proven | null {
  const { table } = pay;
  const columns = table.filled();
  for (const { column: from } of pay.wages)
    for (const counted of columns) {
      const [wage, count] = [table.amounts(from), table.amounts(counted)];
      if (counted === from || (isRate && areMonthly(table, wage))) continue;
      const most = Math.max(...table.places.map(count));
      const earned: Amount = (place) => Math.round((wage(place) * count(place)) / (isRate ? 100 : most));
      const tells = (place: number) =>
        isRate
          ? wage(place) > 100 && count(place) > 100
          : wage(place) > 0 && count(place) > 0 && count(place) < most;
      const column = columns.find(
        (one) =>
          ![from, counted].includes(one) &&
          (isRate || !namesPaidOut(table.heading(one))) &&
          table.agree(earned, table.amounts(one), tells, () => (isRate ? 1 : HALF_LIRA)),
      );
      if (column !== undefined) return { ...pay.way(column, 'earned'), proof: 'days' };
    }
  return null;
}

/** wage (× days ÷ 30) + whatever stands between it and a total, under any name = the total */
export function provenByParts(pay: ListedPay, earned: Way | null): Proven | null {
  const { table, extras } = pay;
  const starts = earned ? [earned] : pay.wages.toSorted((one, other) => other.column - one.column);
  const indemnities = table.sumIn(table.filled().filter((column) => namesNoWage(table.heading(column))));
  const isPayment = (column: number) =>
    mayBePaid(table.heading(column)) || extras.some((extra) => extra.column === column && !extra.hourShare);
  for (const total of table.filled().filter((column) => TOTAL.test(table.heading(column))))
    for (const { column: from, kind } of starts) {
      const between = table.filled().filter((one) => one > from && one < total && isPayment(one));
      for (const some of someOfFew(between))
        for (const byDays of [false, true]) {
          const [wage, onTop] = [table.amounts(from), table.sumIn(some)];
          const own: Amount = (place) => Math.round(wage(place) * (byDays ? table.part(place) : 1));
          const tells = (place: number) => wage(place) > 0 && onTop(place) > 0;
          if (!table.agree(sumOf([own, onTop, indemnities]), table.amounts(total), tells)) continue;
          // A bonus beside a total that doesn't hold it is paid, too.
          const beside = extras.filter(({ column }) => column < from || column > total);
          return {
            ...pay.way(from, kind),
            byDays: byDays || (kind === 'wage' && isAgreed(table, from)),
            extras: [...some.map(extraIn), ...beside],
            proof: beside.length ? null : 'days',
          };
        }
    }
  return null;
}
