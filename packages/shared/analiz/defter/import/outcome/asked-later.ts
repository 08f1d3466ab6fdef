// What the book's other lists may know better, and what its user is asked about entry by entry once they were heard.

import type { LeftOut } from '../book/left-out.ts';
import { proceedsByDay } from '../book/left-out-proceeds.ts';
import type { ListedEntry } from '../book/listed-entries.ts';
import { namesOfAll } from '../book/named-entries.ts';
import { settledBy } from '../book/paid-invoices.ts';
import { ofSharesUntold } from '../book/paid-payrolls.ts';
import { cardsIn } from '../book/sold-by-cards.ts';
import {
  isCostAlone,
  isRentOfYearBefore,
  isWageOfYearBefore,
  placedTaxes,
  restOfYearBefore,
} from '../book/told-already.ts';
import { sharesOf } from '../book/two-lists.ts';
import { placeOf, whetherToTake } from '../doubts.ts';
import type { ImportedRows } from '../imported-rows.ts';
import type { CountedList } from '../judged/counted-list.ts';
import type { UnsureEntries } from '../judged/unsure-entries.ts';
import { ofMoreThanOwed } from '../payroll/more-than-owed.ts';

/**
 * The fields of ImportedRows that askedLater fills; the return type holds it to exactly these, so
 * a further one has to be named here as well as built there.
 */
type AskedLater = Pick<
  ImportedRows,
  | 'unclear'
  | 'unsure'
  | 'advances'
  | 'payments'
  | 'settled'
  | 'alike'
  | 'unwritten'
  | 'paidLater'
  | 'paidEarlierMinor'
  | 'keptBeside'
  | 'ofPayments'
  | 'taxes'
  | 'ofShares'
  | 'ownShares'
  | 'mayPaySales'
  | 'refused'
  | 'proceeds'
  | 'cards'
>;

/**
 * Nearly everything asked about possible payments is cut from one filtered list, `payments`, so an
 * entry left out there drops out of its follow-up questions too. What is kept as booked comes from
 * `told.asBooked` instead and isn't filtered by `isTaken`.
 */
export function askedLater(
  { list, told, money, entries }: CountedList,
  { unclear, unsure, advances }: UnsureEntries,
  { isTaken, refused }: LeftOut,
): AskedLater {
  // An entry the user left out is no longer asked about here; if `maybeOf` has it, it returns
  // under `settled`. Rent of the year before is dropped as well.
  const payments = told.perhaps.filter((entry) => isTaken(entry) && !isRentOfYearBefore(list, entry));
  // Looked up by object identity: the keys of `told.ofLists.more` match only if they are the very
  // objects in `told.perhaps`, so copying entries on the way would empty `ofMoreThanOwed`.
  const asked = new Set<ListedEntry>(payments);
  // Unsure entries are turned into plain ones before `isTaken` sees them, while advances are
  // tested as they come.
  return {
    unclear: unclear.flatMap(({ entries, tell }) => whetherToTake(entries.filter(isTaken), tell)),
    unsure: unsure.map(money.plainOf).filter(isTaken),
    advances: advances.filter(isTaken),
    payments,
    // Who leaves out what may be a payment has said that it is one.
    settled: [
      ...settledBy(told.paid),
      ...settledBy({ documents: new Map([...told.paid.maybeOf].filter(([entry]) => !isTaken(entry))) }),
    ],
    alike: payments.flatMap((entry) => {
      const other = told.ofLists.alike.get(entry);
      // Years are compared as text, which works for four digits: income of 2025-12-30 beside an
      // entry of 2026-01-02 gives "2026" > "2025", so true. The same year, an earlier one or
      // another type of book gives false.
      const isFeeOfNextYear =
        list.bookType === 'serbest_meslek' &&
        entry.kind === 'gelir' &&
        other !== undefined &&
        other.entryDate.slice(0, 4) > entry.entryDate.slice(0, 4);
      // Without a counterpart the empty array vanishes in flatMap, so `alike` may be shorter than
      // `payments`.
      return other ? { place: placeOf(entry), called: namesOfAll([other]), isFeeOfNextYear } : [];
    }),
    unwritten: payments
      .filter((entry) => told.paid.unwritten.has(entry) || told.ofLists.ofNoPayroll.has(entry))
      .map(placeOf),
    paidLater: payments.filter((entry) => isWageOfYearBefore(list, told.ofLists, entry)).map(placeOf),
    paidEarlierMinor: restOfYearBefore(list, told.ofLists, payments),
    keptBeside: told.asBooked.filter((entry) => told.ofLists.kept.has(entry)).map(placeOf),
    ownShares: told.asBooked
      .filter((entry) => told.ofLists.ownShares.has(entry) || isCostAlone(list, told.ofLists, entry))
      .map(placeOf),
    taxes: placedTaxes(told),
    ofShares: [
      ofSharesUntold(sharesOf(told.ofLists, asked)),
      ofMoreThanOwed(new Map([...told.ofLists.more].filter(([entry]) => asked.has(entry)))),
    ].join(''),
    ofPayments:
      list.bookType === 'serbest_meslek'
        ? ' Makbuzdan sonra gelen paranın tahsil gününü Kayıtlar sekmesinde o makbuza girin; gün makbuzun bütün gelirini taşır. Para yalnız bir kısmıysa makbuzu iptal edip her kısmı kendi tahsil günüyle ayrı kayıt olarak ekleyin.'
        : '',
    mayPaySales: told.untaxed !== null,
    refused,
    proceeds: proceedsByDay(told.proceeds, isTaken),
    cards: cardsIn(list.whole ?? list.rows, list.headerRow, entries),
  };
}
