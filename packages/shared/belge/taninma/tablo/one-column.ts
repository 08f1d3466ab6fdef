/*
 * Cuts a statement down to one amount per item, or asks which column to read when the table does
 * not settle it. The main function first blanks the amounts of comparison and note columns, then
 * splits each row into labels with their amounts. Two or more items that still hold several
 * amounts send it on to look for a total column, then to the user's answer. Unwanted cells are
 * emptied rather than removed, so row and column indexes stay the same throughout. The column
 * listing relies on this when it sets the original table beside the rows that were read.
 */
import { type Decimal, ZERO } from '../../../money/decimal.ts';
import { amountIn } from '../../../sheets/list-cells.ts';
import { type Cell, cellText, columnLetter, type Row } from '../../../sheets/sheet.ts';
import { FOLDED_MONTH_NAMES } from '../../../text/dates.ts';
import { foldChars } from '../../../text/folding.ts';
import { answerTo, type ReadingAnswers, type ReadingQuestion } from '../kontroller/question.ts';
import { SUBTOTAL_TOLERANCE } from '../mizan/leaf-selection.ts';
import type { AmountColumn } from '../mizan/reading.ts';
import { isLabel, withoutNotes } from './direct-table.ts';
import { isComparison, isItem, itemCode, writtenEnd } from './periods.ts';

/** A label with the columns of its amounts; assets and liabilities may stand side by side. */
interface Item {
  label: string;
  amounts: readonly { column: number; amount: Decimal }[];
}

/**
 * Reads from left to right: a label opens an item and the amounts after it join the latest one, so
 * a row with assets and liabilities gives two items. Amounts before the first label belong to
 * nothing and are dropped. A zero is an amount too.
 */
function itemsOf(row: Row): Item[] {
  const items: { label: string; amounts: { column: number; amount: Decimal }[] }[] = [];
  for (const [column, cell] of row.entries()) {
    if (isLabel(cell)) items.push({ label: cellText(cell), amounts: [] });
    const amount = amountIn(cell);
    if (amount) items.at(-1)?.amounts.push({ column, amount });
  }
  return items;
}

/** Some forms print a group's sum behind its last item. */
function isSubtotalBehind(items: readonly Item[], at: number): boolean {
  // Only the first two amounts are looked at: the item's own and the one that may be the sum.
  const [own, behind] = items[at]?.amounts ?? [];
  if (!own || !behind) return false;
  let sum = own.amount;
  // Climbs from the item itself, adding what stands above it. With 10, 20 and 30 in one column and
  // 60 behind the 30, the sum goes 30, 50, 60 and matches. An earlier item with several amounts,
  // none, or one in another column ends the group without a match.
  for (let before = at; before >= 0; before--) {
    if (before < at) {
      const amounts = items[before]?.amounts ?? [];
      const [item] = amounts;
      if (amounts.length !== 1 || item?.column !== own.column) return false;
      sum = sum.plus(item.amount);
    }
    if (sum.minus(behind.amount).abs().lessThanOrEqualTo(SUBTOTAL_TOLERANCE.value)) return true;
  }
  return false;
}

const FEWEST_ITEMS = 2;

/** "01.2025" is no amount. */
const isHeading = (cell: Cell) => !amountIn(cell) || writtenEnd(cellText(cell)) !== null;

/**
 * Joins what stands above the column from top to bottom, skipping plain amounts and empty cells;
 * the result is '' when nothing is left.
 */
const headingOf = (headings: readonly Row[], column: number): string =>
  headings
    .map((row) => (isHeading(row[column]) ? cellText(row[column]).replace(/\s+/g, ' ') : ''))
    .filter(Boolean)
    .join(' ');

/** The columns of amounts as the table heads them; those of which `read` has none were left out. */
export function statementColumns(table: readonly Row[], read: readonly Row[]): AmountColumn[] {
  // The same index cuts both tables, so `read` must have its rows in the order of `table`. Without
  // any item it is 0: no row counts as a heading then, and columns are named by their letter.
  const firstItem = Math.max(table.findIndex(isItem), 0);
  const columnsOf = (rows: readonly Row[]) =>
    new Set(
      withoutNotes(rows)
        .slice(firstItem)
        .flatMap((row) => itemsOf(row).flatMap(({ amounts }) => amounts.map(({ column }) => column))),
    );
  const kept = columnsOf(read);
  return [...columnsOf(table)]
    .sort((a, b) => a - b)
    .map((column) => ({
      key: kept.has(column) ? 'tutar' : null,
      column,
      heading: headingOf(table.slice(0, firstItem), column) || `${columnLetter(column)} sütunu`,
    }));
}

/**
 * Matched against folded text, hence the plain letters. The short month names must be whole words,
 * or "mar" would be found inside longer ones.
 */
const SHORT_PERIOD = /\bceyrek|\bq[1-4]\b|\b(oca|sub|mar|nis|may|haz|tem|agu|eyl|eki|kas|ara)\b/;

/** A month or a quarter. */
function isPartOfYear(heading: string): boolean {
  const text = foldChars(heading);
  return (
    writtenEnd(text) !== null ||
    SHORT_PERIOD.test(text) ||
    FOLDED_MONTH_NAMES.some((name) => text.includes(name))
  );
}

type Amounts = Item['amounts'];

const sumOf = (amounts: Amounts) => amounts.reduce((sum, { amount }) => sum.plus(amount), ZERO);

/** Behind or before the months of an income statement stands their sum. */
function totalColumn(several: readonly Item[], headings: readonly Row[]): number | undefined {
  const columns = new Set(several.flatMap(({ amounts }) => amounts.map(({ column }) => column)));
  // The sum of all columns holds the total twice when the others add up to it: 10, 20, 30 and 60
  // give 120, and 120 − 60 − 60 = 0. Each item has to agree, and every other column must be headed
  // by a part of a year. An item without an amount in the candidate column counts as zero there.
  return [...columns].find(
    (own) =>
      [...columns].every((column) => column === own || isPartOfYear(headingOf(headings, column))) &&
      several.every(({ amounts }) => {
        const total = amounts.find(({ column }) => column === own)?.amount ?? ZERO;
        return sumOf(amounts).minus(total).minus(total).abs().lessThanOrEqualTo(SUBTOTAL_TOLERANCE.value);
      }),
  );
}

const WHOLE_YEAR = 'toplam';

/** The months of an income statement that prints no total make up its period together. */
function addedUp(rows: readonly Row[], columns: ReadonlySet<number>): Row[] {
  // The sum goes into the leftmost of the columns, even where that cell was empty, and the other
  // amounts are blanked so that nothing is counted twice. Rows without amounts in these columns,
  // such as headings, stay as they are.
  const first = Math.min(...columns);
  return rows.map((row) => {
    const amounts = [...columns].flatMap((column) => {
      const amount = amountIn(row[column]);
      return amount ? [{ column, amount }] : [];
    });
    if (!amounts.length) return row;
    const sum = sumOf(amounts).toNumber();
    return row.map((cell, column) =>
      column === first ? sum : columns.has(column) && amountIn(cell) ? null : cell,
    );
  });
}

export interface OneColumn {
  rows: readonly Row[];
  question: ReadingQuestion | null;
}

/**
 * A statement has one amount for each item once its earlier periods are left out. Where several remain nothing in them
 * tells the current one: the user does.
 */
export function withOneColumn(table: readonly Row[], answers: ReadingAnswers): OneColumn {
  const firstItem = table.findIndex(isItem);
  const headings = table.slice(0, Math.max(firstItem, 0));
  // Only rows above the first item can mark a column as a comparison. Its amounts go while its
  // text stays, since a label of the other side may stand in the same column.
  const compared = new Set(
    headings.flatMap((row) => [...row.keys()].filter((column) => isComparison(row[column]))),
  );
  const rows = withoutNotes(table).map((row) =>
    row.map((cell, column) => (compared.has(column) && amountIn(cell) ? null : cell)),
  );
  const items = rows.slice(Math.max(firstItem, 0)).flatMap(itemsOf);
  const several = items.filter(({ amounts }, at) => amounts.length > 1 && !isSubtotalBehind(items, at));
  // A company's name above the only amounts may read like a comparison.
  const hasAmounts = items.some(({ amounts }) => amounts.length > 0);
  // A single item with several amounts is not enough to ask about columns. When blanking has left
  // no amount at all, the table is returned untouched instead of empty.
  if (several.length < FEWEST_ITEMS) return { rows: hasAmounts ? rows : table, question: null };

  const withOnly = (isKept: (column: number) => boolean) =>
    rows.map((row) => row.map((cell, column) => (isKept(column) || !amountIn(cell) ? cell : null)));
  // With two amounts a pair of equal ones would pass as item and total (40 + 40 − 40 − 40 = 0), so
  // a total is sought only where some item has three or more.
  const total = several.some(({ amounts }) => amounts.length > 2)
    ? totalColumn(several, headings)
    : undefined;
  if (total !== undefined) return { rows: withOnly((column) => column === total), question: null };

  const count = Math.max(...several.map(({ amounts }) => amounts.length));
  // The example shown to the user should have a different amount in each column, otherwise the
  // options would look alike. Failing that, the first item serves.
  const sample =
    several.find(
      ({ amounts }) =>
        amounts.length === count && new Set(amounts.map(({ amount }) => amount.toString())).size === count,
    ) ?? several[0];
  const columns = new Set(several.flatMap(({ amounts }) => amounts.map(({ column }) => column)));
  const parts = [...columns].map((column) => headingOf(headings, column));
  // The sum is offered only if each column is a month or quarter, no two stand for the same
  // period, and more than half of the items have codes starting with 6. Balances at several month
  // ends must not be added together.
  const areParts =
    parts.every(isPartOfYear) &&
    new Set(parts.map((heading) => writtenEnd(foldChars(heading)) ?? heading)).size === parts.length &&
    several.filter(({ label }) => itemCode([label])?.startsWith('6')).length * 2 > several.length;
  const whole = {
    value: `${WHOLE_YEAR}/${count}`,
    label: `${count} sütunun toplamı (${sample?.label}: ${sumOf(sample?.amounts ?? []).toFixed(2)})`,
  };
  const question: ReadingQuestion = {
    key: 'sutun',
    text: `Tabloda her kalemin ${count} tutarı var; hangisinin bu dönemin olduğu başlıklardan anlaşılmıyor. Hangi sütun okunsun?`,
    options: [
      ...(areParts ? [whole] : []),
      ...(sample?.amounts ?? []).map(({ column, amount }, index) => ({
        value: `${index + 1}/${count}`,
        label: `${headingOf(headings, column) || `${index + 1}. tutar sütunu`} (${sample?.label}: ${amount.toFixed(2)})`,
      })),
    ],
  };
  const answer = answerTo(question, answers);
  // Until there is an answer the original table goes back, with the comparison columns still in
  // it.
  if (!answer) return { rows: table, question };
  if (answer === whole.value) return { rows: addedUp(rows, columns), question: null };

  // Each side of the balance sheet has its own columns.
  const wanted = Number(answer.split('/')[0]) - 1;
  // The answer is a position among an item's amounts, not a column. With assets in columns 1 and
  // 2, liabilities in 4 and 5, and the answer "2/2", columns 1 and 4 are emptied. Items with fewer
  // amounts are passed over here, as their positions would not line up.
  const left = new Set<number>();
  for (const { amounts } of several)
    if (amounts.length === count)
      for (const [index, { column }] of amounts.entries()) if (index !== wanted) left.add(column);
  return {
    rows: rows.map((row) => row.map((cell, column) => (left.has(column) && amountIn(cell) ? null : cell))),
    question: null,
  };
}
