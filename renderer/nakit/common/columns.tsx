import { Figure } from '#kit/figures/figure.tsx';
import type { FigureRecord } from '#kit/figures/format-figure.ts';
import { MoneyCell } from '#kit/figures/money-cell.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { Tone } from '#kit/page/tones.ts';
import type { ColumnMeta, DataColumn } from '#kit/table/columns.ts';
import { D } from '#shared/money/decimal.ts';
import { decimalToMinor } from '#shared/money/minor.ts';
import { figureNote } from '#shared/rapor/figure-cell.ts';
import { formatDate } from '#shared/text/dates.ts';
import { EMPTY_VALUE } from '#shared/text/display.ts';
import type { FigureDto } from '#shared/wire/figure-dto.ts';
import { useOpenSource } from '../../app/links/use-links.ts';

export const textColumn = <Row,>(
  id: string,
  header: string,
  textOf: (row: Row) => string | null,
  meta?: ColumnMeta<Row>,
): DataColumn<Row> => ({
  id,
  header,
  accessorFn: textOf,
  // A text that wraps keeps a readable width: other columns make room first.
  cell: (row) =>
    meta?.wrap ? <div className="min-w-48">{textOf(row) ?? <Dash />}</div> : (textOf(row) ?? <Dash />),
  meta,
});

/** A row without a date sorts after all others. */
export const dateColumn = <Row,>(
  id: string,
  header: string,
  dateOf: (row: Row) => string | null,
): DataColumn<Row> => ({
  id,
  header,
  accessorFn: (row) => dateOf(row) ?? '9999',
  cell: (row) => formatDate(dateOf(row)),
  meta: { exportType: 'tarih', exportValue: dateOf },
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
export function Money({ value, currency, align }: { value: FigureRecord; currency: string; align?: 'left' }) {
  return (
    <Figure value={value} format="money" currency={currency} align={align} onOpenSource={useOpenSource()} />
  );
}
