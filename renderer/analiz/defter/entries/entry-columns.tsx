/*
 * Defines the columns of the entry table, both for the screen and for export. An accessor gives a
 * column's plain value, a cell its look, and the meta data says how it is exported and how it
 * behaves in a narrow window. Amounts share the money helper, while the kind column needs a
 * separate text for export, because its state is shown as badges.
 */
import { MoneyCell } from '#kit/figures/money-cell.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { DataColumn } from '#kit/table/columns.ts';
import {
  BOOK_DOCUMENT_TYPE_LABELS,
  BOOK_ENTRY_KIND_DEFS,
  BOOK_ENTRY_SOURCE_LABELS,
  EXPENSE_CATEGORY_LABELS,
} from '#shared/analiz/defter/entries.ts';
import type { BookEntryDto } from '#shared/contracts/analiz/defter.ts';
import { formatDate } from '#shared/text/dates.ts';

/**
 * One function feeds both the accessor and the cell, so the value behind a column and the figure
 * shown can't drift apart. Amounts are in kuruş.
 */
const money = (
  id: string,
  header: string,
  minorOf: (entry: BookEntryDto) => number,
  givesWay = false,
): DataColumn<BookEntryDto> => ({
  id,
  header,
  accessorFn: minorOf,
  cell: (entry) => <MoneyCell minor={minorOf(entry)} />,
  meta: { align: 'right', exportType: 'para', givesWay },
});

/** An entry that doesn't count must not read like one that does. */
function kindWithState({ kind, status, collected, collectedOn }: BookEntryDto): string {
  // The first state that applies wins. A cancelled entry reads only “(iptal)”, even if it was also
  // uncollected, and a known collection day comes before the plain collected mark.
  const { label } = BOOK_ENTRY_KIND_DEFS[kind];
  if (status === 'iptal') return `${label} (iptal)`;
  if (collectedOn) return `${label} (${formatDate(collectedOn)} günü tahsil edildi)`;
  return collected ? label : `${label} (tahsil edilmedi)`;
}

export const ENTRY_COLUMNS: readonly DataColumn<BookEntryDto>[] = [
  {
    id: 'tarih',
    header: 'Tarih',
    // The accessor keeps the stored date; only the cell turns it into display text.
    accessorFn: ({ entryDate }) => entryDate,
    cell: ({ entryDate }) => formatDate(entryDate),
    meta: { alwaysShown: true, exportType: 'tarih' },
  },
  {
    id: 'tur',
    header: 'Tür',
    accessorFn: ({ kind }) => BOOK_ENTRY_KIND_DEFS[kind].label,
    // The badges on collection are tied to an active status, so a cancelled entry carries the one
    // badge that matters. A change to these states belongs in kindWithState too, or screen and
    // export will disagree.
    cell: ({ kind, status, collected, collectedOn }) => (
      <span className="flex flex-wrap items-center gap-x-2">
        {BOOK_ENTRY_KIND_DEFS[kind].label}
        {status === 'iptal' && <StatusBadge label="İptal" />}
        {status === 'aktif' && !collected && <StatusBadge tone="warning" label="Tahsil edilmedi" />}
        {status === 'aktif' && collectedOn && <StatusBadge label={`Tahsil ${formatDate(collectedOn)}`} />}
      </span>
    ),
    meta: { exportValue: kindWithState, maxWidth: 'clamp(7.5rem, 100vw - 64rem, 16rem)' },
  },
  {
    id: 'aciklama',
    header: 'Açıklama',
    accessorFn: ({ description }) => description,
    // In a narrow window it is cut short, but stays: what is to be cancelled is named by it.
    meta: { maxWidth: 'clamp(9rem, 100vw - 60rem, 16rem)', givesWay: false },
  },
  money('tutar', 'Tutar', ({ amountMinor }) => amountMinor),
  money('kdv', 'KDV', ({ vatMinor }) => vatMinor),
  { id: 'belgeNo', header: 'Belge no', accessorFn: ({ documentNo }) => documentNo },
  money('stopaj', 'Stopaj', ({ withholdingMinor }) => withholdingMinor),
  money('kdvTevkifat', 'Tevkif edilen KDV', ({ vatWithheldMinor }) => vatWithheldMinor, true),
  {
    id: 'giderTuru',
    header: 'Gider türü',
    // An entry without a category passes its empty value on instead of looking up a label for it.
    accessorFn: ({ expenseCategory }) => expenseCategory && EXPENSE_CATEGORY_LABELS[expenseCategory],
  },
  {
    id: 'belgeTuru',
    header: 'Belge türü',
    accessorFn: ({ documentType }) => BOOK_DOCUMENT_TYPE_LABELS[documentType],
  },
  { id: 'kaynak', header: 'Kaynak', accessorFn: ({ source }) => BOOK_ENTRY_SOURCE_LABELS[source] },
];
