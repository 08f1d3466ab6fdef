// What came by cards and from marketplaces is the money of sales that a till or invoices tell, and is left out of a bank's
// statement. It stays known how much that was: a month whose sales come to less lacks some of them.
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import type { ImportedEntry } from '../imported-rows.ts';

/** What of it was left out on a day. */
export interface DaysProceeds {
  day: string;
  amountMinor: number;
  /** From marketplaces and for meal cards, which pay weeks after the sale; a bank pays its cards within days. */
  isLate: boolean;
}

const WITHIN_DAYS = /\b(?:pos|(?:kredi|banka) kart(?:i|lari)|uye ?isyeri)\b/;

/** Marketplaces pay weeks after the sale, a bank its cards within days. */
export const comesLate = ({
  counterparty,
  description,
}: Pick<Proceeds, 'counterparty' | 'description'>): boolean =>
  !WITHIN_DAYS.test(normalizeImportText(`${counterparty ?? ''} ${description}`));

type Proceeds = Pick<ImportedEntry, 'entryDate' | 'description' | 'counterparty' | 'amountMinor'>;

/** Days of which all was taken are told with nothing: they may have been left out before. */
export function proceedsByDay<Entry extends Proceeds>(
  proceeds: readonly Entry[],
  isTaken: (entry: Entry) => boolean = () => false,
): DaysProceeds[] {
  return [...Map.groupBy(proceeds, (entry) => `${entry.entryDate} ${comesLate(entry)}`).values()].flatMap(
    (own) =>
      own[0]
        ? {
            day: own[0].entryDate,
            amountMinor: own.reduce((sum, entry) => sum + (isTaken(entry) ? 0 : entry.amountMinor), 0),
            isLate: comesLate(own[0]),
          }
        : [],
  );
}

const placeOf = ({ day, isLate }: DaysProceeds): string => `${day} ${isLate}`;

/** What a list has left out so far: of the days that it brings again its newest file decides. */
export function withProceeds(before: readonly DaysProceeds[], now: readonly DaysProceeds[]): DaysProceeds[] {
  const told = new Set(now.map(placeOf));
  return [...before.filter((one) => !told.has(placeOf(one))), ...now]
    .filter(({ amountMinor }) => amountMinor > 0)
    .sort((one, other) => placeOf(one).localeCompare(placeOf(other)));
}
