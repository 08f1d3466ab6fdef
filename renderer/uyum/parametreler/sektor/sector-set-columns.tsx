/*
 * Defines the columns of the sector data set table. An accessor gives the column's value, cell
 * where present draws it for the screen, and exportType marks the counts and dates for export. The
 * three count columns come from one helper, so they share alignment, format and export type.
 */
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { DataColumn } from '#kit/table/columns.ts';
import type { SectorDatasetDto } from '#shared/contracts/oran/sektor-kiyas.ts';
import { formatDate, formatDateTime } from '#shared/text/dates.ts';
import { formatInteger } from '#shared/text/display.ts';

type Column = DataColumn<SectorDatasetDto>;

const STATUS_LABELS = { aktif: 'Etkin', pasif: 'Pasif' } as const;

/**
 * The field name doubles as the column id. The union admits only the three count fields, so
 * formatInteger is not handed a text field by mistake.
 */
const count = (key: 'firmCount' | 'metricCount' | 'bandMetricCount', header: string): Column => ({
  id: key,
  header,
  accessorFn: (set) => set[key],
  cell: (set) => formatInteger(set[key]),
  meta: { align: 'right', exportType: 'tamsayi' },
});

export const SECTOR_SET_COLUMNS: readonly Column[] = [
  { id: 'nace', header: 'NACE', accessorFn: ({ naceCode }) => naceCode, meta: { alwaysShown: true } },
  { id: 'sektor', header: 'Sektör', accessorFn: ({ naceName }) => naceName, meta: { maxWidth: '18rem' } },
  { id: 'yil', header: 'Veri yılı', accessorFn: ({ year }) => String(year) },
  { id: 'olcek', header: 'Ölçek', accessorFn: ({ scaleLabel }) => scaleLabel },
  {
    id: 'durum',
    header: 'Durum',
    // The column's value is the label rather than the code: aktif becomes Etkin here as well as in
    // the badge.
    accessorFn: ({ status }) => STATUS_LABELS[status],
    cell: ({ status }) => (
      <StatusBadge tone={status === 'aktif' ? 'success' : 'neutral'} label={STATUS_LABELS[status]} />
    ),
  },
  count('firmCount', 'Firma'),
  count('metricCount', 'Oran'),
  count('bandMetricCount', 'Bant veren oran'),
  {
    id: 'kaynak',
    header: 'Kaynak',
    accessorFn: ({ sourceName, sourceFile }) => `${sourceName} · ${sourceFile}`,
    meta: { maxWidth: '18rem' },
  },
  {
    id: 'erisim',
    header: 'Erişim',
    // This column is exported as a day, whereas the upload time below keeps its hour in both the
    // cell and the export type.
    accessorFn: ({ sourceAccessedAt }) => sourceAccessedAt,
    cell: ({ sourceAccessedAt }) => formatDate(sourceAccessedAt),
    meta: { exportType: 'tarih' },
  },
  {
    id: 'yukleme',
    header: 'Yükleme',
    accessorFn: ({ createdAt }) => createdAt,
    cell: ({ createdAt }) => formatDateTime(createdAt),
    meta: { exportType: 'tarihsaat' },
  },
  { id: 'yukleyen', header: 'Yükleyen', accessorFn: ({ createdByName }) => createdByName },
];
