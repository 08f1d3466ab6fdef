/*
 * Builds table columns from small reader functions, so a table states only how to get a text,
 * date, amount or badge out of its row. An amount column reads its row three ways: a number to
 * sort by, a cell to show, and a value with currency for export. They differ when the amount is
 * missing: sorting uses zero, the cell a dash, the export null. Figure cells go through the money
 * component, which adds the way to the sources.
 */
import { Figure } from '#kit/figures/figure.tsx';
import type { FigureRecord } from '#kit/figures/format-figure.ts';
import { MoneyCell } from '#kit/figures/money-cell.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { Tone } from '#kit/page/tones.ts';
import type { ColumnMeta, DataColumn } from '#kit/table/columns.ts';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { D } from '#shared/money/decimal.ts';
import { decimalToMinor } from '#shared/money/minor.ts';
import { figureNote } from '#shared/rapor/figure-cell.ts';
import { EMPTY_VALUE } from '#shared/text/display.ts';
import type { FigureDto } from '#shared/wire/figure-dto.ts';
import { useOpenSource } from '../../app/links/use-links.ts';

// The kit's columns under fixed ids; amounts lead to their records and are exported with their own currency.

export function textColumn<Row>(
  id: string,
  header: string,
  textOf: (row: Row) => string | null,
  meta?: ColumnMeta<Row>,
): DataColumn<Row> {
  // The id comes after the spread so that it wins over one set by the kit's builder.
  const column = { ...columnsOf<Row>().text(header, textOf, meta), id };
  // A text that wraps keeps a readable width: other columns make room first.
  return meta?.wrap
    ? { ...column, cell: (row) => <div className="min-w-48">{column.cell?.(row)}</div> }
    : column;
}

/** In a narrow window the column gives way to the others. */
export const makingRoom = <Row,>(column: DataColumn<Row>): DataColumn<Row> => ({
  ...column,
  meta: { ...column.meta, givesWay: true },
});

/** A row without a date sorts after all others. */
export const dateColumn = <Row,>(
  id: string,
  header: string,
  dateOf: (row: Row) => string | null,
): DataColumn<Row> => ({
  ...columnsOf<Row>().date(header, dateOf, { exportValue: dateOf }),
  id,
  // Dates compare as text here, so 2025-03-01 stays below 9999; the export still gets null.
  accessorFn: (row) => dateOf(row) ?? '9999',
});

export const minorColumn = <Row extends { currency: string }>(
  id: string,
  header: string,
  minorOf: (row: Row) => number | null,
): DataColumn<Row> => ({
  id,
  header,
  accessorFn: (row) => minorOf(row) ?? 0,
  cell: (row) =>
    minorOf(row) === null ? <Dash /> : <MoneyCell minor={minorOf(row)} currency={row.currency} />,
  meta: {
    align: 'right',
    exportType: 'para',
    exportValue: (row) => ({ value: minorOf(row), status: 'kesin', currency: row.currency }),
  },
});

export function figureColumn<Row>(
  id: string,
  header: string,
  figureOf: (row: Row) => FigureDto | null,
  currencyOf: (row: Row) => string,
): DataColumn<Row> {
  // Turns the decimal text into minor units for sorting and export; no figure, or a figure without
  // a value, gives null.
  const minorOf = (row: Row) => {
    const value = figureOf(row)?.value;
    return value ? decimalToMinor(D(value)) : null;
  };
  return {
    id,
    header,
    accessorFn: (row) => minorOf(row) ?? 0,
    cell: (row) => {
      const value = figureOf(row);
      // The test is on the figure, not on its value: a figure whose value is missing still reaches
      // Money with its status and sources.
      return value ? <Money value={value} currency={currencyOf(row)} /> : <Dash />;
    },
    meta: {
      align: 'right',
      exportType: 'para',
      exportValue: (row) => {
        const value = figureOf(row);
        return (
          value && {
            value: minorOf(row),
            status: value.status,
            ...figureNote(value),
            currency: currencyOf(row),
          }
        );
      },
    },
  };
}

export const currencyOfRow = ({ currency }: { currency: string }): string => currency;

/**
 * The id is fixed, so a table can hold one such column; rows sort by the badge's label.
 */
export const badgeColumn = <Row,>(
  header: string,
  badgeOf: (row: Row) => { label: string; tone: Tone; description?: string },
): DataColumn<Row> => ({
  id: 'durum',
  header,
  accessorFn: (row) => badgeOf(row).label,
  cell: (row) => <StatusBadge {...badgeOf(row)} />,
});

export const Dash = () => <span className="text-muted">{EMPTY_VALUE}</span>;

/** An amount whose sources lead to their records. */
export function Money(props: {
  value: FigureRecord;
  currency: string;
  align?: 'left';
  onSourcesOpened?(): void;
}) {
  return <Figure format="money" onOpenSource={useOpenSource()} {...props} />;
}
