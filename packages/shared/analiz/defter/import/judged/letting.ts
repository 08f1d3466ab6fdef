// Whether a list is that of somebody who lives of rents. His own list has what he deducts; his account has all that he pays.
import { SALES_KINDS } from '../../entries.ts';
import { areRents, isLoansInterest, tellsBusiness } from '../../landlords-costs.ts';
import { hasBalance } from '../accounts/carried-rows.ts';
import type { BookNames } from '../book/book-names.ts';
import type { ImportedEntry } from '../imported-rows.ts';
import { type BookList, isOfCosts } from '../list/book-list.ts';
import type { EntryMoney } from './entry-money.ts';

export interface Letting {
  /** All income is the rent of homes and shops. */
  isOfRents: boolean;
  isLandlord: boolean;
  isLandlordsAccount: boolean;
}

export function lettingOf(
  list: BookList,
  entries: readonly ImportedEntry[],
  { nameRent }: BookNames,
  { isTurned }: EntryMoney,
): Letting {
  const { bookType, livesOfDues, naceCode = null, invoices = [], booked = [], headings, mapping } = list;
  const mayLet = bookType === 'isletme' && !livesOfDues;
  const isOfRents = mayLet && areRents(entries.map(nameRent));
  const hasSales = entries.some(({ kind }) => SALES_KINDS.includes(kind));
  const isLandlord =
    mayLet &&
    !tellsBusiness(naceCode) &&
    ![...entries, ...invoices].some(({ vatMinor }) => vatMinor) &&
    (!!naceCode || isOfRents || (!hasSales && areRents(booked.map((entry) => ({ ...entry, vatMinor: 0 })))));
  return {
    isOfRents,
    isLandlord,
    isLandlordsAccount:
      isLandlord &&
      !isOfCosts(headings[mapping.expenseAmount ?? -1] ?? null) &&
      (hasBalance(headings) || isTurned),
  };
}

/** The interest on the loan of a home that is let isn't deducted from its rent (GVK md. 74). */
export const isOfHomesLoan = (
  { isOfRents }: Letting,
  { kind, description, entryDate }: ImportedEntry,
): boolean => isOfRents && kind === 'gider' && isLoansInterest(description, entryDate, false);
