// What of a list doesn't count because its user leaves it out, now or as in earlier months.
import { SPENDING_KINDS } from '../../entries.ts';
import { isLeftOut, placeOf } from '../doubts.ts';
import type { ImportedEntry, ImportedRows } from '../imported-rows.ts';
import type { CountedList } from '../judged/counted-list.ts';
import { isNamelessRent } from '../judged/home-rents.ts';
import { comesToAnySum } from '../judged/owners-account.ts';
import { bookedReader } from '../judged/unclear-entries.ts';
import type { UnsureEntries } from '../judged/unsure-entries.ts';
import { chargesBilled } from './charged-twice.ts';
import { contentOf } from './duplicates.ts';
import {
  forTheirWords,
  isIncome,
  ofPartyAgain,
  provenReader,
  refusableIn,
  refusedBefore,
} from './left-out-before.ts';
import { ofOtherLists, taxedInvoices } from './told-already.ts';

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

/** A marketplace's charges that its invoice has to the kuruş, once their user has left such out. */
export function withChargesBilled(
  leftOut: LeftOut,
  entries: readonly ImportedEntry[],
  list: CountedList['list'],
): LeftOut {
  const again = refusedBefore(chargesBilled(entries, taxedInvoices(list)), list.refused ?? []).filter(
    leftOut.isTaken,
  );
  const isTakenStill = takenReader(again.map(placeOf));
  return again.length
    ? {
        isTaken: (entry) => leftOut.isTaken(entry) && isTakenStill(entry),
        again: [...leftOut.again, ...again],
        refused: { ...leftOut.refused, byItself: leftOut.refused.byItself + again.length },
      }
    : leftOut;
}

/** By what it is remembered: "Alış faturası" may be anybody's. */
const asParty = (entry: ImportedEntry): ImportedEntry => ({
  ...entry,
  kind: 'gider',
  description: entry.counterparty ?? entry.description,
});

export function leftOutOf(
  { list, entries, names, told, money }: CountedList,
  { unsure, unclear, ofLetting, assets, household, ofStrangers, family }: UnsureEntries,
): LeftOut {
  const { leftOut = [], invoices = [], refused = [], withdrawn = [], directLimitMinor } = list;
  const paidAgain = told.leftOutAgain.map(placeOf);
  const isTakenYet = takenReader(leftOut, paidAgain);
  // Whatever else a card's statement may pay, its words were reason enough.
  const asked = [
    ...[...unsure, ...ofLetting].map((entry) => ({
      ...money.plainOf(entry),
      kind: money.moneyOf(entry).kind,
    })),
    ...unclear.flatMap(({ entries }) => entries),
  ];
  const namelessRents = asked.filter((entry) => entry.kind === 'gider' && isNamelessRent(entry));
  const refusable = refusableIn(
    asked.filter((entry) => !namelessRents.includes(entry)),
    [...invoices, ...ofOtherLists(list)],
  );
  const cancelled = new Set(withdrawn.map(contentOf));
  const cancelledAgain = entries.filter(
    (entry) =>
      SPENDING_KINDS.includes(entry.kind) &&
      cancelled.has(names.bookedAs(entry)) &&
      ![...assets, ...household, ...family].includes(entry),
  );
  // What may last for years says nothing of its seller's next bill.
  const [dear, others] = [true, false].map((isDear) =>
    ofStrangers.filter(
      (entry) =>
        !cancelledAgain.includes(entry) &&
        entry.amountMinor > (directLimitMinor ?? Number.POSITIVE_INFINITY) === isDear,
    ),
  ) as [ImportedEntry[], ImportedEntry[]];
  const ofParty = {
    single: [
      ...[...assets, ...cancelledAgain, ...dear].map(asParty),
      ...namelessRents.map((entry) => ({ ...entry, description: 'Kira' })),
    ],
    household: [...household, ...family, ...others].map(asParty),
  };
  // Who lent money and had it back is refused on both sides.
  const [refusedIncome, refusedCosts] = [true, false].map((side) =>
    bookedReader(
      forTheirWords(refused).filter((name) => isIncome(name) === side),
      comesToAnySum,
    ),
  );
  const isRefused = (entry: ImportedEntry) => (isIncome(entry) ? refusedIncome : refusedCosts)?.(entry);
  const again = [...refusable.filter(isRefused), ...ofPartyAgain(ofParty, refused)].filter(isTakenYet);
  const isTaken = takenReader(leftOut, paidAgain, again.map(placeOf));
  const provenAs = provenReader<ImportedEntry>(told.ofLists);
  // Who takes one of them and not the others decides each time.
  const taken = new Set(
    told.doubles.filter(isTaken).flatMap((entry) => provenAs(entry).map(({ description }) => description)),
  );
  return {
    isTaken,
    again,
    refused: {
      names: [
        ...[...refusable, ...ofParty.household].filter((entry) => !isTaken(entry)),
        ...ofParty.single.filter((entry) => !isTaken(entry)).map((entry) => ({ ...entry, isSingle: true })),
        ...told.doubles
          .filter((entry) => !isTaken(entry))
          .flatMap((entry) => [
            entry,
            ...provenAs(entry).filter(({ description }) => !taken.has(description)),
          ])
          .map((entry) => ({ ...entry, isPayment: true })),
      ],
      byItself: again.length + told.leftOutAgain.length,
    },
  };
}
