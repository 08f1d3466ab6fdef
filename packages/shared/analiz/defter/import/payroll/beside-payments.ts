// What a payroll's payments have beside it counts though their user leaves out the payments, unless he leaves out that, too: what they
// pay in January may be December's.
import { addMonths } from '../../../../dates/months.ts';
import { apart, type ListedEntry, listDays } from '../book/listed-entries.ts';
import { ofOtherLists, type PayingStaff, supportsOfPayroll, taxesOfPayroll } from '../book/told-already.ts';
import { partWithin, placeOf } from '../doubts.ts';
import type { ImportedEntry } from '../imported-rows.ts';
import type { BookList } from '../list/book-list.ts';
import {
  isTakenOff,
  monthDue,
  ofSupportsEarned,
  partsOfSupport,
  supportsEarned,
} from './support-taken-off.ts';
import { costsBesideWages, isCountedBeside, ofCostsBesideWages } from './taxes-paid.ts';

/** Whoever notes a payment himself may do so some days before or after his bank. */
const NOTED_WITHIN_DAYS = 10;

/** Whether another list has told the same of a payroll: what its owner and his bank both write down was paid once. */
function toldReader(own: readonly ListedEntry[], ofOthers: readonly ListedEntry[]) {
  const days = new Map([...listDays(own), ...listDays(ofOthers)]);
  // What is typed for the year before is December's.
  const isOfDecember = ({ sourceRef, rowNo, entryDate }: ListedEntry) =>
    !sourceRef && !rowNo && entryDate.endsWith('-12-31');
  const monthOfPayroll = (entry: ListedEntry) =>
    addMonths(monthDue(entry), days.get(entry)?.isSummary || isOfDecember(entry) ? 0 : -1);
  const told = ofOthers.filter((entry) => isTakenOff(entry) || isCountedBeside(entry));
  return (payment: ListedEntry, minor: number): boolean =>
    told.some(
      (entry) =>
        entry.amountMinor === minor &&
        (monthOfPayroll(entry) === monthOfPayroll(payment) || apart(entry, payment) <= NOTED_WITHIN_DAYS),
    );
}

/** The payments but for those that the book has from another list. */
export const notInBook = <Payment extends Pick<ListedEntry, 'entryDate' | 'amountMinor'>>(
  payments: readonly Payment[],
  inBook: readonly Pick<ListedEntry, 'entryDate' | 'amountMinor'>[],
): Payment[] =>
  payments.filter(
    (payment) =>
      !inBook.some(
        (entry) => entry.amountMinor === payment.amountMinor && apart(entry, payment) <= NOTED_WITHIN_DAYS,
      ),
  );

export function besidePayments(
  told: PayingStaff,
  isTaken: (entry: ImportedEntry) => boolean,
  list: Pick<BookList, 'leftOut' | 'listed' | 'ofSameList'>,
): { entries: ImportedEntry[]; assumptions: string[] } {
  const isTold = toldReader(told.asBooked, ofOtherLists(list));
  // A payment's own place says nothing of them.
  const minorOf = (entry: ImportedEntry, at: number, minor: number) =>
    list.leftOut?.includes(placeOf({ ...entry, part: partWithin(entry, at) })) || isTold(entry, minor)
      ? 0
      : minor;
  const supports = supportsOfPayroll(told)
    .filter(([entry]) => !isTaken(entry))
    .map(([entry, taken]) => {
      const [support, relief] = partsOfSupport(taken);
      const less = {
        ...taken,
        supportMinor: minorOf(entry, support, taken.supportMinor),
        reliefMinor: minorOf(entry, relief, taken.reliefMinor),
      };
      return [entry, less] as const;
    });
  const taxes = taxesOfPayroll(told)
    .filter(([entry]) => !isTaken(entry))
    .map(([entry, tax]) => {
      const beside = {
        ...tax,
        dutyMinor: minorOf(entry, 1, tax.dutyMinor),
        rentTaxMinor: minorOf(entry, 2, tax.rentTaxMinor),
      };
      return [entry, beside] as const;
    });
  return {
    entries: [...costsBesideWages(taxes), ...supportsEarned(supports)],
    assumptions: [...ofSupportsEarned(supports), ...ofCostsBesideWages(taxes.map(([, tax]) => tax))],
  };
}
