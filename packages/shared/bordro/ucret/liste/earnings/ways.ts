// In which ways a list's headings allow its gross pay to be read.
import { namesExtra } from '../columns/extras.ts';
import { readAllowances, readOtherPayments } from '../columns/read-extras.ts';
import type { Amount } from '../columns/table.ts';
import { AGREED } from './gross-headings.ts';
import type { ListedPay, Way } from './listed-pay.ts';
import { FULL_MONTH } from './part-of-month.ts';
import { mayBePartOfPay } from './payment-headings.ts';
import { someOf } from './proofs.ts';

const MOST_ROUNDED = 0.98;

/** Those that the headings speak of, the likeliest first. */
export const waysByHeadings = (pay: ListedPay): Way[] =>
  pay.gross.flatMap(({ column, kind }): Way[] => {
    const way = pay.way(column, kind);
    const within = { ...way, holdsExtras: true };
    if (kind === 'total') return [standsApart(pay, column) ? way : within];
    if (kind === 'earned') return [way, within];
    return [way, within, { ...way, byDays: true }, { ...within, byDays: true }];
  });

/** What is paid on top stands beside a "total" that is a wage alone, or without it would be less than the least one. */
function standsApart({ table, extras, paid, kindOf }: ListedPay, total: number): boolean {
  const [listed, onTop] = [table.amounts(total), paid(extras)];
  const tells = (place: number) => onTop(place) > 0 && listed(place) > 0;
  const isAll = (column: number): boolean => {
    const heading = table.heading(column);
    const wage = table.amounts(column);
    const ofDays: Amount = (place) => Math.round(wage(place) * table.part(place));
    const ofDay: Amount = (place) => wage(place) * table.part(place) * FULL_MONTH;
    return (
      // "Maaş" makes all of it, too.
      (/^(maas|ucret)\b/.test(heading) && kindOf(column) !== null && table.agree(wage, listed, tells)) ||
      // As does an agreed one for somebody's days: "Temel Ücret, Ödenecek Brüt".
      (AGREED.test(heading) && table.agree(ofDays, listed, tells)) ||
      // So it does where a day's wage makes all of it.
      table.agree(ofDay, listed, tells, () => FULL_MONTH)
    );
  };
  return (
    table.filled().some((column) => column !== total && isAll(column)) ||
    table.places.some(
      (place) =>
        table.part(place) === 1 &&
        listed(place) >= table.leastWage &&
        listed(place) - onTop(place) < table.leastWage * MOST_ROUNDED,
    )
  );
}

/** With allowances, and where no sum was proven also with payments under any name. */
export function waysWithAllowances({ table, extras }: ListedPay, ways: readonly Way[], isProven: boolean) {
  const allowances = someOf(readAllowances(table)).filter((some) => some.length);
  // A total shows itself what it holds.
  const payments = isProven ? [] : someOf(readOtherPayments(table, mayBePartOfPay));
  const guesses = payments
    .filter((some) => some.length)
    .flatMap((some) => [...allowances, []].map((named) => [...named, ...some]));
  return ways
    .filter((way) => !way.holdsExtras)
    .flatMap((way): Way[] => [
      ...allowances.map((some) => ({ ...way, extras: [...extras, ...some] })),
      ...guesses.map((some) => ({ ...way, extras: [...extras, ...some], isGuess: true })),
    ]);
}

/** Whatever its heading, of such a column the premiums and the tax base may have been taken. */
export const waysUnnamed = ({ table, extras, kindOf }: ListedPay): Way[] =>
  table
    .filled()
    .filter((column) => kindOf(column) === null && !namesExtra(table.heading(column)))
    .map((column) => ({ column, kind: null, byDays: false, holdsExtras: true, extras }));
