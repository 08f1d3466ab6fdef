/*
 * Supplies the due date and amount columns for any line type that has the fields of `DueAmount`.
 * Accessors hand over the raw values, while the cells format them for reading.
 */
import type { DataColumn } from '#kit/table/columns.ts';
import { isIsoDate } from '#shared/dates/iso-date.ts';
import { fromMinor } from '#shared/money/minor.ts';
import { formatDate } from '#shared/text/dates.ts';
import { formatNumber } from '#shared/text/display.ts';

interface DueAmount {
  due: string;
  amountMinor: number | null;
  amount: string;
}

/** What couldn't be read shows as it stands in the file. */
export const dueAndAmount = <Line extends DueAmount>(): DataColumn<Line>[] => [
  {
    id: 'vade',
    header: 'Vade',
    accessorFn: ({ due }) => due,
    cell: ({ due }) => (isIsoDate(due) ? formatDate(due) : due),
    meta: { givesWay: false },
  },
  {
    id: 'tutar',
    header: 'Tutar',
    accessorFn: ({ amountMinor }) => amountMinor,
    // Tested against null, so an amount of 0 is still formatted as a number.
    cell: ({ amountMinor, amount }) => (amountMinor === null ? amount : formatNumber(fromMinor(amountMinor))),
    meta: { align: 'right' },
  },
];
