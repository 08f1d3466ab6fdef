import { MoneyCell } from '#kit/figures/money-cell.tsx';
import type { DataColumn } from '#kit/table/columns.ts';
import { minorToDecimal } from '#shared/money/minor.ts';
import { formatDate } from '#shared/text/dates.ts';
import { EMPTY_VALUE, formatInteger } from '#shared/text/display.ts';

/** An exported money column has one currency; amounts in several are exported as numbers. */
const plainAmount = (minor: number | null) => (minor === null ? null : minorToDecimal(minor).toFixed());

/** An amount that a row doesn't have is a dash: nobody is waiting for it. */
export const moneyColumn = <Row,>(
  id: string,
  header: string,
  minorOf: (row: Row) => number | null,
  currencyOf?: (row: Row) => string,
): DataColumn<Row> => ({
  id,
  header,
  accessorFn: minorOf,
  cell: (row) =>
    minorOf(row) === null ? EMPTY_VALUE : <MoneyCell minor={minorOf(row)} currency={currencyOf?.(row)} />,
  meta: currencyOf
    ? { align: 'right', exportType: 'sayi', exportValue: (row) => plainAmount(minorOf(row)) }
    : { align: 'right', exportType: 'para' },
});

export const countColumn = <Row,>(
  id: string,
  header: string,
  countOf: (row: Row) => number,
): DataColumn<Row> => ({
  id,
  header,
  accessorFn: countOf,
  cell: (row) => formatInteger(countOf(row)),
  meta: { align: 'right', exportType: 'tamsayi' },
});

export const dateColumn = <Row,>(dateOf: (row: Row) => string | null): DataColumn<Row> => ({
  id: 'tarih',
  header: 'Tarih',
  accessorFn: dateOf,
  cell: (row) => formatDate(dateOf(row)),
  meta: { exportType: 'tarih' },
});
