/*
 * Shows the uploaded batches of one company in a table and lets the user read a batch's warnings
 * or act on its archive status. A single query feeds the table, and its input follows the period
 * in the app context and the archive toggle. The warnings dialog opens from local state, while the
 * archive action and its dialog both come from useArchive and have to be rendered together.
 */
import { type ReactNode, useState } from 'react';
import { BulletList } from '#kit/fields/bullet-list.tsx';
import { WideDialog } from '#kit/form/wide-dialog.tsx';
import { ArchiveToggle } from '#kit/page/archive-toggle.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import type { DataColumn } from '#kit/table/columns.ts';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import { idOf, rowAction } from '#kit/table/row-actions.ts';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import { LEDGER_KIND_LABELS } from '#shared/belge/muavin/layout.ts';
import type { LedgerBatch } from '#shared/contracts/musteri/ledgers.ts';
import { formatDate } from '#shared/text/dates.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { useAppContext } from '../../app/context/app-context.ts';
import { ARCHIVE_LABELS, joinFacts, useArchive } from '../common/actions.tsx';

/**
 * Money cells take their currency from the row itself, so batches in different currencies can
 * stand in one table.
 */
const column = columnsOf<LedgerBatch>(({ currency }) => currency);
/**
 * In the status column the recommended flag wins over the stored status: an 'aktif' batch with
 * recommended set shows as 'guncel' in the success tone, and without it as 'aktif' in the info
 * tone.
 */
const COLUMNS: DataColumn<LedgerBatch>[] = [
  column.text('Dosya', ({ fileName }) => fileName, { wrap: true }),
  column.text(
    'Kapsam',
    ({ periodStart, periodEnd }) => `${formatDate(periodStart)} – ${formatDate(periodEnd)}`,
  ),
  column.count('Satır', ({ rowCount }) => rowCount),
  column.money('Borç', ({ totalDebitMinor }) => totalDebitMinor),
  column.money('Alacak', ({ totalCreditMinor }) => totalCreditMinor),
  column.status(
    { ...ARCHIVE_LABELS, guncel: 'Dönemin muavini' },
    ({ recommended, status }) => (recommended ? 'guncel' : status),
    'Durum',
    { guncel: 'success', aktif: 'info' },
  ),
  column.text('Tür', ({ kind }) => LEDGER_KIND_LABELS[kind]),
  column.text('Yükleyen', ({ createdByName, createdAt }) => joinFacts(createdByName, formatDate(createdAt))),
  column.currency(),
];

export function LedgerBatchesPanel({ companyId, firstStep }: { companyId: string; firstStep: ReactNode }) {
  const { period } = useAppContext();
  const [includeArchived, setIncludeArchived] = useState(false);
  // Holds the batch whose warnings are open; null keeps the dialog unmounted, and closing it sets
  // null again.
  const [warned, setWarned] = useState<LedgerBatch | null>(null);
  // A period left over from another company is not sent: its id would not belong to this
  // companyId, so periodId becomes null instead.
  const list = useApiQuery('musteri.ledgerBatchList', {
    companyId,
    periodId: period?.companyId === companyId ? period.id : null,
    includeArchived,
  });
  const archive = useArchive('musteri.ledgerBatchStatus', 'Yükleme');
  return (
    <>
      <DataTable
        {...tabloDurumu(list)}
        data={list.data}
        columns={COLUMNS}
        getRowId={idOf}
        caption="Yüklemeler"
        exportCompanyIds={[companyId]}
        toolbar={<ArchiveToggle checked={includeArchived} onChange={setIncludeArchived} />}
        rowActions={(batch) => [
          rowAction(`Uyarıları göster (${batch.warnings.length})`, setWarned),
          archive.action(batch),
        ]}
        emptyState={
          <EmptyState
            title="Henüz yükleme yok"
            description="Muavini ya da fatura listesini Excel veya CSV dosyasından alın."
            action={firstStep}
          />
        }
      />
      {warned && (
        <WideDialog
          dirty={false}
          open
          onOpenChange={() => setWarned(null)}
          title="Yüklemenin uyarıları"
          description={warned.fileName}
        >
          <BulletList items={warned.warnings} emptyText="Dosya uyarısız okundu." />
        </WideDialog>
      )}
      {archive.dialog}
    </>
  );
}
