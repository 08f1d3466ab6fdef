/*
 * Finds which of the rows that a user types stand in the book already or repeat one another, and
 * words the result as notes or as an error. Three searches run in turn: repeated documents, typed
 * entries that resemble written ones, and sums of days. Nothing is stored or refused here: the
 * caller decides by the list whether to throw, and may hand the same list to the notes.
 */
import { typedSumsOfDays } from '#shared/analiz/defter/import/again/summed-days.ts';
import { findTyped, toldOtherwise } from '#shared/analiz/defter/import/again/typed-entries.ts';
import {
  contentOf,
  findRepeated,
  keptOf,
  numberOf,
  type RecordedDocument,
  type RepeatedDocument,
} from '#shared/analiz/defter/import/book/duplicates.ts';
import type { DuplicateDocumentNote } from '#shared/contracts/analiz/defter.ts';
import { atOnce } from '#shared/data/steps.ts';
import { confirmationError } from '#shared/errors/confirmation.ts';
import type { Db } from '../../db/connection.ts';
import type { BookEntryRow } from '../../db/stores/analiz/books.ts';
import type { FiscalPeriodRow } from '../../db/stores/sirket/periods.ts';
import { writtenBeside, writtenInSteps } from './year.ts';

const NAMED_IN_MESSAGE = 5;

/** Who has written equal fees of a day before isn't asked again whether the second is the first. */
function areUsual([row]: readonly RecordedDocument[], inBook: readonly BookEntryRow[]): boolean {
  // A document with a number is asked about however often its content recurs.
  if (!row || numberOf(row)) return false;
  const { entryDate } = row;
  // Each entry is given the row's own day, so the comparison leaves the day out of account.
  const alike = inBook.filter((entry) => contentOf({ ...entry, entryDate }) === contentOf(row));
  const byDay = Map.groupBy(alike, (entry) => entry.entryDate);
  const ownDay = byDay.get(entryDate) ?? [];
  byDay.delete(entryDate);
  // Two equal fees of 3 March pass if 3 February, say, holds two of them. An entry of 3 March
  // itself whose source isn't elle keeps the question alive.
  return (
    ownDay.every(({ source }) => source === 'elle') && [...byDay.values()].some(({ length }) => length > 1)
  );
}

/** What typed rows repeat among themselves, or of the entries of the fiscal year and around its turn. */
export function repeatedIn<Row extends RecordedDocument>(
  db: Db,
  period: FiscalPeriodRow,
  rows: readonly Row[],
): RepeatedDocument<Row>[] {
  const inBook = atOnce(writtenInSteps(db, period));
  const repeated = findRepeated(rows, inBook).filter(({ known }) => !areUsual(known, inBook));
  const known = new Set(repeated.flatMap((document) => document.known));
  const { same, perhaps } = findTyped(rows, [...inBook, ...writtenBeside(db, period)], known, true);
  // Rows that the first two searches named stay out of the sums, or one row could be told twice.
  const told = new Set<Row>([...known, ...[...same, ...perhaps].map(({ row }) => row)]);
  const summed = typedSumsOfDays(
    rows.filter((row) => !told.has(row)),
    inBook,
  );
  return [...repeated, ...[...same, ...perhaps].map(toldOtherwise), ...summed];
}

export const duplicateNotes = (
  repeated: readonly RepeatedDocument<{ rowNo: number }>[],
): DuplicateDocumentNote[] =>
  repeated.map(({ documentNo, rows, existing }) => ({
    documentNo,
    rowNos: rows.map(({ rowNo }) => rowNo),
    existing,
  }));

/** Asks the user to confirm; the window repeats the call with his consent. */
export function duplicateError(repeated: readonly RepeatedDocument<{ rowNo: number } & RecordedDocument>[]) {
  // Of seven documents the text names five, while the notes in the error carry all seven.
  const named = repeated.slice(0, NAMED_IN_MESSAGE).map(({ documentNo }) => documentNo);
  const more = repeated.length > NAMED_IN_MESSAGE ? ', …' : '';
  // A single document that isn't told by its first row's number changes the wording for the whole
  // list.
  const isByNumber = repeated.every(({ documentNo, rows }) => rows[0]?.documentNo === documentNo);
  const what = isByNumber
    ? 'Aynı belge numarasıyla birden çok kayıt var'
    : 'Bu kayıtlar defterde var görünüyor';
  // A list seldom tells the withheld tax that its user types from the document.
  const hasTypedTax = repeated.some(({ rows }) => rows.some((row) => !row.sourceRef && keptOf(row) > 0));
  const fuller = hasTypedTax
    ? ' Stopajı ya da tevkifatı defterdekinde yoksa bunu ekleyip defterdekini iptal edin.'
    : '';
  return confirmationError(
    `${what} (${named.join(', ')}${more}). Kayıtları kontrol edin; yine de eklemek için tekrarlı kayıtları onaylayın.${fuller}`,
    { duplicates: duplicateNotes(repeated) },
  );
}
