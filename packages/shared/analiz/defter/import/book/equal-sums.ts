// Flats, pupils and employees pay or earn alike: one sum in two lists proves nothing, however often both have it.
import { SALES_KINDS } from '../../entries.ts';
import type { RecordedDocument } from './duplicates.ts';

/** A weekend may part one of the days. */
const NEARLY_ALL = 0.8;
const FEWEST = 2;

const placeOf = ({ sourceRef, kind, amountMinor }: RecordedDocument): string =>
  [sourceRef?.split(', satır ')[0], SALES_KINDS.includes(kind), amountMinor].join(' ');

/** The pairs of one day that hold nearly all that one of two lists has of their sum: only there the days tell that both are one. */
export function toldByDays<Pair extends readonly [RecordedDocument, RecordedDocument]>(
  pairs: readonly Pair[],
  entries: readonly RecordedDocument[],
): Set<Pair> {
  const alike = Map.groupBy(new Set(entries), placeOf);
  const daily = pairs.filter(([one, other]) => one.entryDate === other.entryDate);
  return new Set(
    [...Map.groupBy(daily, (pair) => pair.map(placeOf).join(' ')).values()]
      .filter((same) => {
        const counts = (same[0] ?? []).map((entry) => alike.get(placeOf(entry))?.length ?? 0);
        return same.length >= FEWEST && same.length >= Math.min(...counts) * NEARLY_ALL;
      })
      .flat(),
  );
}
