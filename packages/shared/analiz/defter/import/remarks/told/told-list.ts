// The columns that were counted beside the others, and what their user has told by the kind that he chose for all rows.
import { namesTotal } from '../../../../../sheets/list-total.ts';
import { cellText, type Row } from '../../../../../sheets/sheet.ts';
import { SALES_KINDS } from '../../../entries.ts';
import type { Advice } from '../../headings/column-questions.ts';
import { type KindColumn, SUMS } from '../../kinds/kind-column.ts';
import { holdsAmounts } from '../../kinds/measures.ts';
import type { BookList } from '../../list/book-list.ts';
import { ask, type Remark } from '../remark.ts';
import { sumIn } from './column-sums.ts';

export interface ToldList {
  list: BookList;
  /** Without totals. */
  rows: readonly Row[];
  /** The columns that aren't sums of others. */
  own: readonly KindColumn[];
  /** Those that hold amounts and weren't counted. */
  others: readonly { column: number; heading: string }[];
  /** What was received and what was spent are summed up apart. */
  hasSides: boolean;
  isOfIncome: boolean;
  isOfCosts: boolean;
}

export function toldListOf(list: BookList): ToldList {
  const { headings, mapping, kinds, defaultKind } = list;
  const { amount = -1, expenseAmount = -1 } = mapping;
  const rows = list.below.filter((row) => !row.some(namesTotal));
  const own = kinds.filter(({ column }) => column !== amount && column !== expenseAmount);
  const used = new Set([...Object.values(mapping), ...own.map(({ column }) => column)]);
  const isOfIncome = defaultKind !== null && SALES_KINDS.includes(defaultKind);
  return {
    list,
    rows,
    own,
    others: headings.flatMap((heading, column) =>
      cellText(heading) && !used.has(column) && holdsAmounts(rows, column)
        ? [{ column, heading: cellText(heading) }]
        : [],
    ),
    hasSides: cellText(headings[expenseAmount]) === SUMS.spent,
    isOfIncome,
    // Whoever says that a list is of costs has told it.
    isOfCosts: defaultKind !== null && !isOfIncome,
  };
}

/** Asks about columns with what they come to. */
export const askOf = (
  { rows }: ToldList,
  columns: readonly { column: number; heading: string }[],
  asked: string,
  advice: Advice,
): Remark[] => ask(columns, asked, advice, sumIn(rows, columns));
