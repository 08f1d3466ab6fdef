// As the book would have a list's entries: with the signs of income and costs, and named for whose money it was.
import { BOOK_ENTRY_KIND_DEFS } from '../../entries.ts';
import { withPlainSigns } from '../accounts/signs.ts';
import type { ImportedEntry } from '../imported-rows.ts';
import type { BookList } from '../list/book-list.ts';
import { rentNamer } from '../owed/rents-let.ts';
import { instalmentNamer } from '../rows/instalments.ts';
import { whoseNamer } from '../rows/whose-rows.ts';
import { contentOf } from './duplicates.ts';

export interface BookNames {
  /** As the rent that it is. */
  nameRent: (entry: ImportedEntry) => ImportedEntry;
  /** With what tells alike entries apart. */
  nameWhose: (entry: ImportedEntry) => ImportedEntry;
  /** By what the book knows it. */
  bookedAs: (entry: ImportedEntry) => string;
  withSigns: (entries: readonly ImportedEntry[]) => ImportedEntry[];
}

/** What is told by nobody but its party had no words while his column wasn't known. */
function withoutParty(entry: ImportedEntry): ImportedEntry[] {
  const { kind, counterparty, description } = entry;
  if (!counterparty || !description.startsWith(counterparty)) return [];
  const rest = description.slice(counterparty.length).replace(/^ · /, '');
  return [{ ...entry, description: rest || BOOK_ENTRY_KIND_DEFS[kind].label }];
}

/** `all` are the list's entries, also those that only pay others: money that came in tells what a minus is. */
export function bookNamesOf(
  list: BookList,
  all: readonly ImportedEntry[],
  returned: ReadonlySet<number>,
): BookNames {
  const { rows, headerRow, mapping, headings, kinds, isAccount, livesOfDues, written } = list;
  // Former imports wrote the same rows with fewer words, and such a list may come again.
  const asInBook = (named: ImportedEntry, ...former: readonly ImportedEntry[]) =>
    written?.has(contentOf(named)) === false
      ? (former.find((entry) => written.has(contentOf(entry))) ?? named)
      : named;
  const namerOfRent = rentNamer(rows, headerRow, mapping);
  const namerOfWhose = whoseNamer(rows, headerRow, mapping, kinds);
  const nameInstalment = instalmentNamer(rows, headerRow);
  const nameWhose = (entry: ImportedEntry) =>
    asInBook(nameInstalment(namerOfWhose(entry)), entry, ...withoutParty(entry));
  return {
    nameRent: (entry) => {
      const named = livesOfDues ? entry : namerOfRent(entry);
      const plain = named.description.replace(/· \p{L}+ (?=\d+$)/u, '· ');
      return asInBook(named, { ...named, description: plain });
    },
    nameWhose,
    bookedAs: (entry) => contentOf(nameWhose(entry)),
    withSigns: (entries) =>
      withPlainSigns(entries, { mapping, headings, isAccount, all }, (rowNo) => returned.has(rowNo)),
  };
}
