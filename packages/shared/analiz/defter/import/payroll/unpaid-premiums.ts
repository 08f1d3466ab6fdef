// Premiums that were never paid, or only in part: whatever the year's payrolls say, they are no cost of it (5510 sayılı Kanun md. 88).
import { payDayOf } from '../../../../dates/due-day.ts';
import { addMonths, monthEnd, monthOf } from '../../../../dates/months.ts';
import { formatMonth } from '../../../../text/dates.ts';
import { formatMoneyMinor } from '../../../../text/display.ts';
import type { ListedEntry } from '../book/listed-entries.ts';
import { payrollIn } from '../book/paid-payrolls.ts';
import {
  type BooksOfYears,
  type DuesOf,
  deductsPremiumOf,
  type IsShown,
  LAW,
  type PremiumPaid,
  premiumIn,
  ROUNDED,
  withMonths,
} from './late-premiums.ts';

interface UnpaidPremium {
  month: string;
  unpaidMinor: number;
}

const sumOf = (entries: readonly ListedEntry[]): number =>
  entries.reduce((sum, { amountMinor }) => sum + amountMinor, 0);

const workersOf = (payroll: readonly ListedEntry[]): string =>
  payroll
    .map(({ counterparty, description }) => `${counterparty} ${description}`)
    .sort()
    .join();

/** The last day on which a month's premium may be paid in time. */
const lastDayOf = (month: string): string => payDayOf(monthEnd(addMonths(month, 1)));

/**
 * What the lists that showed the payments of the months before don't show as paid for a year's wages. The premium that was last paid
 * in whole, also that of the year before, proves how much another one is; without one nobody knows how else it may be paid.
 */
export function unpaidPremiumsOf<Entry extends ListedEntry>(
  leftOut: readonly PremiumPaid[],
  { before, own, after }: BooksOfYears<Entry>,
  today: string,
  duesOf: DuesOf,
  isShown: IsShown,
): UnpaidPremium[] {
  const yearBefore = before();
  const inBooks = [...yearBefore, ...own, ...after];
  const payroll = payrollIn(inBooks);
  const wages = Map.groupBy(payroll, ({ entryDate }) => monthOf(entryDate));
  const written = inBooks.flatMap((entry) => (payroll.has(entry) ? [] : (premiumIn(entry) ?? [])));
  const each = [
    ...new Map([...leftOut, ...written].map((one) => [`${one.paidOn} ${one.paidMinor}`, one])).values(),
  ];
  const duesIn = (month: string) => duesOf(month, wages.get(month) ?? []);
  // What proves no month is a part of the last one's.
  const payments = Map.groupBy(
    withMonths(each, duesIn, isShown),
    ({ month, paidOn }) => month ?? addMonths(monthOf(paidOn), -1),
  );
  const isOver = (month: string) => {
    const last = lastDayOf(month);
    return (
      isShown(addMonths(month, 1)) &&
      today > last &&
      (isShown(monthOf(last)) || today > monthEnd(monthOf(last)))
    );
  };
  const monthsIn = (entries: readonly Entry[]) => new Set(entries.map(({ entryDate }) => monthOf(entryDate)));
  const ownMonths = monthsIn(own);
  const months = [...monthsIn(yearBefore), ...ownMonths].toSorted();
  const paidFor = (month: string) =>
    (payments.get(month) ?? []).reduce((sum, { paidMinor }) => sum + paidMinor, 0);
  const provenIn = (month: string) => {
    const [ofMonth, dues, paid] = [wages.get(month) ?? [], duesIn(month), paidFor(month)];
    return dues.some((due) => Math.abs(due - paid) <= ROUNDED)
      ? { paid, wages: sumOf(ofMonth), workers: workersOf(ofMonth), dues }
      : null;
  };
  // What was paid later for the same workers proves the first months, too.
  let proven = months.map(provenIn).find(Boolean);
  let hasPaid = false;
  const unpaid: UnpaidPremium[] = [];
  for (const month of months) {
    const now = provenIn(month);
    proven = now ?? proven;
    hasPaid ||= now !== null;
    if (now) continue;
    const [ofMonth, dues, paid] = [wages.get(month) ?? [], duesIn(month), paidFor(month)];
    if (!proven || !dues.length || !ownMonths.has(month)) continue;
    if (!hasPaid && workersOf(ofMonth) !== proven.workers) continue;
    const { wages: wagesPaid, dues: duesPaid, paid: lastPaid } = proven;
    const isPaid = (one: number) => Math.abs(one - lastPaid) <= ROUNDED;
    // A new year may have other reliefs of the same kind.
    const alike = duesPaid.length === dues.length ? dues.filter((_, at) => isPaid(duesPaid[at] ?? 0)) : dues;
    const expected = (lastPaid * sumOf(ofMonth)) / wagesPaid;
    const due = alike.reduce((best, one) =>
      Math.abs(one - expected) < Math.abs(best - expected) ? one : best,
    );
    // A little less may be due for an apprentice or somebody retired who wasn't there before.
    const isPart = paid > 0 && workersOf(ofMonth) === proven.workers;
    if (paid < due && (!paid || isPart) && isOver(month) && deductsPremiumOf({ month }, own))
      unpaid.push({ month, unpaidMinor: due - paid });
  }
  return unpaid;
}

export const neverPaid = (unpaid: readonly UnpaidPremium[]): string[] =>
  unpaid.length
    ? [
        `Ödendiği hiçbir listede görünmeyen SGK primi ücretlerle kazançtan düşülmüş: ${unpaid
          .map(({ month, unpaidMinor }) => `${formatMonth(month)} ${formatMoneyMinor(unpaidMinor)}`)
          .join(
            ', ',
          )}. ${LAW} Ödenmediyse o ayın ücret kaydını iptal edip ödenmeyen prim kadarını kanunen kabul edilmeyen gider türüyle ayrı ekleyin; başka bir hesaptan ödendiyse bir şey yapmayın.`,
      ]
    : [];
