/*
 * Shows due payments as one table whose columns are fixed here, while the caller adds row actions,
 * toolbar, caption and empty state. Each column reads the item through the shared builders, and
 * the status column draws its badges with a component of its own. Amounts take their currency from
 * the row, so one table can mix currencies.
 */
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { CashTable } from '#kit/table/cash-table.tsx';
import type { DataColumn } from '#kit/table/columns.ts';
import type { DataTableProps } from '#kit/table/data-table.tsx';
import { idOf } from '#kit/table/row-actions.ts';
import type { DueItem } from '#shared/contracts/nakit/daily-views.ts';
import { dueStatus, isPartlyPaid, itemLabel } from '#shared/nakit/texts.ts';
import { formatDate } from '#shared/text/dates.ts';
import {
  currencyOfRow,
  Dash,
  dateColumn,
  figureColumn,
  makingRoom,
  minorColumn,
  textColumn,
} from './columns.tsx';

/**
 * The conditions are independent, so an item that is overdue, partly paid and awaiting approval
 * shows three badges side by side; with none met the row of badges is empty.
 */
export function DueStatus({ item }: { item: DueItem }) {
  return (
    <div className="flex flex-wrap gap-1">
      {item.overdue && <StatusBadge label="Gecikmiş" tone="danger" description="Vadesi geçmiş, ödenmemiş." />}
      {item.postponed && (
        <StatusBadge
          label="Ertelendi"
          tone="info"
          description={`Takip tarihi ${formatDate(item.followupDate)}; vade değişmedi.`}
        />
      )}
      {isPartlyPaid(item) && (
        <StatusBadge label="Kısmen ödendi" tone="warning" description="Taksidin bir bölümü ödendi." />
      )}
      {item.openApprovals > 0 && (
        <StatusBadge
          label="Onay bekliyor"
          tone="accent"
          description={`${item.openApprovals} sonuçlanmamış ödeme talebi var.`}
        />
      )}
      {!item.amountKnown && (
        <StatusBadge label="Tutar eksik" description="Tutar girilmediği için kalan bilinmiyor." />
      )}
      {!item.dueDate && <StatusBadge label="Vade eksik" description="Vade girilmemiş." />}
    </div>
  );
}

/**
 * Held outside the component, so the table gets the same array on each render.
 */
const COLUMNS: readonly DataColumn<DueItem>[] = [
  textColumn('banka', 'Banka', ({ bankName }) => bankName),
  {
    id: 'kalem',
    header: 'Ürün ve taksit',
    accessorFn: itemLabel,
    cell: (item) => <div className="min-w-48 font-medium">{itemLabel(item)}</div>,
    meta: { wrap: true },
  },
  dateColumn('vade', 'Vade', ({ dueDate }) => dueDate),
  makingRoom({
    ...dateColumn<DueItem>('takip', 'Takip günü', ({ trackingDate }) => trackingDate),
    // Replaces only the cell. An item that was not postponed shows a dash, yet sorting and export
    // still use its tracking date.
    cell: ({ postponed, trackingDate }) => (postponed ? formatDate(trackingDate) : <Dash />),
  }),
  makingRoom(textColumn<DueItem>('para', 'Para birimi', currencyOfRow)),
  makingRoom(minorColumn('planlanan', 'Taksit / vade tutarı', ({ plannedMinor }) => plannedMinor)),
  makingRoom(minorColumn('odenen', 'Ödenen', ({ paidMinor }) => paidMinor)),
  figureColumn<DueItem>('kalan', 'Kalan', ({ remaining }) => remaining, currencyOfRow),
  {
    id: 'durum',
    header: 'Durum',
    accessorFn: dueStatus,
    enableSorting: false,
    // The badges are for the eye; the accessor gives the same column a plain text.
    cell: (item) => <DueStatus item={item} />,
  },
];

type Props = Omit<DataTableProps<DueItem>, 'data' | 'columns' | 'getRowId'> & {
  items: readonly DueItem[] | undefined;
};

/**
 * The caller's props are spread first, so data, columns and row ids can't be overridden. Items may
 * be undefined, as before the first answer.
 */
export function DueTable({ items, ...table }: Props) {
  return <CashTable {...table} data={items} columns={COLUMNS} getRowId={idOf} />;
}
