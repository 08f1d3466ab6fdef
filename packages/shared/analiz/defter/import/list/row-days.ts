// Of which day a row is: its own, the one above it, or that of its payment.
import { normalizeImportText, readDate } from '../../../../sheets/list-cells.ts';
import { type Cell, cellText, type Row } from '../../../../sheets/sheet.ts';
import { SPENDING_KINDS } from '../../entries.ts';
import { dayReader, daysAbove, monthsEnd } from '../days/month-ends.ts';
import { kindNamed } from '../headings/cells.ts';
import { matchColumn } from '../headings/layout.ts';
import { OF_MONTH } from '../kinds/words.ts';
import { cellIn, isFilledAt } from './amounts.ts';
import type { ListColumns } from './book-list.ts';

export interface RowDays {
  /** The list dates its rows by their payment. */
  isPaidOn: boolean;
  readDay: (cell: Cell) => string | null;
  /** Of a row whose own day isn't repeated. */
  above: (at: number) => string | null;
  /** Whether it has yet to be paid where no day stands. */
  isOwed: (row: Row) => boolean;
  /** The last day of the month for which a fee is asked that nobody has paid yet. */
  monthOwed: (row: Row) => string | null;
}

/** Whether a row is a cost, by its columns or its own word. */
export const isSpent = (row: Row, { amount, expenseAmount, kind }: ListColumns['mapping']): boolean =>
  (isFilledAt(row, expenseAmount) && !isFilledAt(row, amount)) ||
  SPENDING_KINDS.some((one) => one === kindNamed(row[kind ?? -1]));

export function rowDaysOf(list: ListColumns): RowDays {
  const { rows, headerRow, headings, below, mapping, ownColumns, defaultKind, bookType } = list;
  const days = [mapping.date, ownColumns.gelir.date, ownColumns.gider.date];
  const readDay = dayReader(
    [...new Set(days)].flatMap((column = -1) => below.map((row) => row[column] ?? null)),
    list,
  );
  const isPaidOn =
    matchColumn(normalizeImportText(cellIn(headings, mapping, 'date')), false) === 'collectedOn';
  const isOnPayment = list.livesOfDues || bookType === 'serbest_meslek';
  const month = headings.findIndex((heading) => OF_MONTH.test(normalizeImportText(heading)));
  // Who has no business may let a flat, and a row with a month of its own has nothing of the one above.
  const mayBeRent = (row: Row) =>
    cellText(row[list.tenant]) !== '' ||
    (!list.naceCode && defaultKind !== 'gider' && cellText(row[month]) !== '');
  const isOwed = (row: Row) => isPaidOn && (isOnPayment || (mayBeRent(row) && !isSpent(row, mapping)));
  const isOfCosts = SPENDING_KINDS.some((kind) => kind === defaultKind);
  return {
    isPaidOn,
    readDay,
    above: daysAbove(rows, headerRow, mapping, readDay),
    isOwed,
    monthOwed: (row) =>
      bookType === 'serbest_meslek' &&
      isOwed(row) &&
      !cellText(cellIn(row, mapping, 'date')) &&
      !isSpent(row, mapping) &&
      !isOfCosts
        ? readDate(monthsEnd(row[month] ?? null, list))
        : null,
  };
}
