// All that is said of a list, in the order in which its user reads it.

import { isIncome, receivedAgain, spentAgain } from '../book/left-out-before.ts';
import type { ImportedEntry } from '../imported-rows.ts';
import type { CountedList } from '../judged/counted-list.ts';
import type { PaidMore } from '../judged/paid-more.ts';
import type { ToldByParty } from '../judged/told-by-party.ts';
import type { ListReading } from '../outcome/list-reading.ts';
import { untoldOfWages } from '../payroll/untold-parts.ts';
import type { PartedEntries } from '../rows/parted-entries.ts';
import type { Skipped } from '../rows/read-rows.ts';
import type { SortedRows } from '../rows/sorted-rows.ts';
import { currencyRemarks } from './columns/currencies.ts';
import { lostColumnRemarks, withinRentRemarks } from './columns/lost-columns.ts';
import { ownTotalRemarks } from './columns/own-totals.ts';
import { ratedCostRemarks } from './columns/rated-costs.ts';
import { takenForGranted } from './columns/taken-for-granted.ts';
import { unreadColumnRemarks } from './columns/unread-columns.ts';
import { untoldKindRemarks } from './columns/untold-kinds.ts';
import { vatColumnRemarks } from './columns/vat-columns.ts';
import { vatInAmountsRemarks } from './columns/vat-in-amounts.ts';
import { withinTurnoverRemarks } from './columns/within-turnover.ts';
import { collectionRemarks } from './entries/collections.ts';
import { depositRemarks } from './entries/deposits.ts';
import { loweredProfitRemarks } from './entries/lowered-profit.ts';
import { nextYearsCosts } from './entries/next-years-costs.ts';
import { otherPaperRemarks } from './entries/other-papers.ts';
import { otherSideRemarks } from './entries/other-side.ts';
import { othersMoneyRemarks } from './entries/others-money.ts';
import { rowStateRemarks } from './entries/row-states.ts';
import { severanceRemarks } from './entries/severance.ts';
import { ofPartyRemarks } from './entries/told-by-party.ts';
import { toldTwiceRemarks } from './entries/told-twice.ts';
import { withheldTaxRemarks } from './entries/withheld-tax.ts';
import { assumptionOf, type Remark } from './remark.ts';
import { toldColumns } from './told/told-columns.ts';

/**
 * The lists here are different cuts of the same reading, so they have to come from the same run as
 * `counted`. `judged` goes to the lowered profit and to next year's costs, while the other remarks
 * that take a whole count get `counted`.
 */
interface Told {
  /** With a day's costs apart. */
  judged: CountedList;
  sorted: SortedRows;
  /**
   * Its entries serve the remarks on others' money and the search for lost columns; its own
   * remarks are told near the end of `said`.
   */
  parted: PartedEntries;
  paidMore: PaidMore;
  /** What its user has left out for its words before. */
  leftOut: readonly ImportedEntry[];
  /** What only the other party tells. */
  ofParty: ToldByParty;
  /** What may pay something and is taken all the same. */
  paying: readonly ImportedEntry[];
  /**
   * Used twice: for kinds that no heading tells, and in the search for lost columns, which treats
   * rows skipped for want of an amount apart from rows skipped for another reason.
   */
  skipped: readonly Skipped[];
  reading: ListReading;
  isTaken: (entry: ImportedEntry) => boolean;
}

/**
 * The order of the arrays is the order in which the user reads, so moving a line moves its text on
 * the page. It works in two steps, because the search for lost columns has to know what all the
 * remarks in `said` have already told.
 */
export function allRemarks(counted: CountedList, told: Told): Remark[] {
  const { list } = counted;
  const { judged, sorted, parted, paidMore, leftOut, ofParty, paying, skipped, reading, isTaken } = told;
  // Worked out once and used in three places: its remarks are told as they are, the turnover
  // remarks get them to compare with, and the columns it asks about are handed to the remarks on
  // unread columns.
  const columns = toldColumns(list);
  // False for a book of `basit_usul`, for a list that lives of dues and for a landlord. It changes
  // nothing but what `spentAgain` says of costs left out before.
  const lowersProfit = list.bookType !== 'basit_usul' && !list.livesOfDues && !counted.letting.isLandlord;
  // A remark that names a column belongs in here: what is added after this array is unknown to
  // `lostColumnRemarks`, which would then ask about the same column once more.
  const said = [
    ...takenForGranted(list),
    ...sorted.remarks,
    ...toldTwiceRemarks(counted, sorted.maybeSums, paying),
    ...rowStateRemarks(counted),
    ...depositRemarks(counted),
    ...loweredProfitRemarks(judged, ofParty),
    ...ofPartyRemarks(ofParty, list.naceCode),
    ...collectionRemarks(counted, paidMore),
    ...withheldTaxRemarks(counted),
    ...severanceRemarks(counted, isTaken),
    ...vatInAmountsRemarks(counted),
    ...currencyRemarks(counted),
    ...columns.remarks,
    ...ratedCostRemarks(list),
    ...withinTurnoverRemarks(list, columns.remarks),
    ...othersMoneyRemarks(counted, parted.entries),
    ...otherSideRemarks(counted),
    ...unreadColumnRemarks(counted, columns.asked),
    ...untoldKindRemarks(list, skipped),
    ...vatColumnRemarks(counted),
    ...otherPaperRemarks(counted),
    ...nextYearsCosts(judged),
    ...ownTotalRemarks(counted),
    ...untoldOfWages(list.given ?? list.rows, list.duties).map((question) => ({
      as: 'question' as const,
      question,
    })),
    ...parted.remarks,
    ...assumptionOf(leftOut.filter(isIncome), receivedAgain),
    ...assumptionOf(
      leftOut.filter((entry) => !isIncome(entry)),
      (some) => spentAgain(some, lowersProfit),
    ),
  ];
  // The rent remarks stand outside `said`, so a heading named by them doesn't count as told when
  // lost columns are sought.
  return [
    ...said,
    ...lostColumnRemarks(list, parted.entries, skipped, paidMore, said),
    ...withinRentRemarks(counted, reading),
  ];
}
