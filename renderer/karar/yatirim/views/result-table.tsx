/*
 * Turns each table of a result into a card with a data table. The column descriptions pass through
 * dataColumn, and from there a cell takes two ways: cellOf makes what is seen on the screen, while
 * the inner function exported makes the plain value for the accessor and the export. Both find the
 * cell by the column's key, so a new shape of cell has to be handled in both.
 */
import type { ReactNode } from 'react';
import { MoneyCell } from '#kit/figures/money-cell.tsx';
import type { DataColumn } from '#kit/table/columns.ts';
import { DataTable } from '#kit/table/data-table.tsx';
import type { YatirimResult } from '#shared/karar/yatirim/analysis/results.ts';
import {
  type ResultCell,
  type ResultColumn,
  type ResultTable,
  resultTables,
} from '#shared/karar/yatirim/document/tables.ts';
import { formatDate } from '#shared/text/dates.ts';
import { EMPTY_VALUE, formatNumber, formatPercent } from '#shared/text/display.ts';
import { decimalTextToMinor } from '../../form/convert.ts';
import { CardSection } from '../../form/fields.tsx';
import { FigureValue } from './result-card.tsx';

/**
 * The id is the row's position in the table, written as text.
 */
type Row = { id: string; cells: ResultTable['rows'][number] };

/**
 * The order of the tests matters. Null goes first because its typeof is also "object"; figures
 * come next because they carry their own unit, whatever the column's type. Only plain values are
 * formatted by that type.
 */
function cellOf(cell: ResultCell | undefined, { type, decimals }: ResultColumn, currency: string): ReactNode {
  if (cell === null || cell === undefined) return <span className="text-muted">{EMPTY_VALUE}</span>;
  if (typeof cell === 'object') return <FigureValue figure={cell} currency={currency} />;
  if (type === 'para') return <MoneyCell amount={cell} currency={currency} />;
  if (type === 'yuzde') return formatPercent(cell, decimals);
  if (type === 'sayi') return formatNumber(cell, decimals);
  return type === 'tarih' ? formatDate(String(cell)) : cell;
}

/**
 * Texts and dates stand on the left and may wrap; numbers stand on the right and stay on one line.
 */
function dataColumn(column: ResultColumn, currency: string): DataColumn<Row> {
  const { key, label, type, decimals } = column;
  const isText = type === 'metin' || type === 'tarih';
  // Reduces a figure to its value. Amounts in a money column go through decimalTextToMinor, unlike
  // the decimal text that the screen formats, and null stays null rather than becoming a zero.
  const exported = ({ cells }: Row) => {
    const cell = cells[key] ?? null;
    const value = cell !== null && typeof cell === 'object' ? cell.value : cell;
    return type === 'para' && value !== null ? decimalTextToMinor(String(value)) : value;
  };
  return {
    id: key,
    header: label,
    accessorFn: exported,
    enableSorting: false,
    cell: ({ cells }) => cellOf(cells[key], column, currency),
    meta: {
      align: isText ? 'left' : 'right',
      wrap: isText,
      exportType: type,
      // A figure takes its status and note along beside the value; a plain or empty cell goes out
      // bare.
      exportValue: (row) => {
        const cell = row.cells[key];
        const value = exported(row);
        return typeof cell === 'object' && cell ? { value, status: cell.status, note: cell.note } : value;
      },
      exportCurrency: currency,
      exportDecimals: decimals,
    },
  };
}

/**
 * The storage key is built from the table's key alone, so tables with the same key share it across
 * results and currencies. Children are placed below the table, inside the same card.
 */
export const ResultTableCard = ({
  table,
  currency,
  children,
}: {
  table: ResultTable;
  currency: string;
  children?: ReactNode;
}) => (
  <CardSection className="grid-cols-1">
    <DataTable
      data={table.rows.map((cells, index) => ({ id: String(index), cells }))}
      columns={table.columns.map((column) => dataColumn(column, currency))}
      getRowId={({ id }) => id}
      caption={table.title}
      exportTitle={table.title}
      storageKey={`karar.yatirim.${table.key}`}
      maxHeight={420}
    />
    {children}
  </CardSection>
);

export const ResultTables = ({ result }: { result: YatirimResult }) =>
  resultTables(result).map((table) => (
    <ResultTableCard key={table.key} table={table} currency={result.currency} />
  ));
