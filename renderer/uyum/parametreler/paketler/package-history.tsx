/*
 * Shows the imported parameter packages as a table, one row for a package. A single query with an
 * empty payload feeds the rows and, through tabloDurumu, the rest of the table's state. The
 * columns are built once, outside the component, so the table gets the same array on every render.
 */
import { EmptyState } from '#kit/page/empty-state.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { DataColumn } from '#kit/table/columns.ts';
import { DataTable } from '#kit/table/data-table.tsx';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import type { PackageRecord } from '#shared/contracts/parametre/paket.ts';
import { formatDate, formatDateTime } from '#shared/text/dates.ts';
import { EMPTY_VALUE } from '#shared/text/display.ts';
import { useApiQuery } from '../../../app/api/hooks.ts';

/**
 * Both the column's accessor and its badge take their words from here, so the value the table
 * holds and the label on screen can't drift apart.
 */
const signatureText = ({ signatureOk }: PackageRecord) => (signatureOk ? 'Doğrulandı' : 'Doğrulanamadı');

const COLUMNS: readonly DataColumn<PackageRecord>[] = [
  { id: 'version', header: 'Paket sürümü', accessorFn: ({ version }) => version },
  {
    id: 'publishedAt',
    header: 'Yayın tarihi',
    // The accessor hands the table the stored date and cell the formatted one, so the display can
    // change without altering the value the table works with. The import time below is split in
    // the same way.
    accessorFn: ({ publishedAt }) => publishedAt,
    cell: ({ publishedAt }) => formatDate(publishedAt),
  },
  {
    id: 'signature',
    header: 'İmza',
    accessorFn: signatureText,
    cell: (row) => <StatusBadge tone={row.signatureOk ? 'success' : 'danger'} label={signatureText(row)} />,
  },
  {
    id: 'importedAt',
    header: 'İçe aktarma',
    accessorFn: ({ importedAt }) => importedAt,
    cell: ({ importedAt }) => formatDateTime(importedAt),
  },
  { id: 'importedBy', header: 'İçe aktaran', accessorFn: ({ importedByName }) => importedByName },
  {
    id: 'parameters',
    header: 'Parametre',
    accessorFn: ({ parameterCount }) => parameterCount,
    meta: { align: 'right' },
  },
  {
    id: 'calendar',
    header: 'Takvim kalemi',
    accessorFn: ({ calendarCount }) => calendarCount,
    meta: { align: 'right' },
  },
  { id: 'notes', header: 'Not', accessorFn: ({ notes }) => notes ?? EMPTY_VALUE },
];

export function PackageHistory() {
  const list = useApiQuery('uyum.paketler', {});
  return (
    <DataTable
      caption="İçe aktarılan parametre paketleri"
      exportTitle="Parametre paketleri"
      storageKey="uyum.parametre-paketleri"
      data={list.data}
      columns={COLUMNS}
      getRowId={({ id }) => id}
      {...tabloDurumu(list)}
      emptyState={
        <EmptyState
          title="Henüz paket içe aktarılmadı"
          description="Sunucudaki imzalı paketi “Resmî kaynaklardan güncelle” ile alın veya elinizdeki .zvparam dosyasını “Paket içe aktar” ile ekleyin."
        />
      }
    />
  );
}
