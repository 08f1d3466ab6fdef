// Where the program didn't find a list's columns as its user wants them, he chooses them once: the next month's list opens so.

import { decimalToMinor } from '../../../../money/minor.ts';
import { bestSheetLayout } from '../../../../sheets/best-sheet.ts';
import { normalizeImportText, readDate, readNumber } from '../../../../sheets/list-cells.ts';
import type { Row, SheetData } from '../../../../sheets/sheet.ts';
import { FOLDED_MONTH_NAMES } from '../../../../text/dates.ts';
import type { BookEntryKind } from '../../entries.ts';
import type { RecordedDocument } from '../book/duplicates.ts';
import { type FormerList, fileOf, hasMonthOf, isOfList } from '../book/other-lists.ts';
import type { PaidForStaff } from '../book/paid-payrolls.ts';
import type { DaysCards } from '../book/sold-by-cards.ts';
import type { ToldVat } from '../book/vat-told-before.ts';
import { nounOf } from '../kinds/vat-remarks.ts';
import { TURNOVER } from '../kinds/words.ts';
import type { WagesOfMonth } from '../payroll/wages-columns.ts';
import { datedMoneyOn, otherPeopleReader, withoutRead } from '../sheets/unread-sheets.ts';
import { headingKey, isOneColumn } from './column-questions.ts';
import { BOOK_IMPORT_COLUMNS, type BookImportMapping } from './columns.ts';
import { BOOK_IMPORT_DETECTION, detectBookImportLayout } from './layout.ts';
import { type SaidColumn, sideSaid } from './said-columns.ts';
import { mayBeOtherSides, type NamedPaper, type PapersLayout, sideOfPapers } from './whose-papers.ts';

/** How a list is to be read. */
interface Layout extends PapersLayout {
  sheetIndex: number;
}
interface Chosen extends Layout {
  defaultKind: BookEntryKind | null;
}

/** What is kept of a list that was imported. */
export interface ListChoice {
  /** None where the columns are those that the program finds by itself. */
  columns: { headings: string[]; mapping: BookImportMapping } | null;
  kind: BookEntryKind | null;
  /** Those of a workbook's sheets with the same columns, by their names: two shops, or sales and purchases. */
  kindsOfSheets?: Readonly<Record<string, BookEntryKind>>;
  /** Sales and purchases may have the same headings: then the names of their files differ. */
  fileWords: string;
  /** Of those files, by their words. */
  kindsOfFiles?: Readonly<Record<string, BookEntryKind>>;
  /** Of the file. */
  sha256: string;
  toldVat?: ToldVat;
  /** As what its user has the columns counted. */
  said?: readonly SaidColumn[];
  /** How much of the last months' sales cards paid. */
  cards?: readonly DaysCards[];
  /** What the columns of the last months' payrolls tell of their taxes and premiums. */
  wages?: readonly WagesOfMonth[];
  /** What was left out and may be the taxes and premiums of a payroll that comes later. */
  paidForStaff?: readonly PaidForStaff[];
  /** Whether it was said that a payment of VAT has the duty on its return in it. */
  isDutyTold?: boolean;
}

/** What is known of the list with a sheet's headings. */
interface KnownList {
  choice: ListChoice | null;
  months: readonly string[];
  readings: readonly { kind: BookEntryKind | null }[];
}

const NO_NAME = new RegExp(`\\d+|\\b(?:${FOLDED_MONTH_NAMES.join('|')})\\b`, 'g');
/** What the files of one list are called, whatever their month and number. */
export const wordsOfFile = (fileName: string): string =>
  normalizeImportText(fileName).replace(NO_NAME, ' ').replace(/ +/g, ' ').trim();

/** Those of the book's entries that came of other files of a list, and not of one that merely shares its headings or its name. */
export function entriesOfList<Entry extends RecordedDocument>(
  fileName: string,
  own: FormerList | undefined,
  others: readonly FormerList[],
  inBook: readonly Entry[],
): ReadonlySet<Entry> {
  const words = wordsOfFile(fileName);
  return new Set(
    inBook.filter(
      (entry) =>
        own &&
        isOfList(own.months, entry) &&
        !others.some(({ months }) => isOfList(months, entry)) &&
        wordsOfFile(fileOf(entry)) === words,
    ),
  );
}

/** Whether an entry of the book came of another list: neither its headings nor its name are this one's. */
export function otherListsReader(
  fileName: string,
  own: FormerList | undefined,
  others: readonly FormerList[],
): (entry: RecordedDocument) => boolean {
  const words = wordsOfFile(fileName);
  return (entry) =>
    wordsOfFile(fileOf(entry)) !== words &&
    !(own && isOfList(own.months, entry)) &&
    others.some(({ months }) => isOfList(months, entry));
}

/** With what its user has chosen for a file, and for a sheet of a workbook beside the others. */
export function withKindOfSheet(
  choice: ListChoice,
  former: ListChoice | null,
  sheets: readonly SheetData[],
  { sheetIndex, defaultKind }: Pick<Chosen, 'sheetIndex' | 'defaultKind'>,
): ListChoice {
  if (!defaultKind) return choice;
  const name = headingKey(sheets[sheetIndex]?.name);
  return sheets.length > 1 && name
    ? { ...choice, kindsOfSheets: { ...former?.kindsOfSheets, [name]: defaultKind } }
    : { ...choice, kindsOfFiles: { ...former?.kindsOfFiles, [choice.fileWords]: defaultKind } };
}

/** With what its user says of the columns now. */
export function withSaid({ said: _, ...choice }: ListChoice, said: readonly SaidColumn[] = []): ListChoice {
  return said.length ? { ...choice, said } : choice;
}

const headingsOf = (row: Row | undefined): string[] => Array.from(row ?? [], normalizeImportText);

export function choiceOf(
  sheets: readonly SheetData[],
  { sheetIndex, headerRow, mapping, defaultKind }: Chosen,
  { fileName, sha256 }: { fileName: string; sha256: string },
): ListChoice {
  const found = bestSheetLayout(sheets, detectBookImportLayout);
  const isFound =
    found?.sheetIndex === sheetIndex &&
    found.headerRow === headerRow &&
    BOOK_IMPORT_COLUMNS.every((field) => found.mapping[field] === mapping[field]);
  const headings = headingsOf(sheets[sheetIndex]?.rows[headerRow]);
  return {
    columns: isFound ? null : { headings, mapping },
    kind: defaultKind,
    fileWords: wordsOfFile(fileName),
    sha256,
  };
}

/** What the book has in the chosen period. */
export interface WrittenSums {
  startDate: string;
  endDate: string;
  /** By `writtenSum` of each entry. */
  sums: ReadonlySet<string>;
  /** Whom it names, by `personOf`. */
  people: ReadonlySet<string>;
  /** Also of the months before it. */
  papers: readonly NamedPaper[];
}

export const writtenSum = (day: string, minor: number): string => `${day} ${minor}`;

/** Whether a file is called as those of a list that were of its kind. */
const isNamedSo = ({ fileWords, kind, kindsOfFiles }: ListChoice, fileName: string): boolean => {
  const words = wordsOfFile(fileName);
  return fileWords === words || (kind !== null && kindsOfFiles?.[words] === kind);
};

/**
 * Whether a list goes on as the month before, or comes again ("Ocak düzeltilmiş.csv"). Under one name and the same headings a
 * program may print sales and purchases: then the month is there already, and not these rows of it, or both were chosen before.
 */
function goesOn(
  sheet: SheetData,
  layout: Layout,
  isSameName: boolean,
  { choice, months, readings }: KnownList,
  { startDate, endDate, sums, papers }: WrittenSums,
): boolean {
  const { headerRow, mapping } = layout;
  if (new Set(readings.flatMap(({ kind }) => kind ?? [])).size > 1) return false;
  const dated = sheet.rows.slice(headerRow + 1).flatMap((row) => {
    const day = readDate(row[mapping.date ?? -1] ?? null);
    const amount = readNumber(row[mapping.amount ?? -1] ?? null).value;
    return day && day >= startDate && day <= endDate ? { day, amount } : [];
  });
  const again = dated.filter(({ day }) => hasMonthOf(months, day));
  const written = again.filter(
    ({ day, amount }) => amount && sums.has(writtenSum(day, decimalToMinor(amount.abs()))),
  );
  const isMost = (some: readonly unknown[], all: readonly unknown[]) => some.length * 2 > all.length;
  if (isMost(written, isSameName ? again : dated)) return true;
  // Its first half came before: then the rest of the month stands behind that.
  const [last = ''] = written
    .map(({ day }) => day)
    .sort()
    .slice(-1);
  const isGrown =
    written.length > 1 &&
    isMost(
      written,
      again.filter(({ day }) => day <= last),
    );
  if (isSameName && isGrown) return true;
  // A few rows of the month before were forgotten there.
  return (
    isSameName &&
    !isMost(again, dated) &&
    !(choice?.kind && mayBeOtherSides(sheet, layout, choice.kind, papers))
  );
}

/** Of which kind a list is that came as sales and as purchases: what the book has of its papers tells it, or the file's name. */
function kindOfBoth(
  sheet: SheetData,
  layout: Layout,
  fileName: string,
  { choice, readings }: KnownList,
  { papers }: WrittenSums,
): BookEntryKind | undefined {
  const kinds = [...new Set(readings.flatMap(({ kind }) => kind ?? []))];
  if (kinds.length < 2) return undefined;
  const { kindsOfFiles = {} } = choice ?? {};
  const hasOwnNames = new Set(Object.values(kindsOfFiles)).size === kinds.length;
  return (
    sideOfPapers(sheet, layout, kinds, papers) ??
    (hasOwnNames ? kindsOfFiles[wordsOfFile(fileName)] : undefined)
  );
}

/** Whether the book has most of one of its sheets: a workbook comes again, though it may have grown since. */
export const comesAgain = (sheets: readonly SheetData[], sums: ReadonlySet<string>): boolean =>
  sheets.length > 1 &&
  sheets.some((sheet) => {
    const money = datedMoneyOn(sheet);
    return money.filter(({ day, minor }) => sums.has(writtenSum(day, minor))).length * 2 > money.length;
  });

type Opened = Layout & { defaultKind?: BookEntryKind };

/** How a file opens: on the next sheet with other money where the book has all of the one that comes first. */
export function openedAs(
  given: readonly SheetData[],
  file: { fileName: string; sha256: string },
  knownList: (sheetIndex: number) => KnownList,
  written: WrittenSums,
): Opened | null {
  const isLoaded = given.some((_, at) => knownList(at).choice?.sha256 === file.sha256);
  const { startDate, endDate, sums, people } = written;
  const isKnown = (day: string, minor: number) => sums.has(writtenSum(day, minor));
  const isNew = (day: string | null, minor: number) =>
    day !== null && day >= startDate && day <= endDate && !isKnown(day, minor);
  const areOthers = otherPeopleReader(given, people);
  const sheets = isLoaded && given.length > 1 ? withoutRead(given, isNew, areOthers) : given;
  const opened = listOpenedAs(sheets, file.fileName, knownList, written);
  const first = sheets[opened?.sheetIndex ?? -1];
  const money = first && given.length > 1 ? datedMoneyOn(first) : [];
  const isAllRead =
    first &&
    !areOthers(first) &&
    money.some(({ day, minor }) => isKnown(day, minor)) &&
    !money.some(({ day, minor }) => isNew(day, minor));
  return isAllRead
    ? listOpenedAs(withoutRead(given, isNew, areOthers, 'some'), file.fileName, knownList, written)
    : opened;
}

/** As its user had the last list with these headings read, else as the program finds it. */
function listOpenedAs(
  sheets: readonly SheetData[],
  fileName: string,
  knownList: (sheetIndex: number) => KnownList,
  written: WrittenSums,
): Opened | null {
  const found = bestSheetLayout(sheets, detectBookImportLayout);
  const order = [...sheets.keys()].sort(
    (a, b) => Number(b === found?.sheetIndex) - Number(a === found?.sheetIndex),
  );
  for (const sheetIndex of order) {
    const known = knownList(sheetIndex);
    const { choice } = known;
    const { columns } = choice ?? {};
    const headerRow = columns
      ? (sheets[sheetIndex]?.rows ?? [])
          .slice(0, BOOK_IMPORT_DETECTION.maxScanRows)
          .findIndex(
            (row) =>
              row.length === columns.headings.length &&
              columns.headings.every((heading, column) => isOneColumn(heading, row[column])),
          )
      : -1;
    const layout = columns && headerRow >= 0 ? { sheetIndex, headerRow, mapping: columns.mapping } : found;
    if (!choice || layout?.sheetIndex !== sheetIndex) continue;
    const sheet = sheets[sheetIndex];
    const isSameName = isNamedSo(choice, fileName);
    const ofSheet = isSameName && sheets.length > 1 && choice.kindsOfSheets?.[headingKey(sheet?.name)];
    const kind =
      ofSheet ||
      (sheet && goesOn(sheet, layout, isSameName, known, written) && choice.kind) ||
      (sheet && kindOfBoth(sheet, layout, fileName, known, written));
    return {
      sheetIndex,
      headerRow: layout.headerRow,
      mapping: layout.mapping,
      ...(kind && { defaultKind: kind }),
    };
  }
  if (!found) return null;
  const { sheetIndex, headerRow, mapping } = found;
  const defaultKind = kindOfTakings(sheets[sheetIndex]?.rows[headerRow], mapping);
  return { sheetIndex, headerRow, mapping, ...(defaultKind && { defaultKind }) };
}

const SOLD = /^(?:net|brut|toplam|gunluk|% ?\d{1,2}) satis(?:lar)?(?: tutari?)?$/;

/** "Ciro (KDV %10 dahil)" and "Net Satış" are what was earned, though no column beside them says so. */
function kindOfTakings(headings: Row = [], { kind, expenseAmount }: BookImportMapping): BookEntryKind | null {
  if (kind !== undefined || expenseAmount !== undefined) return null;
  const said = headings.map((heading = null) => sideSaid(heading)).find(Boolean);
  if (said) return said;
  const nouns = headings.map(nounOf);
  if (nouns.some((noun) => TURNOVER.test(noun))) return 'gelir';
  return nouns.some((noun) => SOLD.test(noun)) ? 'emtia_satis' : null;
}
