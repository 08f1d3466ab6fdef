// A bank's statement brings the same money each month that is no cost: a card that was paid, cash from a machine, what went
// home. What its user has left out once is left out by itself, and told, as what he has kept isn't asked about again.
import { normalizeImportText } from '../../../sheets/list-cells.ts';
import { formatInteger } from '../../../text/display.ts';
import { firmWords } from '../../../text/party-key.ts';
import { SPENDING_KINDS } from '../entries.ts';
import type { ImportedEntry } from './parse-rows.ts';
import { type BookedName, nameKey, sumsByName } from './unclear-entries.ts';

/** "Giden havale" tells neither whom nor what for: next month's may be a supplier's. */
const HOW_PAID =
  /^(?:giden|gonder\w*|eft|fast|havale\w*|transfer\w*|virman\w*|ode(?:me|nen)\w*|islem\w*|mobil|internet|sube\w*)$/;

const isTold = ({ description }: BookedName): boolean =>
  nameKey(description)
    .split(' ')
    .some((word) => !HOW_PAID.test(word));

interface Paper {
  counterparty: string | null;
  kind: BookedName['kind'];
}

/**
 * Of entries about whose words a list's user is asked, those that he may leave out for good: what was spent, unless it went to
 * somebody of whose papers another list tells. Then it depends on that list whether it counts.
 */
export function refusableIn<Entry extends BookedName>(
  asked: readonly Entry[],
  papers: readonly Paper[],
): Entry[] {
  const sellers = [
    ...new Set(
      papers.flatMap(({ kind, counterparty }) => (SPENDING_KINDS.includes(kind) && counterparty) || []),
    ),
  ]
    .map(firmWords)
    .filter((words) => words.length > 0);
  return asked.filter((entry) => {
    const words = normalizeImportText(entry.description).split(' ');
    return (
      entry.kind === 'gider' &&
      isTold(entry) &&
      !sellers.some((seller) => seller.every((word) => words.includes(word)))
    );
  });
}

const sideAndName = ({ kind, description }: BookedName): string => `${kind} ${nameKey(description)}`;

/** What its user leaves out of a list, with what he left out of earlier ones and hasn't taken since. */
export function withLeftOut(
  before: readonly BookedName[],
  leftOut: readonly BookedName[],
  taken: readonly BookedName[],
): BookedName[] {
  const counted = new Set(taken.map(sideAndName));
  return [...Map.groupBy([...before, ...leftOut], sideAndName)].flatMap(([key, [first, ...others]]) =>
    first && !counted.has(key)
      ? {
          kind: first.kind,
          description: first.description,
          amountMinor: Math.max(first.amountMinor, ...others.map(({ amountMinor }) => amountMinor)),
        }
      : [],
  );
}

export const leftOutAgain = (entries: readonly ImportedEntry[]): string =>
  `Bu listeden önceki aylarda almadığınız ${formatInteger(entries.length)} gider yine alınmadı: ${sumsByName(entries, ({ description }) => description)}.`;
