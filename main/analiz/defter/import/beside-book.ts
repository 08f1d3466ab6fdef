// Which rows of a list the book has already, as they are or otherwise.

import { SALES_KINDS } from '#shared/analiz/defter/entries.ts';
import { correctionsIn, findReplaced } from '#shared/analiz/defter/import/again/corrected-list.ts';
import { otherPaymentsReader } from '#shared/analiz/defter/import/again/corrected-wages.ts';
import { findInOtherColumns } from '#shared/analiz/defter/import/again/other-columns.ts';
import { type Again, findTyped, toldOtherwise } from '#shared/analiz/defter/import/again/typed-entries.ts';
import { numberedAgain } from '#shared/analiz/defter/import/book/both-years.ts';
import {
  contentOf,
  findPaidFurther,
  findRepeatedOfList,
  type RecordedDocument,
  type RepeatedDocument,
} from '#shared/analiz/defter/import/book/duplicates.ts';
import { isLeftOut } from '#shared/analiz/defter/import/doubts.ts';
import { entriesOfList } from '#shared/analiz/defter/import/headings/chosen-columns.ts';
import { headingsRowOf } from '#shared/analiz/defter/import/headings/column-questions.ts';
import { besideOpenColumn } from '#shared/analiz/defter/import/headings/open-columns.ts';
import type { ImportedEntry, ImportedRows } from '#shared/analiz/defter/import/imported-rows.ts';
import { sourceReader } from '#shared/analiz/defter/import/orders/sold-orders.ts';
import { atOnce } from '#shared/data/steps.ts';
import { monthOf } from '#shared/dates/months.ts';
import { cellText } from '#shared/sheets/sheet.ts';
import type { BookType } from '#shared/sirket/companies/book-types.ts';
import type { Db } from '../../../db/connection.ts';
import type { BookEntryRow } from '../../../db/stores/analiz/books.ts';
import type { HandlerContext } from '../../../router/context.ts';
import { writtenBeside, writtenInSteps } from '../year.ts';
import { answersOf } from './answers.ts';
import { type Asked, ownSheetsOf } from './asked-list.ts';
import { cancelledOf } from './book-sums.ts';

/** Of a file's row and its side, in which its worker's copies agree. */
export const placeOf = ({ rowNo, kind }: RecordedDocument) => `${rowNo} ${SALES_KINDS.includes(kind)}`;

/** Whether an entry has a gross amount in place of a payment that its user has cancelled: no other row of a list is it. */
function grossReader(cancelled: readonly BookEntryRow[], rows: readonly RecordedDocument[]) {
  const again = new Set(rows.map(contentOf));
  const placeOfSum = ({ entryDate, kind }: BookEntryRow, minor: number) =>
    [monthOf(entryDate), kind, minor].join(' ');
  const gone = new Set(
    cancelled
      .filter((entry) => entry.source !== 'elle' && !again.has(contentOf(entry)))
      .map((entry) => placeOfSum(entry, entry.amountMinor)),
  );
  return (entry: BookEntryRow): boolean =>
    entry.source === 'elle' &&
    entry.withholdingMinor > 0 &&
    gone.has(placeOfSum(entry, entry.amountMinor - entry.withholdingMinor));
}

export interface ReadEntry extends ImportedEntry {
  sourceRef: string;
}

/** A list beside the book of its period. */
export interface BesideBook {
  asked: Asked;
  db: Db;
  rows: Omit<ImportedRows, 'entries'> & { entries: ReadEntry[] };
  written: BookEntryRow[];
  /** Without what an open column of the list has. */
  inBook: BookEntryRow[];
  cancelled: BookEntryRow[];
  /** What the book has already, and those of its rows that it has word for word. */
  repeated: RepeatedDocument<ReadEntry>[];
  known: ReadonlySet<RecordedDocument>;
  same: ReadonlySet<RecordedDocument>;
  /** What was typed by hand before the list came. */
  typed: Record<'same' | 'perhaps', Again<ReadEntry>[]>;
  /** What the book seems to have otherwise, and both sides of that. */
  corrections: Again<RecordedDocument>[];
  toldAgain: ReadonlySet<RecordedDocument>;
  added: ReadEntry[];
  /** Whether no typed entry may be the same. */
  isOpen: (entry: RecordedDocument) => boolean;
  /** Whether its user has kept it beside another list's before. */
  isKept: (entry: RecordedDocument) => boolean;
}

/** Fees that were paid further since stand in the book with another part. */
function repeatedIn(
  rows: readonly ReadEntry[],
  inBook: readonly BookEntryRow[],
  bookType: BookType,
): RepeatedDocument<ReadEntry>[] {
  const paidFurther = bookType === 'serbest_meslek' ? findPaidFurther(rows, inBook) : [];
  const further = new Set<RecordedDocument>(
    paidFurther.flatMap(({ known, stored }) => [...known, ...stored]),
  );
  const isNoPart = (entry: RecordedDocument) => !further.has(entry);
  return [...paidFurther, ...findRepeatedOfList(rows.filter(isNoPart), inBook.filter(isNoPart))];
}

const knownOf = (documents: readonly RepeatedDocument<ReadEntry>[]): Set<RecordedDocument> =>
  new Set(documents.flatMap(({ known }) => known));

/** What the book has of the same list in other columns. */
function inOtherColumns(
  { session, sheet, sheetIndex, rules }: Asked,
  rows: readonly ReadEntry[],
  inBook: readonly BookEntryRow[],
  ctx: HandlerContext,
): RepeatedDocument<ReadEntry>[] {
  const { own, otherLists, said } = answersOf(ctx, session, sheetIndex, rules.bookType);
  const [given] = ownSheetsOf(session, sheetIndex);
  // A reader calls some columns otherwise: "Satış Tutarı".
  const headings = [
    ...(given?.rows[headingsRowOf(given.rows)] ?? []),
    ...(sheet.rows[rules.headerRow] ?? []),
  ];
  // Others call an entry otherwise because it is another one.
  if (!said.readings.some(({ sides }) => sides?.length)) return [];
  const ofList = [...entriesOfList(session.fileName, own, otherLists, inBook)];
  return ofList.length ? findInOtherColumns(rows, ofList, headings.map(cellText)) : [];
}

export function besideBook(asked: Asked, read: ImportedRows, ctx: HandlerContext): BesideBook {
  const { db } = ctx;
  const { session, sheet, period, rules } = asked;
  const { headerRow, mapping, bookType } = rules;
  const sourceOf = sourceReader(session.fileName, sheet.rows, headerRow);
  const entries = read.entries.map((entry) => ({ ...entry, sourceRef: sourceOf(entry.rowNo) }));
  const written = atOnce(writtenInSteps(db, period));
  const isBeside = besideOpenColumn(sheet.rows, headerRow, mapping);
  const inBook = written.filter((entry) => !isBeside(entry));
  const cancelled = cancelledOf(db, period);
  const titles = sheet.rows.slice(0, headerRow).flatMap((row) => row.map(cellText).filter(Boolean));
  const isOtherPayment = otherPaymentsReader(session.fileName, titles, entries, inBook);
  const mayBeSame = inBook.filter((entry) => !isOtherPayment(entry));
  const wordForWord = repeatedIn(entries, mayBeSame, bookType);
  const found = new Set<RecordedDocument>(wordForWord.flatMap(({ known, stored }) => [...known, ...stored]));
  const isOpenYet = (entry: RecordedDocument) => !found.has(entry);
  const asInBook = [
    ...wordForWord,
    ...inOtherColumns(asked, entries.filter(isOpenYet), mayBeSame.filter(isOpenYet), ctx),
  ];
  const same = knownOf(asInBook);
  const alike = [...asInBook, ...findReplaced(entries, inBook, same, cancelled)];
  const isReplacing = grossReader(cancelled, entries);
  const ofOtherYears = writtenBeside(db, period);
  const mayBeTyped = [...inBook.filter((entry) => !isReplacing(entry)), ...ofOtherYears];
  const typed = findTyped(entries, mayBeTyped, knownOf(alike));
  const repeated = [...alike, ...typed.same.map(toldOtherwise)];
  const known = knownOf(repeated);
  const paired = new Set<RecordedDocument>(
    [...typed.same, ...typed.perhaps].flatMap(({ row, stored }) => [row, stored]),
  );
  const isOpen = (entry: RecordedDocument) => !paired.has(entry);
  const keptBeside = new Set(read.keptBeside);
  const isKept = (entry: RecordedDocument) => isLeftOut(entry, keptBeside);
  const others = entries.filter((entry) => isOpen(entry) && !isKept(entry));
  const again = numberedAgain(
    others.filter((entry) => !known.has(entry)),
    ofOtherYears.filter(({ source }) => source !== 'elle'),
  );
  const isAgain = new Set(again.map(({ row }) => row));
  const corrections = [
    ...typed.perhaps,
    ...again,
    ...correctionsIn(
      others.filter((entry) => !isAgain.has(entry)),
      mayBeSame.filter(isOpen),
      known,
    ),
  ];
  return {
    asked,
    db,
    rows: { ...read, entries },
    written,
    inBook,
    cancelled,
    repeated,
    known,
    same,
    typed,
    corrections,
    toldAgain: new Set(corrections.flatMap(({ row, stored }) => [row, stored])),
    added: entries.filter((entry) => !known.has(entry)),
    isOpen,
    isKept,
  };
}
