// Which taxes the new entries leave untold, and what a landlord should know of them.

import { contentOf, type RecordedDocument } from '#shared/analiz/defter/import/book/duplicates.ts';
import type { ImportedEntry } from '#shared/analiz/defter/import/imported-rows.ts';
import { isOwnHomesRent } from '#shared/analiz/defter/landlords-costs.ts';
import { monthOf } from '#shared/dates/months.ts';
import { fromMinor } from '#shared/money/minor.ts';
import { isAssociationsBusiness } from '#shared/sirket/companies/association-business.ts';
import type { BookEntryRow } from '../../../db/stores/analiz/books.ts';
import { clubsBusinessNote } from '../club-business.ts';
import { returnsDutyReader } from '../duties.ts';
import { hiresThingsOut } from '../hired-out.ts';
import { firstNamed, letsHomes, ownHomeNote, untoldOfShops, wronglySpent } from '../landlord-notes.ts';
import { rentsOf } from '../rent-note.ts';
import { assumedOfPaid, keepsBackTax, type TaxedEntry, untoldOfFees, untoldOfRents } from '../untold-tax.ts';
import { writtenBefore } from '../year.ts';
import type { BesideBook } from './beside-book.ts';

/** What the new entries of somebody who lives of rents leave open; what may be right is told once. */
function notesOfLandlord(
  { rents, spent }: NonNullable<ReturnType<typeof rentsOf>>,
  added: readonly TaxedEntry[],
  inBook: readonly TaxedEntry[],
): string[] {
  const [earned, costs] = [rents, spent].map((some) => some.filter((entry) => added.includes(entry)));
  return [
    ...untoldOfRents(earned ?? []),
    ...untoldOfShops(firstNamed(earned ?? [], inBook), rents),
    ...wronglySpent(rents, costs ?? []),
    ...(firstNamed(costs ?? [], inBook).some(({ description }) => isOwnHomesRent(description))
      ? ownHomeNote(rents, spent)
      : []),
  ];
}

/**
 * What was typed stays in place of its row, and lacks the withheld tax as well: of these rows those whose sum no earlier list
 * has met, since its user has read it then.
 */
function keptUntaxed(
  typed: readonly { row: ImportedEntry; stored: RecordedDocument }[],
  inBook: readonly BookEntryRow[],
): ImportedEntry[] {
  const listedTo = inBook
    .filter(({ source, kind }) => source !== 'elle' && kind === 'gider')
    .map(({ entryDate }) => monthOf(entryDate))
    .sort()
    .at(-1);
  const told = new Set(
    inBook
      .filter(({ source, entryDate }) => source === 'elle' && listedTo && monthOf(entryDate) <= listedTo)
      .map(({ amountMinor }) => amountMinor),
  );
  return typed.flatMap(({ row, stored }) =>
    stored.withholdingMinor || told.has(stored.amountMinor) ? [] : row,
  );
}

const toTaxedEntry = (entry: BookEntryRow | ImportedEntry): TaxedEntry => ({
  date: entry.entryDate,
  kind: entry.kind,
  description: entry.description,
  counterparty: entry.counterparty,
  expenseCategory: entry.expenseCategory,
  documentType: entry.documentType,
  amount: fromMinor(entry.amountMinor),
  vat: fromMinor(entry.vatMinor),
  withholding: fromMinor(entry.withholdingMinor),
  ...('source' in entry && { source: entry.source }),
});

/** The book's entries as their taxes are judged. */
export interface TaxedBook {
  added: TaxedEntry[];
  /** With those that are added, and what the book had before. */
  all: TaxedEntry[];
  inBook: TaxedEntry[];
  /** What its owner lets, where he lives of that. */
  letting: ReturnType<typeof rentsOf>;
}

export function taxedBookOf({ asked, db, written, inBook, added: rows }: BesideBook): TaxedBook {
  const { company, period, rules } = asked;
  const added = rows.map(toTaxedEntry);
  const all = [...written.map(toTaxedEntry), ...added];
  const days = all.map(({ date }) => date).sort();
  const span = { startDate: days[0] ?? '', endDate: days.at(-1) ?? '' };
  const mayLet = rules.bookType === 'isletme' && !rules.livesOfDues && !hiresThingsOut(db, period.companyId);
  return {
    added,
    all,
    inBook: inBook.map(toTaxedEntry),
    letting: mayLet ? rentsOf(company, all, span, () => writtenBefore(db, period).map(toTaxedEntry)) : null,
  };
}

/** The rent of his own home lowers those of the homes that he lets. */
export const isDeducted = ({ letting }: TaxedBook, { description }: ImportedEntry): boolean =>
  letting !== null && letsHomes(letting.rents) && isOwnHomesRent(description);

export function untoldTaxes({ asked }: BesideBook, { added, all, inBook, letting }: TaxedBook): string[] {
  const { company, rules } = asked;
  return [
    ...(rules.bookType === 'serbest_meslek' ? untoldOfFees(added, all) : []),
    ...(letting ? notesOfLandlord(letting, added, inBook) : []),
    ...(isAssociationsBusiness(company.companyType, company.name)
      ? []
      : clubsBusinessNote(company.companyType, firstNamed(added, inBook))),
  ];
}

/** What was taken for paid with its tax withheld, also of what was typed. */
export function assumedTaxes(
  { asked, db, rows, inBook, same, typed }: BesideBook,
  taxed: TaxedBook,
): string[] {
  const { company, rules } = asked;
  if (!keepsBackTax(company.companyType, rules.bookType) || taxed.letting) return [];
  const typedAs = new Map(inBook.flatMap((own) => (own.source === 'elle' ? [[contentOf(own), own]] : [])));
  const asTyped = rows.entries.flatMap((row) => {
    const stored = same.has(row) && typedAs.get(contentOf(row));
    return stored ? { row, stored } : [];
  });
  const kept = keptUntaxed([...asTyped, ...typed.same], inBook).map(toTaxedEntry);
  return assumedOfPaid([...taxed.added, ...kept], taxed.inBook, returnsDutyReader(db));
}
