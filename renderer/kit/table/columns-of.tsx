// The usual kinds of columns. A list may hold several currencies, so it exports its amounts as plain
// numbers beside a column of currencies.

import { localDateIso } from '#shared/dates/iso-date.ts';
import { minorToLira } from '#shared/money/minor.ts';
import { formatDate } from '#shared/text/dates.ts';
import { EMPTY_VALUE, formatPercent, readDecimal } from '#shared/text/display.ts';
import type { FigureDto } from '#shared/wire/figure-dto.ts';
import { Figure } from '../figures/figure.tsx';
import { MoneyCell } from '../figures/money-cell.tsx';
import { StatusBadge } from '../page/status-badge.tsx';
import type { Tone } from '../page/tones.ts';
import type { ColumnMeta, DataColumn } from './columns.ts';

/**
 * Looked up by the raw status and not by its label. A status that isn't listed gives the badge no
 * tone.
 */
const STATUS_TONES: Readonly<Record<string, Tone>> = {
  aktif: 'success',
  odendi: 'success',
  alindi: 'success',
  tamamlandi: 'success',
  bekliyor: 'info',
  iade_bekliyor: 'info',
  kismi: 'warning',
  gecikmis: 'danger',
};

const Empty = () => <span className="text-muted">{EMPTY_VALUE}</span>;

/** The builders of one table's columns; `currencyOf` tells in what a row's amounts are. */
export function columnsOf<Row>(currencyOf: (row: Row) => string | null = () => 'TRY') {
  type Meta = ColumnMeta<Row>;
  /** A type of their own would read the exported lira as kuruş. */
  type MoneyMeta = Omit<Meta, 'exportType' | 'exportValue'>;
  // Naming an `exportType` also drops `unitOf` from the column, so the export then goes by that
  // type and not by each row's unit.
  type FigureMeta = Meta & { exportType?: Exclude<Meta['exportType'], 'para'> };
  type Read<Value> = (row: Row) => Value | null | undefined;
  // The header serves as the id, and ids must be unique in a table. Where two columns share a
  // header, one has to be given another id, as the cash table does for its company column.
  const column = (header: string, rest: Omit<DataColumn<Row>, 'id' | 'header'>): DataColumn<Row> => ({
    id: header,
    header,
    ...rest,
  });
  // Spread before the caller's `meta` in the builders below, so that a single column can still
  // override it.
  const amount = { align: 'right', exportType: 'sayi', exportDecimals: 2 } as const;

  const text = (header: string, read: Read<string>, meta?: Meta) =>
    column(header, {
      accessorFn: read,
      // `||` gives the placeholder for an empty text too, where `??` would leave the cell blank.
      cell: (row) => read(row) || <Empty />,
      meta: { maxWidth: '18rem', plainText: true, ...meta },
    });

  return {
    text,
    // Uses the same reader as the amounts, so the column and the amounts beside it can't name
    // different currencies.
    currency: () => text('Para birimi', currencyOf, { givesWay: true }),
    count: (header: string, read: Read<number>, meta?: Meta) =>
      column(header, { accessorFn: read, meta: { align: 'right', exportType: 'tamsayi', ...meta } }),
    /** `late` marks a date that has passed with something left to do. */
    date: (header: string, read: Read<string>, { late, ...meta }: Meta & { late?: Read<boolean> } = {}) =>
      column(header, {
        accessorFn: read,
        // The missing date is dealt with first, so `late` is never asked about a row without one.
        cell: (row) => {
          if (!read(row)) return <Empty />;
          const date = formatDate(read(row));
          return late?.(row) ? (
            <StatusBadge tone="danger" label={date} description="Tarihi geçti" />
          ) : (
            <span className="tabular-nums">{date}</span>
          );
        },
        meta: { exportType: 'tarih', givesWay: false, ...meta },
      }),
    money: (header: string, read: Read<number>, meta?: MoneyMeta) => {
      // Sorting and export take the converted value, while the cell is handed the minor units as
      // they were read. Undefined becomes null before the conversion.
      const value = (row: Row) => {
        const minor = read(row) ?? null;
        return minorToLira(minor);
      };
      return column(header, {
        accessorFn: value,
        cell: (row) =>
          value(row) ? <MoneyCell minor={read(row)} currency={currencyOf(row) ?? undefined} /> : <Empty />,
        meta: { ...amount, currencyOf, exportValue: (row) => value(row)?.toString() ?? null, ...meta },
      });
    },
    percent: (header: string, read: Read<string>, meta?: Meta) =>
      column(header, {
        // The parsed number is there for sorting. The cell and the export both start from the text
        // as it was read.
        accessorFn: (row) => readDecimal(read(row)),
        cell: (row) => formatPercent(read(row), 2),
        meta: {
          align: 'right',
          exportType: 'yuzde',
          exportDecimals: 2,
          exportValue: (row) => read(row) ?? null,
          ...meta,
        },
      }),
    /** A row without the figure has an empty cell. */
    figure: (header: string, read: Read<FigureDto>, meta?: FigureMeta) =>
      column(header, {
        // Sorted by the number inside the figure, as the figure itself is an object.
        accessorFn: (row) => readDecimal(read(row)?.value),
        cell: (row) => {
          const figure = read(row);
          return figure && <Figure value={figure} currency={currencyOf(row) ?? undefined} />;
        },
        meta: {
          ...amount,
          ...(!meta?.exportType && { unitOf: (row) => read(row)?.unit }),
          // Only money has a currency. In a column of mixed units a row that counts something else
          // answers null, so its number isn't labelled with one.
          currencyOf: (row) => (read(row)?.unit === 'para' ? currencyOf(row) : null),
          // Status and note go along with the value, so an estimated figure can still be told from
          // a certain one in the export.
          exportValue: (row) => {
            const figure = read(row);
            return figure ? { value: figure.value, status: figure.status, note: figure.note } : null;
          },
          ...meta,
        },
      }),
    // A `tones` map passed here replaces the default one and isn't merged with it, so it has to
    // name every status that needs a colour.
    status: (
      labels: Readonly<Record<string, string>>,
      read: (row: Row) => string,
      header = 'Durum',
      tones = STATUS_TONES,
    ) =>
      column(header, {
        // Sorts by the label that the user sees. A status without a label stands for itself, here
        // as in the cell.
        accessorFn: (row) => labels[read(row)] ?? read(row),
        cell: (row) => <StatusBadge label={labels[read(row)] ?? read(row)} tone={tones[read(row)]} />,
        meta: { givesWay: false },
      }),
  };
}

/**
 * Compares as text, which follows time only for dates written year first with leading zeros:
 * "2026-03-09" comes before "2026-03-10". The day is that of the local calendar, and today hasn't
 * passed yet because the comparison is strict. Null has never passed.
 */
export const hasPassed = (date: string | null): boolean => date !== null && date < localDateIso(new Date());
