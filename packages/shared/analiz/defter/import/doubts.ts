// What only the user of a list can answer. Where the answer may be that some of its rows don't belong into the book, he leaves
// them out here: a file that he takes rows out of has no balance or total any more that would prove how it is read.
import { sumMinor } from '../../../money/minor.ts';
import { formatMoneyMinor } from '../../../text/display.ts';
import type { RecordedDocument } from './book/duplicates.ts';
import { nameKey, sharedName } from './judged/unclear-entries.ts';

export interface Doubt {
  text: string;
  /** It asks whether the list's columns are what they were read as. */
  isOfColumns?: boolean;
  /** The entries that may be left out, as `placeOf` names them; none where that is no answer. */
  rows: string[];
  /** The same by name and sum: only some of them may belong elsewhere. */
  parts: { name: string; rows: string[] }[];
}

type Placed = Pick<RecordedDocument, 'rowNo' | 'part'>;
type Asked = Placed & Pick<RecordedDocument, 'description' | 'amountMinor'>;

const MOST_PARTS = 20;

/** Which entry of the list it is: a row may have several. */
export const placeOf = ({ rowNo, part }: Placed): string => [rowNo, part].filter(Boolean).join('.');

/** The place of what an entry has in it: no other entry of its row has the same. */
export const partWithin = ({ part }: Pick<Placed, 'part'>, at: number): string =>
  [part, at].filter(Boolean).join('.');

/** Whether an entry, or all of its row, is left out. */
export function isLeftOut(entry: Placed, leftOut: ReadonlySet<string>): boolean {
  const steps = leftOut.size ? placeOf(entry).split('.') : [];
  return steps.some((_, at) => leftOut.has(steps.slice(0, at + 1).join('.')));
}

/** What came of one entry has a place for each of its parts. */
export function withPlaces<Entry extends Placed>(entries: readonly Entry[]): Entry[] {
  const alike = Map.groupBy(entries, placeOf);
  return entries.map((entry) => {
    const own = alike.get(placeOf(entry)) ?? [];
    return own.length > 1 ? { ...entry, part: partWithin(entry, own.indexOf(entry) + 1) } : entry;
  });
}

/** Where leaving them out is no answer. */
export const plainDoubts = (texts: readonly string[]): Doubt[] =>
  texts.map((text) => ({ text, rows: [], parts: [] }));

function partsOf(entries: readonly Asked[]): Doubt['parts'] {
  const parts = [...Map.groupBy(entries, ({ description }) => nameKey(description)).values()].map((own) => ({
    name: sharedName(own.map(({ description }) => description)),
    sum: sumMinor(own.map(({ amountMinor }) => amountMinor)),
    rows: own.map(placeOf),
  }));
  return parts.length > 1
    ? parts
        .sort((a, b) => Number(b.sum - a.sum))
        .slice(0, MOST_PARTS)
        .map(({ name, sum, rows }) => ({ name: `${name} ${formatMoneyMinor(sum)}`, rows }))
    : [];
}

/** Asks whether entries belong into the book; `tell` ends with what speaks against it. */
export const whetherToTake = <Entry extends Asked>(
  entries: readonly Entry[],
  tell: (entries: readonly Entry[]) => string,
): Doubt[] =>
  entries.length
    ? [
        {
          text: `${tell(entries)} Öyleyse bu kayıtları almayın.`,
          rows: entries.map(placeOf),
          parts: partsOf(entries),
        },
      ]
    : [];
