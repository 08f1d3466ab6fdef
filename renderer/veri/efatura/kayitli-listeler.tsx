/*
 * Lists a company's saved invoice files in a table and lets the user archive one with a reason.
 * One query brings active and archived lists together, and the toggle filters them in the browser.
 * The row action opens a dialog through `archiving`, whose `run` sends the change.
 */
import { type ReactNode, useState } from 'react';
import { MoneyCell } from '#kit/figures/money-cell.tsx';
import { ArchiveToggle } from '#kit/page/archive-toggle.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { useReasonAction } from '#kit/record/use-reason-action.tsx';
import { usePermission } from '#kit/session/permission.ts';
import type { DataColumn } from '#kit/table/columns.ts';
import { DataTable } from '#kit/table/data-table.tsx';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import { MUTABAKAT_DOSYA_TURU_ADLARI } from '#shared/beyanname/mutabakat/invoice-list.ts';
import type { MutabakatDosyasi } from '#shared/contracts/beyanname/mutabakat.ts';
import { formatInteger } from '#shared/text/display.ts';
import { useApiMutation, useApiQuery } from '../../app/api/hooks.ts';
import { dateRangeOf } from './date-range.ts';

const COLUMNS: readonly DataColumn<MutabakatDosyasi>[] = [
  {
    id: 'dosya',
    header: 'Dosya',
    // The accessor gives the table the bare file name, while the cell adds the archive badge and
    // the note around it.
    accessorFn: ({ fileName }) => fileName,
    cell: ({ fileName, note, status }) => (
      <div className="wrap-anywhere">
        {fileName} {status === 'arsiv' && <StatusBadge label="Arşivde" />}
        <div className="text-muted text-xs">{note}</div>
      </div>
    ),
    meta: { wrap: true },
  },
  {
    id: 'tur',
    header: 'Tür',
    accessorFn: ({ kind }) => MUTABAKAT_DOSYA_TURU_ADLARI[kind],
    meta: { wrap: true },
  },
  {
    id: 'tarihler',
    header: 'Tarih aralığı',
    // The column's value is the first date alone, though the cell and the export show the whole
    // range as text.
    accessorFn: ({ periodStart }) => periodStart,
    cell: dateRangeOf,
    meta: { exportValue: dateRangeOf },
  },
  {
    id: 'adet',
    header: 'Fatura',
    accessorFn: ({ rowCount }) => rowCount,
    cell: ({ rowCount }) => formatInteger(rowCount),
    meta: { align: 'right', exportType: 'tamsayi' },
  },
  {
    id: 'toplam',
    header: 'Toplam',
    // The value stays a number in minor units; `MoneyCell` does the formatting for the screen.
    accessorFn: ({ totalMinor }) => totalMinor,
    cell: ({ totalMinor }) => <MoneyCell minor={totalMinor} />,
    meta: { align: 'right', exportType: 'para' },
  },
];

/** The company's saved invoice lists. */
export function KayitliListeler({ companyId, whenNone }: { companyId: string; whenNone?: ReactNode }) {
  // Archived lists are fetched whatever the toggle says. That is how a company whose lists are all
  // archived can be told from one that has none.
  const lists = useApiQuery('mutabakat.dosyalar', { companyId, includeArchived: true });
  const [withArchived, setWithArchived] = useState(false);
  const { reasonFor } = usePermission();
  const archive = useApiMutation('mutabakat.dosyaArsivle');
  const archiving = useReasonAction<MutabakatDosyasi>({
    title: () => 'Listeyi arşive al',
    description: ({ fileName }) =>
      `${fileName} karşılaştırmalarda kullanılmaz. Aynı dosyayı sonra yeniden yükleyebilirsiniz.`,
    confirmLabel: 'Arşive al',
    success: 'Kayıt arşive alındı.',
    // The row's `version` goes along with its id and the typed reason. The promise is returned, so
    // the dialog's action can wait for the outcome.
    run: ({ id, version }, reason) => archive.mutateAsync({ id, version, reason, status: 'arsiv' }),
  });
  // While loading there is no data and nothing is shown; a loaded but empty answer shows
  // `whenNone`, if given. An error goes on to the table, which gets the query's state. With one
  // archived list and the toggle off, the table appears with no rows and its own empty message.
  if (!lists.error && !lists.data?.length) return lists.data && whenNone;
  return (
    <>
      <DataTable
        caption="Kayıtlı e-Fatura listeleri"
        storageKey="veri.efatura-listeleri"
        data={lists.data?.filter(({ status }) => withArchived || status === 'aktif')}
        columns={COLUMNS}
        getRowId={({ id }) => id}
        {...tabloDurumu(lists)}
        toolbar={<ArchiveToggle checked={withArchived} onChange={setWithArchived} />}
        rowActions={({ status }) => [
          {
            label: 'Arşive al',
            disabledReason: status === 'arsiv' ? 'Liste zaten arşivde.' : reasonFor('delete', 'uyum'),
            onSelect: archiving.ask,
          },
        ]}
        emptyState={<EmptyState compact title="Bütün listeler arşivde" />}
      />
      {archiving.dialog}
    </>
  );
}
