// Which columns of a staff list make up the month's gross pay. Its own sums decide, headings only where none does.
import type { Row } from '../../../../sheets/sheet.ts';
import type { Amount, StaffTable } from '../columns/table.ts';
import { type Borne, borneByTaxes, bySurety } from './borne-by-taxes.ts';
import { grossColumns } from './gross-columns.ts';
import { RAISED } from './gross-headings.ts';
import { ListedPay, type Way } from './listed-pay.ts';
import { isAgreed, mayBeAgreed, measureOf, ROUND_WAGE } from './measure.ts';
import { provenByAll, provenByCount, provenByParts, provenBySum } from './proofs.ts';
import { waysByHeadings, waysUnnamed, waysWithAllowances } from './ways.ts';

export interface Earnings extends Way {
  /** Shown by the tax base, by the days' share of the wage, or only by the sum of the wage and what comes with it. */
  proof: 'tax' | 'days' | 'sum' | null;
  /** Of the people of whom the sums tell. */
  gross: Amount;
  monthlyWage(row: Row, days: number | null): number;
  /** Its amounts show that whoever worked a part of the month has the pay of his days. */
  isOfDays: boolean;
  /** What somebody is paid of a full month's wage for his days. */
  payOfDays(row: Row, wage: number, days: number | null): number;
}

/** So many ways to add allowances are held against all that a list tells. */
const MOST_WITH_ALLOWANCES = 3;

interface Tried extends Borne {
  way: Way;
}

/** All ways to read the gross pay of a month, the likeliest first; none without a column of wages. */
export function readEarnings(table: StaffTable): Earnings[] {
  const columns = grossColumns(table);
  const gross = columns.filter(({ column }) => table.some(table.amounts(column)));
  const [first] = gross.length ? gross : columns;
  if (!first) return [];
  const pay = new ListedPay(table, gross);
  const ways = waysByHeadings(pay);
  const [byHeading = pay.way(first.column, first.kind)] = ways;
  const { proven, isWhole, isOfDays } = provenIn(pay);
  // A sum of the wage and its days says nothing of what a total holds beside them.
  const likely = proven && (isWhole || byHeading.kind !== 'total') ? proven : byHeading;
  const withAllowances = waysWithAllowances(pay, ways, proven !== null);
  const tried = [likely, ...ways, ...withAllowances, ...waysUnnamed(pay)].map(
    (way): Tried => ({ way, ...borneByTaxes(pay, way) }),
  );
  const most = mostBorne(table, tried);
  const byTax = most.people > 0 && !most.others;
  // A pensioner or a disabled employee of whom the list says nothing has another base than his colleagues.
  const way = byTax || most.people > 1 ? most.way : likely;
  const proof: Earnings['proof'] = byTax ? 'tax' : way === proven ? proven.proof : null;
  const isMonthly = !proof && holdsMonths(table, way);
  const likeliest = tried
    .filter((one) => withAllowances.includes(one.way))
    .sort(bySurety)
    .slice(0, MOST_WITH_ALLOWANCES);
  const others = [...ways, ...likeliest.map((one) => one.way)].filter(
    (one) =>
      one !== way && !(isMonthly && one.column === way.column && !one.byDays && areAgreed(table, way.column)),
  );
  const isShown =
    (way === proven && isOfDays) ||
    (!proof && measureOf(table, way.column) === 'days' && !mayBeAgreed(table, way.column));
  return [
    { ...way, byDays: way.byDays || isMonthly, proof },
    ...others.map((one) => ({ ...one, proof: null })),
  ].map((one) => ({
    ...one,
    gross: pay.amountOf(one),
    monthlyWage: pay.monthlyWage,
    payOfDays: pay.payOfDays,
    isOfDays: isShown && one.column === way.column && !one.byDays,
  }));
}

/** What the list's own sums prove, and whether they hold all that it pays. */
function provenIn(pay: ListedPay) {
  const bySum = provenBySum(pay) ?? provenByAll(pay);
  const byCount = bySum ? null : (provenByCount(pay, true) ?? provenByCount(pay, false));
  const byParts = bySum?.holdsExtras ? null : provenByParts(pay, byCount);
  return {
    proven: byParts ?? byCount ?? bySum,
    isWhole: Boolean(byParts ?? bySum?.holdsExtras),
    isOfDays: !byParts && bySum?.proof === 'days',
  };
}

/** The way that the list's taxes and premiums bear out best. */
function mostBorne(table: StaffTable, tried: readonly Tried[]): Tried {
  // The premiums' base is the gross only of whoever stays between its bounds: it must be so of everybody.
  const mayBeMost = ({ way, people, others }: Tried) =>
    way.isGuess ? people === table.staff.length : !others || !/matrah$/.test(table.heading(way.column));
  return tried.reduce((best, one) => (bySurety(one, best) < 0 && mayBeMost(one) ? one : best));
}

/** Whether whoever worked a part of the month stands there with the wage of all of it. */
function holdsMonths(table: StaffTable, { column, kind }: Way): boolean {
  return (
    kind === 'wage' &&
    table.places.some((place) => table.part(place) < 1) &&
    // Where nobody has a full month's days, those that are counted are days of work.
    table.staff.some(({ isCounted }, place) => !isCounted || table.part(place) === 1) &&
    (RAISED.includes(table.heading(column)) || isAgreed(table, column))
  );
}

/**
 * Beside agreed wages stands the net pay of a whole month, too: it doesn't show that they are those of the days. Of amounts
 * in kuruş it does.
 */
function areAgreed(table: StaffTable, column: number): boolean {
  const isRound = (wage: number) => wage > 0 && (wage % ROUND_WAGE === 0 || wage === table.leastWage);
  return (
    !table.staff.some(({ isCounted }) => isCounted) &&
    table.places.some((place) => table.part(place) < 1 && isRound(table.amounts(column)(place)))
  );
}
