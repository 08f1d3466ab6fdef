// The sums of a list that make somebody's pay of a rate, or of a full month's wage, and a count of days or hours.
import { namesPaidOut } from '../own-sums.ts';
import type { Amount } from '../table.ts';
import { areMonthly } from './gross-columns.ts';
import type { ListedPay } from './listed-pay.ts';
import type { Proven } from './proven-by-sum.ts';

const HALF_LIRA = 50;

const earnedIn = (column: number, { extras }: ListedPay): Proven => ({
  column,
  kind: 'earned',
  byDays: false,
  holdsExtras: false,
  extras,
  proof: 'days',
});

/** a day's or an hour's wage × their count = earned */
export function provenByCount(pay: ListedPay): Proven | null {
  const { table } = pay;
  const columns = table.filled();
  for (const { column: from } of pay.wages) {
    const rate = table.amounts(from);
    if (areMonthly(table, rate)) continue;
    for (const counted of columns) {
      const count = table.amounts(counted);
      const earned: Amount = (place) => Math.round((rate(place) * count(place)) / 100);
      const tells = (place: number) => rate(place) > 100 && count(place) > 100;
      const column = columns.find(
        (one) => new Set([from, counted, one]).size === 3 && table.agree(earned, table.amounts(one), tells),
      );
      if (column !== undefined) return earnedIn(column, pay);
    }
  }
  return null;
}

/** wage × somebody's hours or share ÷ those of a full month = earned */
export function provenByShare(pay: ListedPay): Proven | null {
  const { table } = pay;
  const columns = table.filled();
  for (const { column: from } of pay.wages)
    for (const counted of columns) {
      const [wage, count] = [table.amounts(from), table.amounts(counted)];
      const most = Math.max(...table.places.map(count));
      if (counted === from || !(most > 0) || table.places.every((place) => count(place) === most)) continue;
      const earned: Amount = (place) => Math.round((wage(place) * count(place)) / most);
      const tells = (place: number) => wage(place) > 0 && count(place) > 0 && count(place) < most;
      const column = columns.find(
        (one) =>
          one !== from &&
          one !== counted &&
          !namesPaidOut(table.headings[one] ?? '') &&
          table.agree(earned, table.amounts(one), tells, () => HALF_LIRA),
      );
      if (column !== undefined) return earnedIn(column, pay);
    }
  return null;
}
