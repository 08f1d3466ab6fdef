// A list that grows during the month, or whose columns its user has changed since, brings the same days again: under the names of
// other columns, or in one sum where the book has its parts.
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { formatDateTR } from '../../../../text/dates.ts';
import { BOOK_ENTRY_KIND_DEFS, SALES_KINDS } from '../../entries.ts';
import { numberOf, type RecordedDocument, type RepeatedDocument } from '../book/duplicates.ts';

const KIND_NAMES = Object.values(BOOK_ENTRY_KIND_DEFS).map(({ label }) => normalizeImportText(label));

/** What the book has of a list's days, whatever their columns were called; `stored` came of the same list. */
export function findInOtherColumns<Row extends RecordedDocument>(
  rows: readonly Row[],
  stored: readonly RecordedDocument[],
  headings: readonly string[],
): RepeatedDocument<Row>[] {
  const columns = new Set([...KIND_NAMES, ...headings.map(normalizeImportText)]);
  const placeOf = ({ entryDate, kind, counterparty, description }: RecordedDocument): string => {
    const own = description.split(' · ').map(normalizeImportText);
    const told = [normalizeImportText(counterparty), ...own.filter((name) => !columns.has(name))];
    return [entryDate, SALES_KINDS.includes(kind), ...told].join(' | ');
  };
  const sumOf = (some: readonly RecordedDocument[]) =>
    some.reduce((sum, { amountMinor, vatMinor }) => sum + amountMinor + vatMinor, 0);
  const inBook = Map.groupBy(
    stored.filter((row) => !numberOf(row)),
    placeOf,
  );
  const unnumbered = rows.filter((row) => !numberOf(row));
  return [...Map.groupBy(unnumbered, placeOf)].flatMap(([place, own]) => {
    const same = inBook.get(place) ?? [];
    const [first] = own;
    return first && same.length && sumOf(same) === sumOf(own)
      ? [
          {
            documentNo: `${formatDateTR(first.entryDate)} · ${first.description}`,
            rows: own,
            existing: true,
            known: own,
            stored: [...same],
          },
        ]
      : [];
  });
}
