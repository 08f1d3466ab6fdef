// What a list's columns are is the same each month: whoever has answered it isn't asked again.
import { normalizeImportText, readNumber } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { cellText, type Row } from '../../../../sheets/sheet.ts';
import type { BookType } from '../../../../sirket/companies/book-types.ts';
import { FOLDED_MONTH_NAMES } from '../../../../text/dates.ts';
import { type BookEntryKind, SALES_KINDS } from '../../entries.ts';
import { asNamed, isAdded, isReadByKinds, type KindColumn } from '../kinds/kind-column.ts';
import { holdsAmounts } from '../kinds/measures.ts';
import type { BookImportMapping } from './columns.ts';
import { BOOK_IMPORT_DETECTION, datedHeadingsOf, detectBookImportLayout } from './layout.ts';

/** A question that the next list with these columns asks again. */
export interface ColumnQuestion {
  /** Without the amounts and the columns of this list. */
  asked: string;
  headings: readonly string[];
  /** What was found in this list. */
  found: string;
  /** What to do where that isn't right. */
  advice: string;
  /** The same where its user tells the columns in the window. */
  choice?: string;
  /** What is missing is lost anew each month: an answer holds for this list alone. */
  isOfMonth?: boolean;
}

/** As what a column of amounts counts: on one side, on that of each row, or for nothing. */
export interface CountedColumn {
  heading: string;
  side: 'gelir' | 'gider' | 'satir' | 'vergi' | null;
  /** Of its rows. */
  largest: number;
  /** The user chose it, against what the headings say. */
  isChosen: boolean;
}

const NOT_COUNTED = { side: null, largest: 0 };

/** That a question doesn't matter for a column as long as that counts in this way. */
export interface ColumnAnswer {
  asked: string;
  heading: string;
  side: CountedColumn['side'];
  largest: number;
  /** The kind that was chosen for the list: one program may print receipts and costs under the same headings. */
  kind: BookEntryKind | null;
}

/** A row's own side is one of both. */
const isOtherwise = (one: CountedColumn['side'], other: CountedColumn['side']) =>
  one !== other && !([one, other].includes('satir') && one && other);

/** What to change in the file, and what to choose in the window instead. */
export type Advice = string | { inFile: string; choice: string };

/** `asked` says where its columns and their sum belong: "{sütunlar}", "{toplam}". */
export function columnQuestion(
  asked: string,
  columns: readonly { heading: string }[],
  advice: Advice,
  sum = '',
): ColumnQuestion {
  const headings = columns.map(({ heading }) => asNamed(heading));
  const found = asked.replace('{toplam}', () => sum).replace('{sütunlar}', () => headings.join(', '));
  return typeof advice === 'string'
    ? { asked, headings, found, advice }
    : { asked, headings, found, advice: advice.inFile, choice: advice.choice };
}

/** As its user is asked who may choose what some columns are. */
export const askedInWindow = (question: ColumnQuestion, chosen: readonly string[]): ColumnQuestion =>
  question.choice && question.headings.every((heading) => chosen.includes(heading))
    ? { ...question, advice: question.choice }
    : question;

export const questionText = ({ found, advice }: ColumnQuestion): string => `${found} ${advice}`;

const IN_MONTHS = new RegExp(`\\b(?:20\\d\\d|${FOLDED_MONTH_NAMES.join('|')})\\b`, 'g');

/** "Ocak Cirosu" and "Şubat Cirosu" are one column that goes on. */
export const headingKey = (heading: unknown): string =>
  normalizeImportText(heading).replace(IN_MONTHS, '').replace(/ +/g, ' ').trim();

/** Whether two months of a list have a column in common; a table of months has one for each. */
export const isOneColumn = (one: unknown, other: unknown): boolean =>
  headingKey(one) === headingKey(other) &&
  (headingKey(one) !== '' || normalizeImportText(one) === normalizeImportText(other));

/** Where a list has its headings, as its user has it. */
export function headingsRowOf(rows: readonly Row[]): number {
  const dated = datedHeadingsOf(rows);
  if (dated >= 0) return dated;
  const countTexts = (row: Row) => row.filter((cell) => /\p{L}/u.test(cellText(cell))).length;
  // Headings without a day have the most texts.
  const texts = rows.slice(0, BOOK_IMPORT_DETECTION.maxScanRows).map(countTexts);
  return texts.indexOf(Math.max(...texts));
}

/** What tells a list's next month from other lists: its headings as its user has them, in their order. */
export const listKey = (bookType: BookType, rows: readonly Row[]): string =>
  [bookType, ...Array.from(rows[headingsRowOf(rows)] ?? [], headingKey).filter(Boolean)].join(' | ');

const sideOf = (kind: BookEntryKind | null) =>
  kind === null ? 'satir' : SALES_KINDS.includes(kind) ? 'gelir' : 'gider';

/** The columns that hold amounts in this list. */
export function countedColumns(
  rows: readonly Row[],
  headerRow: number,
  mapping: BookImportMapping,
  kinds: readonly KindColumn[],
  defaultKind: BookEntryKind | null,
): CountedColumn[] {
  const headings = rows[headerRow] ?? [];
  const below = rows.slice(headerRow + 1).filter((row) => !row.some(namesTotal));
  const ofKinds = new Map(
    isReadByKinds(headings, mapping, kinds) ? kinds.map((one) => [one.column, one.kind ?? defaultKind]) : [],
  );
  const { amount, expenseAmount, ...others } = mapping;
  const told = detectBookImportLayout(rows)?.mapping.amount;
  const sideIn = (column: number): CountedColumn['side'] => {
    const kind = ofKinds.get(column);
    if (kind !== undefined) return sideOf(kind);
    if (column === expenseAmount) return 'gider';
    if (column === amount)
      return expenseAmount === undefined ? sideOf(mapping.kind === undefined ? defaultKind : null) : 'gelir';
    return Object.values(others).includes(column) ? 'vergi' : null;
  };
  return headings.flatMap((cell, column) => {
    const heading = cellText(cell);
    const amounts = below.map(
      (row) =>
        readNumber(row[column] ?? null)
          .value?.abs()
          .toNumber() ?? 0,
    );
    const largest = amounts.reduce((most, one) => Math.max(most, one), 0);
    return heading && largest && !isAdded({ heading }) && holdsAmounts(below, column)
      ? [{ heading, side: sideIn(column), largest, isChosen: column === amount && column !== told }]
      : [];
  });
}

export interface AskedColumns {
  questions: readonly ColumnQuestion[];
  columns: readonly CountedColumn[];
}

/** An answer holds for about as much: what cost 150 each month may bring 1.500 the next. */
const AS_MUCH = 3;

/** Parts what is still to be asked from what was answered before. */
export function askedOnce(
  { questions, columns }: AskedColumns,
  answers: readonly ColumnAnswer[],
  kind: BookEntryKind | null,
  /** Whether a column counts as its user has confirmed. */
  isKnown: (heading: string) => boolean = () => false,
): { doubts: string[]; confirmed: string[] } {
  const own = answers.filter((answer) => answer.kind === kind);
  const counted = new Map(columns.map((one) => [one.heading, one]));
  const isAnswered = ({ asked, headings, isOfMonth, choice }: ColumnQuestion) =>
    !isOfMonth &&
    headings.length > 0 &&
    headings.every((heading) => {
      if (choice && isKnown(heading)) return true;
      const { side, largest } = counted.get(heading) ?? NOT_COUNTED;
      return own.some(
        (answer) =>
          answer.asked === asked &&
          isOneColumn(answer.heading, heading) &&
          !isOtherwise(answer.side, side) &&
          largest <= answer.largest * AS_MUCH,
      );
    });
  const open = questions.filter((question) => !isAnswered(question));
  return {
    doubts: open.map(questionText),
    confirmed: questions.filter(isAnswered).map(({ found }) => `${found} Bunu daha önce onayladınız.`),
  };
}

/** The answers once a list was imported with all its questions: what it has counted otherwise is answered anew. */
export function withAnswersOf(
  { questions, columns }: AskedColumns,
  answers: readonly ColumnAnswer[],
  kind: BookEntryKind | null,
): ColumnAnswer[] {
  const counted = new Map(columns.map((one) => [one.heading, one]));
  const stillHold = answers.filter(({ heading, ...answer }) => {
    const now = columns.find((one) => isOneColumn(one.heading, heading));
    // Who loads a list again for a column has it counted after all.
    return !now || !(now.isChosen || (answer.kind === kind && isOtherwise(now.side, answer.side)));
  });
  const given = questions.flatMap(({ asked, headings }) =>
    headings.map((heading) => {
      const isSame = (one: ColumnAnswer) =>
        one.kind === kind && one.asked === asked && isOneColumn(one.heading, heading);
      const { side, largest } = counted.get(heading) ?? NOT_COUNTED;
      const before = stillHold.find(isSame)?.largest ?? 0;
      return { asked, heading, side, kind, largest: Math.max(largest, before) };
    }),
  );
  const isGiven = (answer: ColumnAnswer) =>
    given.some(
      ({ asked, heading }) =>
        answer.kind === kind && answer.asked === asked && isOneColumn(answer.heading, heading),
    );
  return [...stillHold.filter((answer) => !isGiven(answer)), ...given];
}
