// A list that grows during the month, or whose columns its user has changed since, brings the same days again: under the names of
// other columns, or in one sum where the book has its parts.
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { formatDateTR } from '../../../../text/dates.ts';
import { BOOK_ENTRY_KIND_DEFS, SALES_KINDS } from '../../entries.ts';
import { numberOf, type RecordedDocument, type RepeatedDocument } from '../book/duplicates.ts';

const KIND_NAMES = Object.values(BOOK_ENTRY_KIND_DEFS).map(({ label }) => normalizeImportText(label));

interface Pair<Row> {
  own: readonly Row[];
  same: readonly RecordedDocument[];
}

const sumOf = (some: readonly RecordedDocument[]): number =>
  some.reduce((sum, { amountMinor, vatMinor }) => sum + amountMinor + vatMinor, 0);

/** Rows that come to as much as what the book has under the same key. */
const pairsBy = <Row extends RecordedDocument>(
  keyOf: (row: RecordedDocument) => string,
  rows: readonly Row[],
  stored: readonly RecordedDocument[],
): Pair<Row>[] => {
  const inBook = Map.groupBy(stored, keyOf);
  return [...Map.groupBy(rows, keyOf)].flatMap(([key, own]) => {
    const same = inBook.get(key) ?? [];
    return same.length && sumOf(same) === sumOf(own) ? [{ own, same }] : [];
  });
};

/** What the book has of a list's days, whatever their columns were called; `stored` came of the same list. */
export function findInOtherColumns<Row extends RecordedDocument>(
  rows: readonly Row[],
  stored: readonly RecordedDocument[],
  headings: readonly string[],
): RepeatedDocument<Row>[] {
  const columns = new Set([...KIND_NAMES, ...headings.map(normalizeImportText)]);
  const namesOf = ({ counterparty, description }: RecordedDocument): string =>
    [counterparty, ...description.split(' · ')]
      .map(normalizeImportText)
      .filter((name) => name && !columns.has(name))
      .join(' | ');
  const dayOf = ({ entryDate, kind }: RecordedDocument) => `${entryDate} ${SALES_KINDS.includes(kind)}`;
  const [own, inBook] = [rows.filter((row) => !numberOf(row)), stored.filter((row) => !numberOf(row))];
  const named = pairsBy((row) => `${dayOf(row)} ${namesOf(row)}`, own, inBook);
  const found = new Set<RecordedDocument>(named.flatMap((pair) => [...pair.own, ...pair.same]));
  const isOpen = (row: RecordedDocument) => !found.has(row);
  // A text beside the costs may have been that of the whole row.
  const ofDays = pairsBy(dayOf, own.filter(isOpen), inBook.filter(isOpen)).filter((pair) =>
    [pair.own, pair.same].some((some) => !some.some(namesOf)),
  );
  return [...named, ...ofDays].map(({ own, same }) => ({
    documentNo: own[0] ? `${formatDateTR(own[0].entryDate)} · ${own[0].description}` : '',
    rows: [...own],
    existing: true,
    known: [...own],
    stored: [...same],
  }));
}
