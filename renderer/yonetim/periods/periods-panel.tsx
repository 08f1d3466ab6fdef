/*
 * Lists a company's fiscal periods and lets the user add, correct, close, reopen, archive and
 * delete them. The rows come from one query, and the same rows feed the table, the bulk actions
 * and the warning about the last period. Adding and correcting share PeriodForm but keep separate
 * opening states, while closing and reopening go through a dialog that asks for a reason. The
 * buttons explain why they are disabled, using permissions, the company's status and the period's
 * own status.
 */
import { LockIcon, LockOpenIcon, PencilIcon, PlusIcon } from 'lucide-react';
import { useState } from 'react';
import { ActionButton } from '#kit/page/action-button.tsx';
import { ArchiveToggle } from '#kit/page/archive-toggle.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { Tone } from '#kit/page/tones.ts';
import { useOpened } from '#kit/record/opened.ts';
import { useReasonAction } from '#kit/record/use-reason-action.tsx';
import { usePermission } from '#kit/session/permission.ts';
import type { DataColumn } from '#kit/table/columns.ts';
import { DataTable } from '#kit/table/data-table.tsx';
import type { Company } from '#shared/contracts/sirket/companies.ts';
import type { FiscalPeriod } from '#shared/contracts/sirket/periods.ts';
import { FISCAL_PERIOD_STATUS_LABELS, type FiscalPeriodStatus } from '#shared/sirket/periods/periods.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { useApiMutation, useApiQuery } from '../../app/api/hooks.ts';
import { RowButtons, RowIconButton } from '../row-icon-button.tsx';
import { useBulkActions } from '../use-bulk-actions.tsx';
import { lastPeriodWarning } from './last-period-warning.ts';
import { PeriodForm } from './period-form.tsx';

/**
 * The Record type makes the compiler ask for a tone whenever a status is added.
 */
const STATUS_TONES: Readonly<Record<FiscalPeriodStatus, Tone>> = {
  acik: 'success',
  kapali: 'warning',
  arsiv: 'neutral',
};

/**
 * Accessors return the stored value, such as 2 or an ISO date, and cell turns it into text such as
 * "2 ay". Status is the exception: its accessor already returns the label, so the column's value
 * is the word the user reads.
 */
const COLUMNS: readonly DataColumn<FiscalPeriod>[] = [
  { id: 'label', header: 'Dönem', accessorFn: ({ label }) => label },
  {
    id: 'interimMonths',
    header: 'Uzunluk',
    accessorFn: ({ interimMonths }) => interimMonths,
    cell: ({ interimMonths }) => `${interimMonths} ay`,
    meta: { align: 'right', exportType: 'tamsayi' },
  },
  {
    id: 'startDate',
    header: 'Başlangıç',
    accessorFn: ({ startDate }) => startDate,
    cell: ({ startDate }) => formatDateTR(startDate),
    meta: { exportType: 'tarih' },
  },
  {
    id: 'endDate',
    header: 'Bitiş',
    accessorFn: ({ endDate }) => endDate,
    cell: ({ endDate }) => formatDateTR(endDate),
    meta: { exportType: 'tarih' },
  },
  {
    id: 'status',
    header: 'Durum',
    accessorFn: ({ status }) => FISCAL_PERIOD_STATUS_LABELS[status],
    cell: ({ status }) => (
      <StatusBadge label={FISCAL_PERIOD_STATUS_LABELS[status]} tone={STATUS_TONES[status]} />
    ),
  },
];

/** The fiscal periods of one company. */
export function PeriodsPanel({ company }: { company: Company }) {
  const [includeArchived, setIncludeArchived] = useState(false);
  // The archive switch is part of the request, so turning it asks for a different list and doesn't
  // merely filter the rows at hand.
  const periods = useApiQuery('periods.list', { companyId: company.id, includeArchived });
  const { reasonFor } = usePermission();
  const form = useOpened<Company>();
  const correction = useOpened<FiscalPeriod>();
  const status = usePeriodStatus();
  const shown = periods.data ?? [];
  // Gives the same answer with the archive shown or hidden, since lastPeriodWarning ignores
  // archived periods when it looks for what remains. With one open and one archived period listed,
  // selecting the open one warns.
  const archiveHint = (rows: readonly FiscalPeriod[]) =>
    lastPeriodWarning(shown, new Set(rows.map(({ id }) => id)));
  const bulk = useBulkActions<FiscalPeriod>({
    namespace: 'periods',
    noun: 'dönem',
    object: 'dönemi',
    shown,
    labelOf: ({ label }) => label,
    actions: {
      arsivle: {
        // Here the warning takes the place of the usual explanation.
        describe: (rows) =>
          archiveHint(rows) ?? 'Kayıtları silinmez; arşivdeki dönemler seçicilerde görünmez.',
      },
      geri: { describe: () => 'Dönemler arşive alınmadan önceki durumlarına döner.' },
      sil: {
        // Here the warning is added after the explanation, because the user must still read that
        // deleting can't be undone.
        describe: (rows) =>
          `Yalnız kaydı olmayan dönemler silinir; bu işlem geri alınamaz. ${archiveHint(rows) ?? ''}`,
      },
    },
  });
  // Null means that nothing stands in the way; otherwise the text serves both as the block and as
  // its explanation. The add button and both row buttons use it.
  const closed = company.status === 'aktif' ? null : 'Şirket etkin değil; önce şirketi etkinleştirin.';
  // Closing and reopening are tied to the delete permission, while correcting a period asks for
  // edit. The permission's reason comes first, so a user without the right isn't told to activate
  // the company.
  const closeReason = reasonFor('delete', 'yonetim') ?? closed;

  // Built once and placed twice, above the table and in its empty state, so both open the same
  // form.
  const addButton = (
    <ActionButton
      variant="outline"
      size="sm"
      permission="create"
      module="yonetim"
      disabledReason={closed}
      onClick={() => form.show(company)}
    >
      <PlusIcon />
      Dönem ekle
    </ActionButton>
  );
  // Defined inside the component, unlike the fixed columns, because its buttons need the
  // permissions, the company's status and the opening states.
  const toggle: DataColumn<FiscalPeriod> = {
    id: 'islemler',
    header: 'İşlemler',
    // The first reason that isn't null wins, from the general to the particular: permission,
    // company, period. A closed period has to be reopened before it can be corrected. An archived
    // one can't be reopened with the lock button either, although the button is labelled for
    // reopening.
    cell: (period) => (
      <RowButtons>
        <RowIconButton
          label="Dönemi düzelt"
          icon={PencilIcon}
          disabledReason={
            reasonFor('edit', 'yonetim') ?? closed ?? (period.status === 'acik' ? null : 'Dönem açık değil.')
          }
          onClick={() => correction.show(period)}
        />
        <RowIconButton
          label={period.status === 'acik' ? 'Dönemi kapat' : 'Dönemi yeniden aç'}
          icon={period.status === 'acik' ? LockIcon : LockOpenIcon}
          disabledReason={closeReason ?? (period.status === 'arsiv' ? 'Dönem arşivde.' : null)}
          onClick={() => status.ask(period)}
        />
      </RowButtons>
    ),
    meta: { exportable: false },
  };

  return (
    <>
      <DataTable
        caption={`${company.name} · dönemler`}
        storageKey="yonetim.donemler"
        data={periods.data}
        columns={[bulk.column, ...COLUMNS, toggle]}
        getRowId={({ id }) => id}
        loading={periods.isPending}
        error={periods.error}
        onRetry={periods.refetch}
        maxHeight="none"
        bulkBar={bulk.bar}
        toolbar={<ArchiveToggle checked={includeArchived} onChange={setIncludeArchived} />}
        actions={addButton}
        emptyState={
          <EmptyState
            compact
            title="Bu şirketin dönemi yok"
            description="Mizan ve analiz yükleyebilmek için bir dönem ekleyin."
            action={addButton}
          />
        }
      />
      {form.opened && (
        <PeriodForm
          key={form.opened.key}
          company={form.opened.item}
          open={form.opened.open}
          onOpenChange={form.hide}
        />
      )}
      {correction.opened && (
        <PeriodForm
          key={correction.opened.key}
          company={company}
          period={correction.opened.item}
          open={correction.opened.open}
          onOpenChange={correction.hide}
        />
      )}
      {status.dialog}
      {bulk.dialogs}
    </>
  );
}

/**
 * One action serves both directions, and the period's present status decides which. The title,
 * description, button and request all ask the same helper, so the dialog can't announce one thing
 * and send another.
 */
function usePeriodStatus() {
  const setStatus = useApiMutation('periods.setStatus');
  // Whatever isn't open counts as to be opened, archived periods too; the panel disables the
  // button for those, so the dialog isn't reached from them.
  const opens = ({ status }: FiscalPeriod) => status !== 'acik';
  return useReasonAction<FiscalPeriod>({
    title: (period) => `${period.label} dönemini ${opens(period) ? 'yeniden aç' : 'kapat'}`,
    description: (period) =>
      opens(period)
        ? 'Dönemin aylarına yeniden kayıt girilebilir ve kayıtları değiştirilebilir.'
        : 'Dönemin hiçbir ayına kayıt girilemez, kayıtları değiştirilemez; raporlar okunmaya devam eder.',
    confirmLabel: (period) => (opens(period) ? 'Yeniden aç' : 'Kapat'),
    success: 'Dönem durumu güncellendi.',
    // The version is that of the row the user clicked, so the server can tell which state of the
    // period the decision was based on. Returning the promise lets the dialog follow the outcome.
    run: (period, reason) =>
      setStatus.mutateAsync({
        id: period.id,
        version: period.version,
        status: opens(period) ? 'acik' : 'kapali',
        reason,
      }),
  });
}
