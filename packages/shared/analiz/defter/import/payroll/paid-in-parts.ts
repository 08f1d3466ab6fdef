// What a month owes for its wages may be paid in parts: after a corrected payroll, for each place of work, or because the money was short.
import { monthOf } from '../../../../dates/months.ts';
import type { ListedEntry } from '../book/listed-entries.ts';
import { subsetsOf } from './subsets.ts';

const MOST_PARTS = 6;

/** The payments of a month that prove together what none of them does alone, most of them first; what they prove goes with the largest. */
export function provenTogether<Entry extends ListedEntry, Found>(
  open: readonly Entry[],
  prove: (whole: Entry, parts: readonly Entry[]) => Found | null | undefined,
): { parts: Entry[]; found: Found }[] {
  const months = Map.groupBy(open, ({ entryDate }) => monthOf(entryDate));
  return [...months.values()].flatMap((paid) => {
    const [largest, ...others] = paid.toSorted((a, b) => b.amountMinor - a.amountMinor).slice(0, MOST_PARTS);
    if (!largest || !others.length) return [];
    const all = [largest, ...others];
    const ways = subsetsOf([...all.keys()])
      .filter((some) => some.length > 1)
      .toSorted((a, b) => b.length - a.length);
    for (const some of ways) {
      const parts = some.flatMap((at) => all[at] ?? []);
      const amountMinor = parts.reduce((sum, part) => sum + part.amountMinor, 0);
      const found = parts[0] && prove({ ...parts[0], amountMinor }, parts);
      if (found) return [{ parts, found }];
    }
    return [];
  });
}
