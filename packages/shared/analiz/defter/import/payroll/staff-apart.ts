// A day's or a month's costs may stand in a column each, what the staff got in one of them: beside a payroll each is told apart, since only
// that one pays it.
import { SPENDING_KINDS } from '../../entries.ts';
import { categoryOf } from '../again/typed-entries.ts';
import type { ListedEntry } from '../book/listed-entries.ts';
import { isPaidToStaff, payrollIn } from '../book/paid-payrolls.ts';
import { withPlaces } from '../doubts.ts';
import type { ImportedEntry } from '../imported-rows.ts';
import type { BookList } from '../list/book-list.ts';
import { partsOf } from '../rows/parted-entries.ts';

/** Also "Ali" above what he got. */
const isOfStaff = (entry: ImportedEntry, payroll: readonly ListedEntry[]): boolean =>
  categoryOf(entry) === 'sgk' || isPaidToStaff(entry, payroll);

export function withStaffApart(list: BookList, entries: readonly ImportedEntry[]): ImportedEntry[] {
  const { kinds, listed = [], ofSameList } = list;
  const isOfOther = (entry: (typeof listed)[number]) => !ofSameList?.has(entry);
  const payroll = kinds.length ? [...payrollIn(listed.filter(isOfOther))] : [];
  if (!payroll.length) return [...entries];
  const parted = entries.map((entry) =>
    SPENDING_KINDS.includes(entry.kind) ? partsOf(list, entry) : [entry],
  );
  // A month's summary is no payroll of its own.
  const own = payrollIn(parted.flat(), payroll);
  return entries.flatMap((entry, at) => {
    const parts = parted[at] ?? [];
    const isSpent = SPENDING_KINDS.includes(entry.kind);
    return isSpent && parts.some((part) => isOfStaff(part, payroll)) && !parts.every((part) => own.has(part))
      ? withPlaces(parts)
      : [entry];
  });
}
