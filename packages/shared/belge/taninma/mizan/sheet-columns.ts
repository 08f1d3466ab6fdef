import { type Cell, cellText, columnLetter, type Row } from '../../../sheets/sheet.ts';
import { foldChars } from '../../../text/folding.ts';
import { parseAmount } from '../../../text/number-cell.ts';
import type { ReadingAnswers, ReadingQuestion } from '../kontroller/question.ts';
import { accountText } from './account-rows.ts';
import { chooseColumns, openingKey, quantityKey } from './columns.ts';
import {
  headingText,
  isAmountHeading,
  MIZAN_COLUMNS,
  type MizanColumn,
  type MizanColumns,
  type MizanHeader,
  ownHeadings,
} from './header.ts';
import { type Quantity, quantitiesOf, sideOfHeading } from './quantities.ts';
import type { AmountColumn } from './reading.ts';

/** Merged headings cover at most this many columns. */
const WIDEST_HEADING = 4;

/** Headings that are repeated on each printed page say nothing of where the amounts stand. */
const isFilled = (key: MizanColumn, cell: Cell) =>
  key === 'name' || key === 'side' ? cellText(cell) !== '' : /\d/.test(cellText(cell));

/** A merged heading covers several columns, of which reports fill one: the first that holds anything. */
function filledColumns(headings: Row, body: readonly Row[], found: MizanColumns): MizanColumns {
  const taken = new Set(Object.values(found));
  const filledColumn = (key: MizanColumn, column: number) => {
    const heading = cellText(headings[column]);
    const covered = [column];
    for (let next = column + 1; covered.length < WIDEST_HEADING && !taken.has(next); next++) {
      const text = cellText(headings[next]);
      if (text && text !== heading) break;
      covered.push(next);
    }
    if (covered.length === 1) return column;
    return (
      covered.find((index) =>
        body.some((row) => isFilled(key, row[index]) && cellText(row[index]) !== cellText(headings[index])),
      ) ?? column
    );
  };
  const columns: MizanColumns = {};
  for (const key of MIZAN_COLUMNS) {
    const column = found[key];
    if (column !== undefined) columns[key] = filledColumn(key, column);
  }
  return columns;
}

const SIDE_CELL = /^\(?([ab]|borc|alacak)\)?$/;

/** "Bakiye" merged over the amount and its side, or over the balances of both sides. */
function withSecondBalance(headings: Row, body: readonly Row[], columns: MizanColumns): MizanColumns {
  const { debitBalance, creditBalance, side } = columns;
  if (debitBalance === undefined || creditBalance !== undefined || side !== undefined) return columns;
  const next = debitBalance + 1;
  const isCovered = ['', cellText(headings[debitBalance])].includes(cellText(headings[next]));
  if (!isCovered || Object.values(columns).includes(next)) return columns;
  if (body.some((row) => SIDE_CELL.test(foldChars(cellText(row[next]))))) return { ...columns, side: next };
  return body.some((row) => parseAmount(row[next])) ? { ...columns, creditBalance: next } : columns;
}

/** Each column with what stands above it; a merged heading covers the columns behind it, too. */
function columnHeadings(headings: Row, columns: MizanColumns, accounts: readonly Row[]): string[] {
  const texts: string[] = [];
  const holdsAmounts = (column: number) => accounts.some((row) => parseAmount(row[column]));
  for (let column = 0; column < Math.max(headings.length, widthOf(accounts)); column++) {
    const isCovered = !cellText(headings[column]) && column > 0 && !holdsAmounts(column - 1);
    texts.push(isCovered ? (texts[column - 1] ?? '') : headingText(headings[column]));
  }
  // "Bakiye" over the balances of both sides names none.
  if (columns.debitBalance !== undefined && columns.creditBalance !== undefined) {
    const pair = [columns.debitBalance, columns.creditBalance] as const;
    if (pair.every((column) => !sideOfHeading(texts[column] ?? '')))
      for (const [index, column] of pair.entries())
        texts[column] = `${index ? 'alacak' : 'borc'} ${texts[column]}`;
  }
  return texts;
}

const widthOf = (rows: readonly Row[]) => rows.reduce((widest, row) => Math.max(widest, row.length), 0);

const isAccountRow = (row: Row, column: number | undefined) =>
  column !== undefined && /^\d{3}/.test(accountText(row[column]));

const MAIN_CODE_LENGTH = 3;

/** "Kebir | Muavin": the column that begins with the main account and says more. */
function fullestCode(accounts: readonly Row[], column: number): number {
  const codes = (at: number) => accounts.map((row) => accountText(row[at]));
  const own = codes(column);
  const countOf = (texts: readonly string[]) => new Set(texts).size;
  const fuller = [column + 1, column + 2].find((at) => {
    const texts = codes(at);
    return (
      texts.every((text, index) => text.startsWith(own[index]?.slice(0, MAIN_CODE_LENGTH) ?? '')) &&
      countOf(texts) > countOf(own)
    );
  });
  return fuller ?? column;
}

export interface ReadColumns {
  columns: MizanColumns;
  amountColumns: AmountColumn[];
  question: ReadingQuestion | null;
}

/** Finds out what each column of a sheet is: by its heading and by what stands below it. */
export function readColumns(
  body: readonly Row[],
  { headings, columns: found }: MizanHeader,
  answers: ReadingAnswers,
): ReadColumns {
  const proposed = withSecondBalance(headings, body, filledColumns(headings, body, found));
  const accounts = body.filter((row) => isAccountRow(row, proposed.code));
  const named = { ...proposed, code: fullestCode(accounts, proposed.code ?? 0) };
  const texts = columnHeadings(headings, named, accounts);
  const own = ownHeadings(texts);
  const quantities = quantitiesOf(
    accounts,
    texts,
    { code: named.code, name: named.name },
    (column) => column === named.name || column === named.side || !isAmountHeading(texts[column] ?? ''),
  );
  const { columns, rivals } = chooseColumns(
    {
      named,
      quantities,
      isOther: ({ debit }) => Boolean(texts[debit]) && !own[debit],
      codes: accounts.map((row) => cellText(row[named.code])),
    },
    answers.sutun,
  );
  const headingOf = (column: number) => printedHeading(headings, column);
  const keys = new Map(Object.entries(columns).map(([key, column]) => [column, key]));
  return {
    columns,
    amountColumns: quantities
      .filter(({ debit, isCount }) => !isCount || keys.has(debit))
      .flatMap(({ debit, credit }) => (credit === null ? [debit] : [debit, credit]))
      .sort((a, b) => a - b)
      .map((column) => ({ key: keys.get(column) ?? null, column, heading: headingOf(column) })),
    question: rivals.length > 1 ? columnQuestion(rivals, headingOf, accounts, named.code) : null,
  };
}

/** As the file writes it, of a merged one what stands to the left. */
function printedHeading(headings: Row, column: number): string {
  for (let at = column; at >= 0; at--) {
    const text = cellText(headings[at]).replace(/\s+/g, ' ');
    if (text) return text;
  }
  return `${columnLetter(column)} sütunu`;
}

/** Names the columns by the first account in which they differ. */
function columnQuestion(
  rivals: readonly Quantity[],
  headingOf: (column: number) => string,
  accounts: readonly Row[],
  codeColumn: number,
): ReadingQuestion {
  const columnsOf = ({ debit, credit }: Quantity) => (credit === null ? [debit] : [debit, credit]);
  const amountOf = (row: Row, quantity: Quantity) =>
    columnsOf(quantity)
      .map((column) => cellText(row[column]) || '0')
      .join(' / ');
  const sample =
    accounts.find((row) => new Set(rivals.map((rival) => amountOf(row, rival))).size === rivals.length) ??
    accounts[0] ??
    [];
  return {
    key: 'sutun',
    text: 'Dosyada dönem sonu bakiyesi olabilecek birden çok tutar sütunu var; hangisi olduğunu tutarlar göstermiyor. Hangisi okunsun?',
    options: rivals.flatMap((rival) => {
      const label = `${columnsOf(rival).map(headingOf).join(' / ')} (${cellText(sample[codeColumn])} hesabında ${amountOf(sample, rival)})`;
      const option = { value: quantityKey(rival), label };
      // Without a column of closing balances the other one may be where the turnovers began.
      return rivals[0]?.isGross && !rival.isGross
        ? [option, { value: openingKey(rival), label: `${label}: devir, hareketlere eklensin` }]
        : [option];
    }),
  };
}
