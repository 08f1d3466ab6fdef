// A total that holds a wage and whatever stands between both, under any name.
import { namesNoWage } from '../headings.ts';
import { type Amount, sumOf } from '../table.ts';
import type { ListedPay, Way } from './listed-pay.ts';
import { isAgreed } from './measure.ts';
import { mayBePaid } from './payment-headings.ts';
import type { Proven } from './proven-by-sum.ts';
import { someOfFew } from './some-of.ts';

/**
 * Both words must stand whole: "toplam brut" passes, while "toplam kesinti" fails wherever the
 * barred word stands, since the lookahead scans the heading from its start.
 */
const TOTAL = /^(?!.*\b(net|isveren|maliyet|kesinti)\b).*\btoplam\b/;

/** wage (× days ÷ 30) + whatever stands between it and a total, under any name = the total */
export function provenByParts(pay: ListedPay, earned: Way | null): Proven | null {
  const { table, extras } = pay;
  // An earned column already proven is the only start. Otherwise the rightmost wage goes first,
  // and toSorted leaves the order of pay.wages as it was.
  const starts = earned ? [earned] : pay.wages.toSorted((one, other) => other.column - one.column);
  for (const total of columnsUnder(pay, (heading) => TOTAL.test(heading)))
    for (const { column: from, kind } of starts)
      for (const some of someOfFew(paymentsBetween(pay, from, total)))
        for (const byDays of [false, true]) {
          // The first match wins, so order matters: larger sets come before smaller ones, and the
          // whole wage before its days' share.
          if (!makesTotal(pay, from, byDays, some, total)) continue;
          // A bonus beside a total that doesn't hold it is paid, too.
          const beside = extras.filter(({ column }) => column < from || column > total);
          // With the wage in column 3 and the total in 6, an extra in column 8 is kept, but the
          // proof becomes null.
          return {
            column: from,
            kind,
            byDays: byDays || (kind === 'wage' && isAgreed(table, from)),
            holdsExtras: false,
            extras: [...some.map((column) => ({ column, hourShare: null, inHours: false })), ...beside],
            proof: beside.length ? null : 'days',
          };
        }
  return null;
}

const columnsUnder = ({ table }: ListedPay, isNamed: (heading: string) => boolean): number[] =>
  table.filled().filter((column) => isNamed(table.headings[column] ?? ''));

const paymentsBetween = ({ table, extras }: ListedPay, from: number, total: number): number[] =>
  table
    .filled()
    .filter(
      (column) =>
        column > from &&
        column < total &&
        (mayBePaid(table.headings[column] ?? '') ||
          extras.some((extra) => extra.column === column && !extra.hourShare)),
    );

/**
 * A wage of 30,000 with a part of 0.5 and 2,000 on top must be listed as 17,000, plus indemnities.
 */
function makesTotal(pay: ListedPay, from: number, byDays: boolean, some: readonly number[], total: number) {
  const { table } = pay;
  const amountsOf = (columns: readonly number[]) => sumOf(columns.map((column) => table.amounts(column)));
  const [wage, onTop] = [table.amounts(from), amountsOf(some)];
  const own: Amount = (place) => Math.round(wage(place) * (byDays ? table.part(place) : 1));
  // Taken from the whole table, not just from between wage and total.
  const indemnities = amountsOf(columnsUnder(pay, namesNoWage));
  // A row without anything on top can't show that these columns belong to the total.
  const tells = (place: number) => wage(place) > 0 && onTop(place) > 0;
  return table.agree(sumOf([own, onTop, indemnities]), table.amounts(total), tells);
}
