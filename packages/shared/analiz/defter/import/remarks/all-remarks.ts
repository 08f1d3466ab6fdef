// All that is said of a list, in the order in which its user reads it.
import type { ImportedEntry } from '../imported-rows.ts';
import type { CountedList } from '../judged/counted-list.ts';
import type { PaidMore } from '../judged/paid-more.ts';
import { leftOutAgain } from '../left-out-before.ts';
import type { ListReading } from '../list-reading.ts';
import type { PartedEntries } from '../rows/parted-entries.ts';
import type { Skipped } from '../rows/read-rows.ts';
import type { SortedRows } from '../rows/sorted-rows.ts';
import { toldColumns } from '../told-columns.ts';
import { collectionRemarks } from './collections.ts';
import { currencyRemarks } from './currencies.ts';
import { lostColumnRemarks, withinRentRemarks } from './lost-columns.ts';
import { loweredProfitRemarks } from './lowered-profit.ts';
import { otherPaperRemarks } from './other-papers.ts';
import { otherSideRemarks } from './other-side.ts';
import { othersMoneyRemarks } from './others-money.ts';
import { ownTotalRemarks } from './own-totals.ts';
import { assumptionOf, doubt, type Remark } from './remark.ts';
import { rowStateRemarks } from './row-states.ts';
import { takenForGranted } from './taken-for-granted.ts';
import { toldTwiceRemarks } from './told-twice.ts';
import { unreadColumnRemarks } from './unread-columns.ts';
import { vatColumnRemarks } from './vat-columns.ts';
import { vatInAmountsRemarks } from './vat-in-amounts.ts';
import { withheldTaxRemarks } from './withheld-tax.ts';

interface Told {
  sorted: SortedRows;
  parted: PartedEntries;
  paidMore: PaidMore;
  /** What its user has left out for its words before. */
  leftOut: readonly ImportedEntry[];
  /** What may pay something and is taken all the same. */
  paying: readonly ImportedEntry[];
  skipped: readonly Skipped[];
  reading: ListReading;
}

export function allRemarks(counted: CountedList, told: Told): Remark[] {
  const { list } = counted;
  const { sorted, parted, paidMore, leftOut, paying, skipped, reading } = told;
  const { rows, headerRow, mapping, kinds, defaultKind } = list;
  const columns = toldColumns(rows, headerRow, mapping, kinds, defaultKind, list);
  const said = [
    ...takenForGranted(list),
    ...sorted.remarks,
    ...toldTwiceRemarks(counted, sorted.maybeSums, paying),
    ...rowStateRemarks(counted),
    ...loweredProfitRemarks(counted),
    ...collectionRemarks(counted, paidMore),
    ...withheldTaxRemarks(counted),
    ...vatInAmountsRemarks(counted),
    ...currencyRemarks(counted),
    ...columns.doubts.flatMap(doubt),
    ...columns.questions.map((question) => ({ as: 'question' as const, question })),
    ...othersMoneyRemarks(counted, parted.entries),
    ...otherSideRemarks(counted),
    ...unreadColumnRemarks(counted, columns.asked),
    ...vatColumnRemarks(counted),
    ...otherPaperRemarks(counted),
    ...ownTotalRemarks(counted),
    ...parted.remarks,
    ...assumptionOf(leftOut, leftOutAgain),
  ];
  return [
    ...said,
    ...lostColumnRemarks(list, parted.entries, skipped, paidMore, said),
    ...withinRentRemarks(counted, reading),
  ];
}
