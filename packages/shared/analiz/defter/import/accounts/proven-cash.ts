// On which side each row of a cash book is: its balance, what its rows say of themselves, or its words for coming and going tell.
import { normalizeImportText, readDate } from '../../../../sheets/list-cells.ts';
import { type Cell, cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { SALES_KINDS } from '../../entries.ts';
import { isOrdinaryCost } from '../../ordinary-words.ts';
import { kindNamed, numberIn } from '../headings/cells.ts';
import { NUMBERED, WENT } from '../headings/day-columns.ts';
import { moneySide } from '../headings/direction.ts';
import { datedTable } from '../headings/equations.ts';
import { detectBookImportLayout, layoutOf } from '../headings/layout.ts';
import { WITHIN } from '../headings/read-names.ts';
import { isSaidOf } from '../headings/said-columns.ts';
import { withColumns } from '../kinds/kind-column.ts';
import { holdsAmounts } from '../kinds/measures.ts';
import { sideTold } from './both-sides.ts';

/** What only invoices, goods, and the accounts of others have. */
const NO_CASH =
  /\b(?:fatura|kdv|vergi|matrah|vkn|ettn|urun|stok|mal|adet|firma|cari|unvan|musteri|hasta|danisan|ogrenci|muvekkil|kiraci|daire|personel|toptanci|siparis|plaka)|\bborc(?:u|umuz)\b|\bkalan borc/;
const OF_DEBTS = /^(?:borc|alacak)\b/;

/** A row's money by which of two sides it is on, and only one of them is that of what came in. */
interface Movements {
  row: Row;
  isFirst: boolean;
  amount: number;
}

interface Book {
  moved: readonly Movements[];
  /** The columns that hold the amounts, what tells the sides and the balance. */
  columns: readonly number[];
  /** What both sides are called. */
  names: readonly [string, string];
}

const minorIn = (row: Row, column: number): number => Math.round(numberIn(row, column).toNumber() * 100);

/** Whether what was moved on one side makes a column grow from row to row, and the other lowers it. */
function isGrowing(moved: readonly Movements[], balance: number): boolean | null {
  const steps = moved.slice(1).map(({ row, isFirst, amount }, at) => {
    const grown = minorIn(row, balance) - minorIn(moved[at]?.row ?? [], balance);
    return { grown, own: isFirst ? amount : -amount };
  });
  if (steps.length < 2) return null;
  if (steps.every(({ grown, own }) => grown === own)) return true;
  return steps.every(({ grown, own }) => grown === -own) ? false : null;
}

const told = (cell: Cell): 'received' | 'spent' | null =>
  sideTold(cell, false) ?? (isOrdinaryCost(normalizeImportText(cell)) ? 'spent' : null);

/** Whether the first side is that of income by what the rows say; both sides have to say it. */
function isToldByTexts({ moved, columns }: Book): boolean | null {
  const sides = moved.flatMap(({ row, isFirst }) =>
    row.flatMap((cell, column) => {
      const side = typeof cell === 'string' && !columns.includes(column) ? told(cell) : null;
      return side ? [{ isFirst, isIncome: side === 'received' }] : [];
    }),
  );
  const count = (isFirst: boolean, isIncome: boolean) =>
    sides.filter((one) => one.isFirst === isFirst && one.isIncome === isIncome).length;
  const isProven = (isFirst: boolean) => {
    const [came, went] = [count(isFirst, true), count(!isFirst, false)];
    const others = count(isFirst, false) + count(!isFirst, true);
    return came > 0 && went > 0 && came + went > 3 * others;
  };
  if (isProven(true)) return true;
  return isProven(false) ? false : null;
}

const sideNamed = (text: string): 'Gelir' | 'Gider' | null =>
  moneySide(text) ?? (WENT.test(normalizeImportText(text)) ? 'Gider' : null);

function isToldByNames([first, second]: Book['names']): boolean | null {
  const [one, other] = [sideNamed(first), sideNamed(second)];
  if (one === other) return null;
  return one === 'Gelir' || other === 'Gider';
}

function isFirstIncome(book: Book, balances: readonly number[]): boolean | null {
  const byTexts = isToldByTexts(book);
  // A customer's debt grows, too.
  if (book.names.some((name) => OF_DEBTS.test(normalizeImportText(name)))) return byTexts;
  const byBalance = balances.map((column) => isGrowing(book.moved, column)).find((one) => one !== null);
  // What is owed for goods that were taken grows as well.
  if (byBalance !== undefined && byTexts !== null && byBalance !== byTexts) return null;
  return byBalance ?? byTexts ?? isToldByNames(book.names);
}

/** Two columns of which each row has one. */
function ofTwoColumns(below: readonly Row[], money: readonly number[], headings: Row): Book[] {
  const pairs = money.flatMap((one, at) => money.slice(at + 1).map((other) => [one, other] as const));
  return pairs.flatMap(([one, other]): Book[] => {
    const moved = below.map((row) => {
      const [first, second] = [minorIn(row, one), minorIn(row, other)];
      return { row, isFirst: first !== 0, amount: first || second, isOne: !first !== !second };
    });
    const isParted =
      moved.every(({ isOne }) => isOne) && new Set(moved.map(({ isFirst }) => isFirst)).size > 1;
    return isParted
      ? [{ moved, columns: [one, other], names: [cellText(headings[one]), cellText(headings[other])] }]
      : [];
  });
}

/** One column of amounts beside a column with two words, or with a minus before what went out. */
function ofOneColumn(below: readonly Row[], money: readonly number[], headings: Row): Book[] {
  return money.flatMap((column): Book[] => {
    const amounts = below.map((row) => minorIn(row, column));
    if (!amounts.every(Boolean)) return [];
    if (amounts.some((amount) => amount < 0)) {
      const moved = below.map((row, at) => ({
        row,
        isFirst: (amounts[at] ?? 0) > 0,
        amount: Math.abs(amounts[at] ?? 0),
      }));
      return moved.some(({ isFirst }) => isFirst) ? [{ moved, columns: [column], names: ['', ''] }] : [];
    }
    return headings.flatMap((_, side): Book[] => {
      const words = [...new Set(below.map((row) => cellText(row[side]).trim()))];
      const [first = '', second = ''] = words;
      if (money.includes(side) || words.length !== 2 || !first || !second) return [];
      const moved = below.map((row, at) => ({
        row,
        isFirst: cellText(row[side]).trim() === first,
        amount: amounts[at] ?? 0,
      }));
      return [{ moved, columns: [column, side], names: [first, second] }];
    });
  });
}

/** What a sheet's rows come to on both sides as it is read. */
function sidesRead({ rows }: SheetData, counted: ReadonlySet<number>): readonly [number, number] | null {
  const { mapping } = detectBookImportLayout(rows) ?? {};
  if (mapping?.amount === undefined) return null;
  const { amount, expenseAmount, kind } = mapping;
  return rows.reduce<readonly [number, number]>(
    ([came, went], row, at) => {
      if (!counted.has(at)) return [came, went];
      const own = minorIn(row, amount);
      if (expenseAmount !== undefined) return [came + own, went + minorIn(row, expenseAmount)];
      const named = kind === undefined ? null : kindNamed(row[kind] ?? null);
      const isSpent = kind === undefined ? own < 0 : !named || !SALES_KINDS.includes(named);
      return isSpent ? [came, went + Math.abs(own)] : [came + own, went];
    },
    [0, 0],
  );
}

function cashIn(sheet: SheetData) {
  const { headerRow, headings, texts, below, day } = datedTable(sheet);
  const rows = below.filter((row) => readDate(row[day] ?? null));
  if (headerRow < 0 || rows.length < 3 || texts.some((text) => NO_CASH.test(text))) return null;
  const money = texts.flatMap((text, column) =>
    text && column !== day && !NUMBERED.test(text) && holdsAmounts(rows, column) ? [column] : [],
  );
  const books = [...ofTwoColumns(rows, money, headings), ...ofOneColumn(rows, money, headings)];
  for (const book of books) {
    const balances = money.filter((column) => !book.columns.includes(column));
    const isFirst = isFirstIncome(book, balances);
    // Whatever else its rows tell in figures is its balance.
    const isWhole = balances.every((column) => isGrowing(book.moved, column) !== null);
    if (isFirst !== null && isWhole) return { ...book, isFirst, balances, headerRow, headings };
  }
  return null;
}

/** A cash book with what came in and what went out in a column each, where it was read otherwise. */
export function withCashProven(sheet: SheetData, read: SheetData | undefined): SheetData {
  const book = isSaidOf(sheet) ? null : cashIn(sheet);
  if (!book) return sheet;
  const { moved, headerRow, headings, isFirst, columns, balances } = book;
  const sides = new Map(moved.map((one) => [one.row, one]));
  const sumOf = (isIncome: boolean) =>
    moved.reduce((sum, one) => sum + ((one.isFirst === isFirst) === isIncome ? one.amount : 0), 0);
  const places = new Set(sheet.rows.flatMap((row, at) => (sides.has(row) ? [at] : [])));
  const [came, went] = (read && sidesRead(read, places)) ?? [];
  if (came === sumOf(true) && went === sumOf(false)) return sheet;
  const cellOf = (isIncome: boolean) => (row: Row) => {
    const own = sides.get(row);
    return own && (own.isFirst === isFirst) === isIncome ? own.amount / 100 : null;
  };
  const whole = withColumns(sheet, headerRow, [
    { heading: 'Gelir', cellOf: cellOf(true) },
    { heading: 'Gider', cellOf: cellOf(false) },
  ]);
  const told = new Set([...columns, ...balances]);
  const isDescribed = layoutOf(headings, headerRow).mapping.description !== undefined;
  const text = headings.findIndex(
    (heading, column) =>
      cellText(heading) && !told.has(column) && moved.some(({ row }) => /\p{L}/u.test(cellText(row[column]))),
  );
  const named = (cell: Cell, column: number): Cell => {
    if (told.has(column)) return WITHIN;
    return column === text && !isDescribed ? 'Açıklama' : cell;
  };
  return {
    ...whole,
    rows: whole.rows.map((row, at) => {
      if (at < headerRow) return row;
      return row.map((cell, column) => {
        if (at === headerRow) return named(cell, column);
        return told.has(column) ? null : cell;
      });
    }),
  };
}
