/*
 * Builds a right-aligned table column that shows the decimal text but holds the amount in minor
 * units as its value.
 */
import { MoneyCell } from '#kit/figures/money-cell.tsx';
import type { DataColumn } from '#kit/table/columns.ts';
import { D } from '#shared/money/decimal.ts';
import { decimalToMinor } from '#shared/money/minor.ts';

/** A column of amounts that come as decimal text. */
export const moneyColumn = <Row,>(
  id: string,
  header: string,
  amountOf: (row: Row) => string,
): DataColumn<Row> => ({
  id,
  header,
  // As text '1000' would compare below '200'; as numbers they compare by amount.
  accessorFn: (row) => decimalToMinor(D(amountOf(row))),
  cell: (row) => <MoneyCell amount={amountOf(row)} />,
  meta: { align: 'right', exportType: 'para' },
});
