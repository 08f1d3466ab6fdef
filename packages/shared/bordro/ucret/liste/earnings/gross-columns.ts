// Which of a list's columns may hold the month's gross pay: headings name them, and their amounts refuse some.
import { type Amount, type StaffTable, sumOf } from '../columns/table.ts';
import { type GrossColumn, kindOfGross, namedGross } from './gross-headings.ts';
import { FULL_MONTH } from './part-of-month.ts';
import { COST, NO_MONEY } from './payment-headings.ts';

const SHORTEST_MONTH = 28;
const LONGEST_MONTH = 31;
/** Those that don't name a contract's wage. */
export const MAY_HOLD_MORE = ['brut', 'brut tutar', 'brut kazanc'];

/** Nobody has less than a month's minimum wage. */
export const areMonthly = ({ leastWage, places }: StaffTable, wage: Amount): boolean =>
  leastWage > 0 && places.every((place) => wage(place) >= leastWage);

/** The surest first. */
export function grossColumns(table: StaffTable): GrossColumn[] {
  const named = namedGross(table.headings).filter(
    ({ column, kind }) => kind !== 'total' || !isMoreThanPay(table, table.amounts(column)),
  );
  const earned = named.filter(({ kind }) => kind === 'earned').map(({ column }) => table.amounts(column));
  const totals = named.filter(
    ({ column }) =>
      MAY_HOLD_MORE.includes(table.headings[column] ?? '') &&
      earned.some((less) => holdsMore(table, table.amounts(column), less)),
  );
  return [
    ...totals.map(({ column }) => ({ column, kind: 'total' as const })),
    ...named.filter((one) => !totals.includes(one)),
  ];
}

/** A total with the employer's share, or of several months. */
function isMoreThanPay(table: StaffTable, total: Amount): boolean {
  const amountsUnder = (isMeant: (heading: string) => boolean) =>
    table.headings.flatMap((heading, column) => (isMeant(heading) ? [table.amounts(column)] : []));
  const costs = sumOf(amountsUnder((heading) => COST.test(heading)));
  const money = amountsUnder((heading) => !kindOfGross(heading) && !NO_MONEY.test(heading));
  return namedGross(table.headings).some(({ column, kind }) => {
    if (kind === 'total') return false;
    const wage = table.amounts(column);
    return (
      (areMonthly(table, wage) &&
        (isUnexplained(table, wage, total, money) || isOfMonths(table, wage, total))) ||
      isRunningSum(table, wage, total) ||
      table.agree(sumOf([wage, costs]), total, (place) => costs(place) > 0)
    );
  });
}

/** Nothing in the list makes so much of a wage. */
const isUnexplained = ({ places }: StaffTable, wage: Amount, total: Amount, money: readonly Amount[]) =>
  places.every(
    (place) =>
      total(place) >= wage(place) * 2 &&
      money.reduce((sum, amount) => sum + (amount(place) || 0), wage(place)) < total(place) - 1,
  );

function isOfMonths({ places }: StaffTable, wage: Amount, total: Amount): boolean {
  const months = places.map((place) => total(place) / wage(place));
  return months.every((one) => Number.isInteger(one) && one > 1) && Math.max(...months) > 2;
}

/** Of all people so far. */
function isRunningSum({ places }: StaffTable, wage: Amount, total: Amount): boolean {
  let sum = 0;
  return (
    places.length > 1 &&
    places.every((place) => {
      sum += wage(place);
      return Math.abs(total(place) - sum) <= 1;
    })
  );
}

/** What is more than the earnings, and no month's wage of which they are the days' share, holds what was paid on top. */
function holdsMore(table: StaffTable, more: Amount, less: Amount): boolean {
  const isShare = (place: number) => {
    const days = table.staff[place]?.days ?? FULL_MONTH;
    const share = (more(place) * days) / less(place);
    // Of 31 days with five missing 26 bear premiums, and 25 of 30 are paid.
    const missed = more(place) * (days - (table.monthLength - FULL_MONTH));
    return (
      (days < FULL_MONTH && share > SHORTEST_MONTH - 0.1 && share < LONGEST_MONTH + 0.1) ||
      Math.abs(missed - less(place) * FULL_MONTH) <= FULL_MONTH
    );
  };
  const higher = table.places.filter((place) => more(place) > less(place) + 1);
  return (
    table.some(less) &&
    higher.length > 0 &&
    !higher.some(isShare) &&
    table.places.every((place) => more(place) >= less(place) - 1)
  );
}
