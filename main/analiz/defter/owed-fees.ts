import { addDays } from '#shared/dates/iso-date.ts';
import { mayBeSameParty } from '#shared/text/party-key.ts';
import type { BookEntryRow } from '../../db/stores/analiz/books.ts';

/** Whoever types money tells its day at a guess. */
const DAYS_APART = 7;

const sumsOf = ({ amountMinor, vatMinor, withholdingMinor, vatWithheldMinor }: BookEntryRow): number[] => [
  amountMinor,
  amountMinor + vatMinor,
  amountMinor + vatMinor - withholdingMinor - vatWithheldMinor,
];

/**
 * Finds the money of fees that weren't paid at once, whatever it was called when it was typed: nothing else came to as much.
 * Once its payment is entered at the fee as well, it counts twice.
 */
export function owedFeeReader(rows: readonly BookEntryRow[], rowsBefore: () => readonly BookEntryRow[]) {
  const fees = [...rowsBefore(), ...rows].filter(
    ({ kind, vatMinor, collected, collectedOn, entryDate }) =>
      kind === 'gelir' && vatMinor > 0 && (!collected || (collectedOn !== null && collectedOn > entryDate)),
  );
  return (typed: BookEntryRow): boolean =>
    typed.kind === 'gelir' &&
    !typed.vatMinor &&
    fees.some(
      (fee) =>
        // An author's fee without VAT has its own withheld tax; money has none, or that of the fee which it pays.
        (!typed.withholdingMinor || typed.withholdingMinor === fee.withholdingMinor) &&
        fee.entryDate <= typed.entryDate &&
        sumsOf(fee).includes(typed.amountMinor) &&
        mayBeSameParty(fee.counterparty, typed.counterparty) &&
        (fee.collectedOn === null ||
          (addDays(fee.collectedOn, -DAYS_APART) <= typed.entryDate &&
            addDays(fee.collectedOn, DAYS_APART) >= typed.entryDate)) &&
        rows.every(
          (other) =>
            other === typed ||
            other === fee ||
            other.kind !== 'gelir' ||
            other.amountMinor !== typed.amountMinor,
        ),
    );
}
