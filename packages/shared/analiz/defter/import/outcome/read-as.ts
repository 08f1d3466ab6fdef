// As what the list was read, in its user's words and by its columns.
import type { LeftOut } from '../book/left-out.ts';
import { countedColumns } from '../headings/column-questions.ts';
import { detectBookImportLayout } from '../headings/layout.ts';
import type { ImportedEntry, ImportedRows } from '../imported-rows.ts';
import { type CountedList, countsPaid } from '../judged/counted-list.ts';
import { type PaidMore, withPaidMore } from '../judged/paid-more.ts';
import type { ReadRows } from '../rows/read-rows.ts';
import { countedAs } from './counted-as.ts';
import { type ListReading, readingOf } from './list-reading.ts';

/** What came of a price counts for nothing where the price does. */
function withoutPaid({ list: { mapping } }: CountedList): CountedList['list']['mapping'] {
  // Taking `collected` out by destructuring leaves the list's own mapping as it was;
  // countedColumns in readAs still gets it whole.
  const { collected: _, ...ofPrices } = mapping;
  return ofPrices;
}

/**
 * Called twice by readAs: once with the entries that are taken, once with all of them and the
 * payments. Both times the entries come without those of `paidMore`, whose column is dealt with by
 * its heading at the end.
 */
function readingWith(
  counted: CountedList,
  { rows: paidRows, isCounted, heading: paidHeading }: PaidMore,
  entries: readonly ImportedEntry[],
): ListReading {
  const { list, letting } = counted;
  const { rows, headerRow, mapping, kinds, isByKinds, defaultKind } = list;
  // Rents keep `collected` here even where countsPaid is false, while the call of countedAs in
  // readAs goes by countsPaid alone.
  const countsOnReceipt = countsPaid(list) || letting.isOfRents;
  const reading = readingOf({
    given: list.given ?? rows,
    rows,
    headerRow,
    mapping: countsOnReceipt ? mapping : withoutPaid(counted),
    kinds: isByKinds ? kinds : [],
    defaultKind,
    entries,
    countsOnReceipt,
    suggested: detectBookImportLayout(rows)?.mapping.amount,
  });
  // Once its rows count, the paid column must leave `uncounted`, or the question would list it
  // among what counts for nothing. With no such rows the reading stays as it is.
  return isCounted && paidRows.length
    ? {
        ...reading,
        uncounted: reading.uncounted.filter(({ heading }) => heading !== paidHeading),
        contained: [...reading.contained, paidHeading],
      }
    : reading;
}

/** `parted` are the entries as the book takes them. */
export function readAs(
  counted: CountedList,
  parted: readonly ImportedEntry[],
  { isTaken }: LeftOut,
  paidMore: PaidMore,
  { cancelled, unreadable }: ReadRows,
): Pick<ImportedRows, 'columns' | 'countedAs' | 'reading' | 'leftOut'> {
  const { list, names, told, uncounted } = counted;
  const { rows, headerRow, mapping, kinds, defaultKind } = list;
  // `paid` serves countedAs and the entries left out; both readings start from `parted` instead.
  const paid = withPaidMore(parted, paidMore);
  const notTaken = paid.filter((entry) => !isTaken(entry));
  // Cut down to a name and an amount, so that these can stand in one array with `unreadable`.
  const left = [...uncounted, ...cancelled].map(({ description, amountMinor }) => ({
    name: description,
    amountMinor,
  }));
  // Payments alone are enough for a `leftOut`: its entries are then empty, but its reading still
  // covers them. Null means that `reading` already tells of the whole list.
  const payments = names.withSigns([...told.payments]);
  return {
    columns: countedColumns(rows, headerRow, mapping, kinds, defaultKind),
    countedAs: countedAs(
      paid.filter(isTaken),
      [...left, ...unreadable],
      rows,
      headerRow,
      countsPaid(list) ? mapping : withoutPaid(counted),
      kinds,
      notTaken,
    ),
    reading: readingWith(counted, paidMore, parted.filter(isTaken)),
    leftOut:
      notTaken.length || payments.length
        ? {
            entries: notTaken.map(names.nameWhose),
            reading: readingWith(counted, paidMore, [...parted, ...payments]),
          }
        : null,
  };
}
