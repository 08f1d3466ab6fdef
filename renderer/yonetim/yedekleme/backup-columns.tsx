/*
 * Defines how the table of backups presents an entry, restores and failed attempts included. Each
 * column gives a plain value through `accessorFn`, and some add a `cell` that draws it
 * differently. Kind and state are worked out from several fields by the two helpers above the
 * list.
 */
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { DataColumn } from '#kit/table/columns.ts';
import type { BackupEntry } from '#shared/contracts/yedek/yedek.ts';
import { formatDateTime } from '#shared/text/dates.ts';
import { formatFileSize } from '#shared/text/display.ts';
import { BACKUP_KIND_LABELS, KEY_WRAP_LABELS } from '#shared/yedek/kinds.ts';

/**
 * A restore is recorded among the backups but takes its label from here, not from the shared label
 * table.
 */
const kindOf = ({ kind }: BackupEntry) =>
  kind === 'geri_yukleme' ? 'Geri yükleme' : BACKUP_KIND_LABELS[kind];

/**
 * The order of the checks matters. Failure comes first, so a failed restore reads as failed;
 * restores come next, so `available` is consulted only for backups that succeeded.
 */
function stateOf({ status, kind, available }: BackupEntry) {
  if (status === 'hata') return { label: 'Başarısız', tone: 'danger' } as const;
  if (kind === 'geri_yukleme') return { label: 'Tamamlandı', tone: 'success' } as const;
  return available
    ? ({ label: 'Doğrulandı', tone: 'success' } as const)
    : ({ label: 'Dosya yerinde değil', tone: 'neutral' } as const);
}

export const BACKUP_COLUMNS: readonly DataColumn<BackupEntry>[] = [
  {
    id: 'at',
    header: 'Tarih',
    // The value stays as recorded; only the cell formats it.
    accessorFn: ({ at }) => at,
    cell: ({ at }) => <span className="tabular-nums">{formatDateTime(at)}</span>,
  },
  { id: 'kind', header: 'Tür', accessorFn: kindOf },
  {
    id: 'state',
    header: 'Durum',
    // The value is the label's text, the same words the badge shows.
    accessorFn: (entry) => stateOf(entry).label,
    cell: (entry) => <StatusBadge {...stateOf(entry)} />,
  },
  {
    id: 'size',
    header: 'Boyut',
    accessorFn: ({ sizeBytes }) => sizeBytes,
    cell: ({ sizeBytes }) => formatFileSize(sizeBytes),
    meta: { align: 'right' },
  },
  {
    id: 'opens',
    header: 'Açan',
    // An entry without a key wrap yields its empty value instead of a label lookup.
    accessorFn: ({ keyWrap }) => keyWrap && KEY_WRAP_LABELS[keyWrap],
  },
  {
    id: 'file',
    header: 'Dosya ve açıklama',
    accessorFn: ({ fileName }) => fileName,
    // Name and message are independent: either, both or neither may be drawn.
    cell: ({ fileName, message }) => (
      <>
        {fileName && <div className="break-all">{fileName}</div>}
        {message && <div className="text-muted">{message}</div>}
      </>
    ),
    meta: { wrap: true, maxWidth: '32rem' },
  },
];
