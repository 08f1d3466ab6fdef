// Where receipts and expenses have a column each, a row has an entry for each that is filled.

import type { Row } from '../../../../sheets/sheet.ts';
import { type BookEntryKind, SALES_KINDS, SPENDING_KINDS } from '../../entries.ts';
import type { PeriodDays } from '../days/month-ends.ts';
import type { BookImportMapping } from '../headings/columns.ts';
import { isFilledAt, readAmount } from '../list/amounts.ts';
import { type BookList, isOfCosts } from '../list/book-list.ts';
import { dayOfRow, Unreadable } from './readable.ts';
import type { MeaningRules } from './row-meaning.ts';

export interface ListRow {
  list: BookList;
  row: Row;
  /** Among the list's rows, from 0. */
  at: number;
  /** The days whose entries are read. */
  period: PeriodDays;
}

/** How one of a row's entries is read; mostly it is the only one. */
export type RowSide = MeaningRules;

type Sides = Record<'income' | 'expense', BookImportMapping>;

/** The columns of each side. What stands alone in its row has no other side whose tax that could be. */
function columnsOfSides({ list, row }: ListRow, expenseAmount: number): Sides {
  const { beside, ownColumns, taxes } = list;
  const { expenseAmount: _, expenseVat, ...common } = list.mapping;
  const { description, ...undescribed } = common;
  const hasBoth = isFilledAt(row, common.amount) && isFilledAt(row, expenseAmount);
  const isUntold =
    list.isRemark(row) || isOfCosts(list.headings[description ?? -1] ?? null) || list.isTextOfCost(row);
  const income = { ...(isUntold ? undescribed : common), ...ownColumns.gelir };
  const { date, cancelled } = common;
  const expense: BookImportMapping = beside
    ? {
        ...(date !== undefined && { date }),
        ...(cancelled !== undefined && { cancelled }),
        // In a row without a sale its words are those of the cost.
        ...(description !== undefined && !isFilledAt(row, common.amount) && { description }),
        amount: expenseAmount,
      }
    : { ...common, ...ownColumns.gider, amount: expenseAmount };
  if (expenseVat !== undefined) expense.vat = expenseVat;
  else if (taxes.isVatOfIncome !== undefined && (taxes.isToldOfSales || hasBoth)) {
    const other = taxes.isVatOfIncome ? expense : income;
    delete other.vat;
    delete other.vatWithheld;
  }
  if (taxes.isRateOfIncome) delete expense.vatRate;
  if (taxes.isIncomeTaxed !== undefined && (taxes.isToldTaxed || beside || hasBoth))
    delete (taxes.isIncomeTaxed ? expense : income).withholding;
  return { income, expense };
}

const SHARED_TAXES = ['vat', 'vatWithheld', 'withholding'] as const;

export function sidesOf(of: ListRow): RowSide[] {
  const { list, row, at } = of;
  const { mapping, bookType, isByKinds, beside } = list;
  const defaultKind = list.sections.kindAt(at) ?? list.plainKind;
  const { description: _, ...undescribed } = mapping;
  const isUntold = list.isRemark(row) && mapping.expenseAmount === undefined;
  const whole: RowSide = {
    mapping: isUntold ? undescribed : mapping,
    defaultKind,
    bookType,
    isByKinds,
    ...list.meaning,
  };
  if (mapping.expenseAmount === undefined) return [whole];
  const { income, expense } = columnsOfSides(of, mapping.expenseAmount);
  const isFilled = (column = -1) => {
    const { value, error } = readAmount(row[column] ?? null);
    return Boolean(error) || value?.isZero() === false;
  };
  const sides: { mapping: BookImportMapping; kinds: readonly BookEntryKind[]; plain: BookEntryKind }[] = [
    { mapping: income, kinds: SALES_KINDS, plain: 'gelir' },
    { mapping: expense, kinds: SPENDING_KINDS, plain: beside?.kind ?? 'gider' },
  ];
  const filled = sides.filter((side) => isFilled(side.mapping.amount));
  if (
    filled.length > 1 &&
    SHARED_TAXES.some((field) => income[field] === expense[field] && isFilled(income[field]))
  ) {
    dayOfRow(of, income);
    throw new Unreadable(
      'Satırda hem gelir hem gider var; KDV’nin ya da stopajın hangisine ait olduğu belli değil.',
    );
  }
  return filled.length
    ? filled.map(({ plain, ...side }) => ({
        ...whole,
        ...side,
        defaultKind: defaultKind && side.kinds.includes(defaultKind) ? defaultKind : plain,
      }))
    : [whole];
}
