// What a single-entry book held before it was changed: what a return was made of proves what it lacks today.
import type { BookEngineEntry } from '#engine/analiz/books/records.ts';

export interface KeptEntry extends BookEngineEntry {
  writtenAt: string;
  /** When it was cancelled, or else last changed. */
  changedAt: string;
}

/** When a return was made, as far as that is known. */
export interface MadeReturn {
  /** Ids sort in the order in which records were made. */
  id: string;
  /** The day on which it was filed, or else when it was noted. */
  filedOn: string;
  /** When it was noted as it is. */
  notedAt: string;
}

/** What a book has gained and lost since a moment. */
export interface BookChange {
  since: readonly KeptEntry[];
  gone: readonly KeptEntry[];
}

/** What was written on the day of a return is what it was made of. */
export const isWrittenSince = (writtenAt: string, filedOn: string): boolean =>
  writtenAt.slice(0, filedOn.length) > filedOn;

const figuresOf = ({ date, kind, amount, vat, vatWithheld, withholding, earnedOn }: KeptEntry): string =>
  [date, kind, amount, vat, vatWithheld, withholding, earnedOn].join(' ');

/** A list that was cancelled and read again changes nothing but what differs. */
function withoutSame({ since, gone }: BookChange): BookChange {
  if (!since.length || !gone.length) return { since, gone };
  const again = Map.groupBy(since, figuresOf);
  const lost = gone.filter((entry) => !again.get(figuresOf(entry))?.pop());
  const left = new Set([...again.values()].flat());
  return { since: since.filter((entry) => left.has(entry)), gone: lost };
}

/** What the book held before it. */
export const formerEntries = (
  entries: readonly KeptEntry[],
  { since, gone }: BookChange,
): readonly KeptEntry[] => {
  const added = new Set(since);
  return [...entries.filter((entry) => !added.has(entry)), ...gone];
};

/**
 * What a return proves of how a book has changed since that was what the return was made of. The moment needn't be the day of
 * filing: many lists come after the return, and many returns are noted only later. So each state in which something stood
 * that was cancelled since may be the one, if it fits.
 */
export function provenChange<Proof>(
  { id, filedOn, notedAt }: MadeReturn,
  entries: readonly KeptEntry[],
  cancelled: readonly KeptEntry[],
  proofOf: (change: BookChange) => Proof | null | undefined,
): Proof | null {
  type Is = (entry: KeptEntry) => boolean;
  const moments: { isSince: Is; isGone: Is }[] = [
    { isSince: (entry) => entry.id > id, isGone: ({ changedAt }) => changedAt >= notedAt },
    ...[filedOn, notedAt].map((moment) => ({
      isSince: ({ writtenAt }: KeptEntry) => isWrittenSince(writtenAt, moment),
      isGone: ({ changedAt }: KeptEntry) => isWrittenSince(changedAt, moment),
    })),
    ...[...new Set(cancelled.map(({ changedAt }) => changedAt))].map((moment) => ({
      isSince: ({ writtenAt }: KeptEntry) => writtenAt >= moment,
      isGone: ({ changedAt }: KeptEntry) => changedAt >= moment,
    })),
  ];
  for (const { isSince, isGone } of moments) {
    const change = withoutSame({
      since: entries.filter(isSince),
      gone: cancelled.filter((entry) => !isSince(entry) && isGone(entry)),
    });
    const [added, lost] = [change.since.length, change.gone.length];
    // An empty book proves nothing.
    const proof = added + lost && entries.length - added + lost ? proofOf(change) : null;
    if (proof) return proof;
  }
  return null;
}
