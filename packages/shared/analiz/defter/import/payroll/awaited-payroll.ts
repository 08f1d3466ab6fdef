// A bank's statement or a month's summary may always be loaded before the payroll of its month.
import { addMonths, monthOf } from '../../../../dates/months.ts';
import type { ListedEntry } from '../book/listed-entries.ts';
import { payrollIn } from '../book/paid-payrolls.ts';

/** The wages of a month without a payroll whose payroll is still to come: that of the month before came after the same list, too. */
export function ofAwaitedPayroll<Entry extends ListedEntry>(
  wages: readonly Entry[],
  listed: readonly ListedEntry[],
  ofSameList: ReadonlySet<ListedEntry>,
): Entry[] {
  const payroll = wages.length ? [...payrollIn(listed.filter((entry) => !ofSameList.has(entry)))] : [];
  const cameIn = (month: string, some: Iterable<ListedEntry>) =>
    Array.from(some)
      .filter(({ entryDate }) => monthOf(entryDate) === month)
      .map(({ createdAt = '' }) => createdAt)
      .sort();
  return wages.filter(({ entryDate }) => {
    const before = addMonths(monthOf(entryDate), -1);
    const [list, [first = '']] = [cameIn(before, ofSameList), cameIn(before, payroll)];
    return first > (list.at(-1) ?? first);
  });
}
