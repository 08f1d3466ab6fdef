// What of a list doesn't count because its user leaves it out, now or as in earlier months.
import { isLeftOut, placeOf } from '../doubts.ts';
import type { ImportedEntry, ImportedRows } from '../imported-rows.ts';
import type { CountedList } from '../judged/counted-list.ts';
import { bookedReader } from '../judged/unclear-entries.ts';
import type { UnsureEntries } from '../judged/unsure-entries.ts';
import { refusableIn } from './left-out-before.ts';
import { ofOtherLists } from './told-already.ts';

export interface LeftOut {
  isTaken: (entry: ImportedEntry) => boolean;
  /** What is left out once more for its words alone. */
  again: ImportedEntry[];
  refused: ImportedRows['refused'];
}

export const takenReader = (...places: readonly Iterable<string>[]): LeftOut['isTaken'] => {
  const leftOut = new Set(places.flatMap((some) => [...some]));
  return (entry) => !isLeftOut(entry, leftOut);
};

export function leftOutOf({ list, told, money }: CountedList, { unsure, unclear }: UnsureEntries): LeftOut {
  const { leftOut = [], invoices = [], refused = [] } = list;
  const paidAgain = told.leftOutAgain.map(placeOf);
  const isTakenYet = takenReader(leftOut, paidAgain);
  // Whatever else a card's statement may pay, its words were reason enough.
  const asked = [
    ...unsure.map((entry) => ({ ...money.plainOf(entry), kind: money.moneyOf(entry).kind })),
    ...unclear.flatMap(({ entries }) => entries),
  ];
  const refusable = refusableIn(asked, [...invoices, ...ofOtherLists(list)]);
  const isRefused = bookedReader(refused.filter(({ isPayment, isElse }) => !isPayment && !isElse));
  const again = refusable.filter((entry) => isRefused(entry) && isTakenYet(entry));
  const isTaken = takenReader(leftOut, paidAgain, again.map(placeOf));
  return {
    isTaken,
    again,
    refused: {
      names: [
        ...refusable.filter((entry) => !isTaken(entry)),
        ...told.doubles.filter((entry) => !isTaken(entry)).map((entry) => ({ ...entry, isPayment: true })),
      ],
      byItself: again.length + told.leftOutAgain.length,
    },
  };
}
