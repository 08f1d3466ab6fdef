// Who writes his workers' wages himself has what each of them gets and no gross wage; the bank may pay them all in one sum, or each of
// those whom the list has in one.
import { monthOf } from '../../../../dates/months.ts';
import { categoryOf } from '../again/typed-entries.ts';
import type { ListedEntry } from '../book/listed-entries.ts';
import { isCommonSum } from '../book/one-thing.ts';
import { fileOf } from '../book/other-lists.ts';
import { isOpenCost, paidTogether, spansOfPayment } from './net-paid.ts';

const sumOf = (entries: readonly ListedEntry[]): number =>
  entries.reduce((sum, { amountMinor }) => sum + amountMinor, 0);

/** What of a list's month may be its wages: what is called so, that with what is paid beside it, or all where nothing tells what it is. */
function wagesIn(listed: readonly ListedEntry[]): (readonly ListedEntry[])[] {
  const wages = listed.filter((entry) => categoryOf(entry) === 'personel');
  const others = listed.filter((entry) => !wages.includes(entry));
  const areOfStaff = wages.length > 0 && others.length % wages.length === 0;
  const areUntold = listed.every((entry) => categoryOf(entry) === 'diger');
  return [wages, ...(areOfStaff || areUntold ? [listed] : [])].filter((some) => some.length > 0);
}

/** Whoever is paid alone is known by his name, or by his sum like any other cost. */
const areOneByOne = (...sides: readonly (readonly ListedEntry[])[]): boolean =>
  new Set(
    sides.map((some) =>
      some
        .map(({ amountMinor }) => amountMinor)
        .toSorted()
        .join(' '),
    ),
  ).size === 1;

type IsCalledWage = (entry: ListedEntry, wages: readonly ListedEntry[]) => boolean;

/** The payments that come to the wages of a list's month, to the kuruş. */
function paidOf<Entry extends ListedEntry>(
  money: readonly Entry[],
  listed: readonly ListedEntry[],
  isCalledWage: IsCalledWage,
): Entry[] {
  const months = Map.groupBy(
    listed.filter(({ kind, vatMinor }) => kind === 'gider' && !vatMinor),
    (entry) => [monthOf(entry.entryDate), entry.createdAt, fileOf(entry)].join(' '),
  );
  return [...months.values()].flatMap(wagesIn).flatMap((wages) => {
    const sum = sumOf(wages);
    return spansOfPayment(monthOf(wages[0]?.entryDate ?? '')).flatMap(([from, to]) => {
      const paid = money.filter(({ entryDate }) => entryDate >= from && entryDate <= to);
      const called = paid.filter((entry) => isCalledWage(entry, wages));
      const open = isCommonSum(sum)
        ? []
        : paid.filter((entry) => isOpenCost(entry) && !called.includes(entry));
      const some = paidTogether(open, called, (minor) => minor === sum);
      return areOneByOne(some, wages) ? [] : some;
    });
  });
}

/** The same of a list's rows and of what the book has: where both tell the same month, the rows are the payments. */
export function paidOfOwnLists<Entry extends ListedEntry>(
  rows: readonly Entry[],
  inBook: readonly Entry[],
  isCalledWage: IsCalledWage,
): ReadonlySet<ListedEntry> {
  const paying = new Set(paidOf(rows, inBook, isCalledWage));
  const others = rows.filter((entry) => !paying.has(entry));
  return new Set([...paying, ...paidOf(inBook, others, isCalledWage)]);
}
