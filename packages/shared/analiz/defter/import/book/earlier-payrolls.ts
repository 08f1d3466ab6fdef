// What January pays for December's staff is no part of January's payroll, whichever of them comes first.
import { monthOf } from '../../../../dates/months.ts';
import { monthPaidFor } from '../days/month-told.ts';
import { nameKey } from '../judged/unclear-entries.ts';
import { premiumBySum } from '../payroll/support-taken-off.ts';
import { type DutiesByMonth, taxesPaidOf } from '../payroll/taxes-paid.ts';
import { type ListedEntry, textOf } from './listed-entries.ts';
import { isOwedLater, isPaidToStaff, monthOfWages } from './paid-payrolls.ts';

const monthsOf = (entries: Iterable<ListedEntry>): string[] =>
  Array.from(entries, ({ entryDate }) => monthOf(entryDate)).sort();

/**
 * Which of the book's payments are for a month before those of a new payroll: by their words or their day, where the book has had
 * payrolls up to that month. Else the new payroll's own premiums and taxes may have been paid at once.
 */
export function paidForEarlier(
  money: readonly ListedEntry[],
  payroll: readonly ListedEntry[],
  ofBook: Iterable<ListedEntry>,
  duties: DutiesByMonth = {},
): Set<ListedEntry> {
  const [[first], [since]] = [monthsOf(payroll), monthsOf(ofBook)];
  if (!first) return new Set();
  const calledIn = (entry: ListedEntry) => `${monthOf(entry.entryDate)} ${nameKey(textOf(entry))}`;
  const isPaidAtOnce = (entry: ListedEntry) => {
    const ofMonths = new Set([entry]);
    return (
      premiumBySum(entry, payroll, duties, ofMonths) !== null ||
      taxesPaidOf([entry], payroll, payroll, duties, ofMonths).size > 0
    );
  };
  const isBefore = (entry: ListedEntry) => {
    const isLater = isOwedLater(entry);
    const month = monthOfWages(entry);
    if (month >= first || !(isLater || isPaidToStaff(entry, payroll))) return false;
    const isKnown = since !== undefined && since <= month;
    // Who is paid by the week has more than one payment in a month.
    if (!isLater) return isKnown && money.filter((other) => calledIn(other) === calledIn(entry)).length === 1;
    const isNamed = monthPaidFor(entry) !== null;
    return (isNamed && isKnown) || ((isNamed || isKnown) && !isPaidAtOnce(entry));
  };
  return new Set(money.filter(isBefore));
}
