// A column that holds one kind of income or cost, and what a row has in such columns.

import { type Decimal, ZERO } from '../../../../money/decimal.ts';
import { normalizeImportText, readNumber } from '../../../../sheets/list-cells.ts';
import { type Cell, cellText, type Row, type SheetData, widthOf } from '../../../../sheets/sheet.ts';
import { type BookEntryKind, type ExpenseCategory, SALES_KINDS } from '../../entries.ts';
import { isOrdinaryCost } from '../../ordinary-words.ts';
import type { BookImportMapping } from '../headings/columns.ts';
import { PLAIN_COST, TURNOVER } from './words.ts';

/** A sheet with further columns; those above the headings stay as they are. */
export function withColumns(
  sheet: SheetData,
  headerRow: number,
  added: readonly { heading: string; cellOf: (row: Row) => Cell }[],
): SheetData {
  if (!added.length) return sheet;
  const width = widthOf(sheet.rows.slice(headerRow));
  const widened = (row: Row, at: number): Row =>
    at < headerRow
      ? row
      : [
          ...Array.from({ length: width }, (_, column) => row[column]),
          ...added.map(({ heading, cellOf }) => (at === headerRow ? heading : cellOf(row))),
        ];
  return { ...sheet, rows: sheet.rows.map(widened) };
}

export const numberIn = (cell: Cell | undefined): Decimal | null => readNumber(cell ?? null).value;

type AmountColumn = Pick<KindColumn, 'column' | 'isReturned'>;

export const valueIn = (row: Row, { column, isReturned }: AmountColumn): Decimal | null => {
  const value = numberIn(row[column]);
  return value && isReturned ? value.abs().neg() : value;
};

export const sumIn = (row: Row, columns: readonly AmountColumn[]): Decimal | null =>
  columns.reduce<Decimal | null>((sum, column) => {
    const value = valueIn(row, column);
    return value ? (sum ?? ZERO).plus(value) : sum;
  }, null);

/** Amounts are rounded to the kuruş. */
export const TOLERATED = 0.02;

export interface KindColumn {
  column: number;
  heading: string;
  /** None where only the user knows whether it was received or paid. */
  kind: BookEntryKind | null;
  category: ExpenseCategory | null;
  /** It stands beside what was received, but may be a cost: neither its heading nor its rows tell. */
  isGuessed?: true;
  /** It is part of a total behind which costs stand: a list of income that tells no more. */
  isSummed?: true;
  /** It stands behind costs, and nothing else tells that it is one. */
  isAssumed?: true;
  /** Totals or what is left prove its side. */
  isProven?: boolean;
  /** It is named like a cost in a list whose columns don't tell whether they were received or paid. */
  isLikeCost?: true;
  /** Its heading says that the VAT is in its amounts, and nothing in the list tells how much. */
  holdsVat?: true;
  /** Goods sent back and discounts lower what stands beside them. */
  isReturned?: true;
}

/** A paper earns it; behind all that a shop sold, or behind its costs, it is one of them. */
export const ADVERTISED = /^(?:reklam|ilan)\b/;

const ALL_SOLD = /^(?:toplam )?satis(?:lar|lari)?$/;

export const isAllSoldOrSpent = (one: KindColumn): boolean => {
  const text = normalizeImportText(one.heading);
  return !isIncome(one) || ALL_SOLD.test(text) || TURNOVER.test(text);
};

/** Of a cost that bears its name two rows which agree with others are chance. */
export const bearsCostsName = ({ heading, category }: KindColumn): boolean =>
  category !== null ||
  PLAIN_COST.test(normalizeImportText(heading)) ||
  isOrdinaryCost(normalizeImportText(heading));

/** With a space that no list's own heading has. */
export const SUMS = { received: 'Gelir\u00a0tutarı', spent: 'Gider\u00a0tutarı' } as const;

/** Ends the heading of a charge that only figures prove, as no user types it. */
export const READ_AS_COST = '\u00a0gideri';
/** Ends the heading of income that only figures prove. */
export const READ_AS_INCOME = '\u00a0geliri';

const READ_AS = /\u00a0+(?:gider|gelir)i\u00a0?$/;

/** Whether figures have told a column's side, whatever else its heading says. */
export const isReadAs = (heading: string): boolean => READ_AS.test(heading);

/** A heading as its user has it. */
export const asNamed = (heading: string): string => heading.replace(READ_AS, '');

/** Whether what a row comes to by its kinds is what is read of it: it was added behind them. */
export const isReadByKinds = (
  headings: Row,
  { amount = -1 }: BookImportMapping,
  kinds: readonly KindColumn[],
): boolean =>
  kinds.length > 0 &&
  [SUMS.received, 'Tutar'].includes(cellText(headings[amount])) &&
  kinds.every((one) => isAdded(one) || one.column < amount);

export const isAdded = ({ heading }: Pick<KindColumn, 'heading'>) =>
  Object.values<string>(SUMS).includes(heading);

/** Sales, a turnover or a total, not one service of several. */
export const isOfTrade = ({ kind, heading, isSummed }: KindColumn): boolean =>
  kind === 'emtia_satis' || isSummed === true || TURNOVER.test(normalizeImportText(heading));

export const isKnown = ({ kind, category }: Pick<KindColumn, 'kind' | 'category'>) =>
  (kind ?? category) !== null;

export const isIncome = ({ kind }: KindColumn) => kind !== null && SALES_KINDS.includes(kind);

/** It says no more than whether money came in or went out. */
export const isPlain = ({ heading }: KindColumn) =>
  /^(?:gelir|gider|masraf|hasilat)(?:ler|lar|i)?(?: tutari)?$/.test(normalizeImportText(heading));
