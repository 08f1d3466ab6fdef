/*
 * Lists saved payroll calculations and lets the user open, print or archive them. The company
 * scope and the filters kept in the URL form the query, and its state and data feed the table. Row
 * actions lead to the calculator screen, a report window or an archive dialog that asks for a
 * reason. The dialog and the window are rendered beside the table, since their hooks return them
 * as elements.
 */
import { chosenOf, labelOptions } from '#kit/form/label-options.ts';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { FilterBar, type FilterDefinition, isNarrowed } from '#kit/page/filter-bar.tsx';
import { openScreen } from '#kit/page/open-screen.ts';
import { useReasonAction } from '#kit/record/use-reason-action.tsx';
import { useRaporPenceresi } from '#kit/report/use-rapor-penceresi.tsx';
import { usePermission } from '#kit/session/permission.ts';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import { PATH_OF_KIND, PAYROLL_KIND_LABELS, PAYROLL_KINDS } from '#shared/bordro/kinds.ts';
import { payrollPeriodText, payrollReportOf } from '#shared/bordro/reports.ts';
import type { SavedPayroll } from '#shared/contracts/bordro/hesap.ts';
import { formatDateTime } from '#shared/text/dates.ts';
import { useApiMutation, useApiQuery } from '../../app/api/hooks.ts';
import { useUrlFilters } from '../../app/context/url-filters.ts';
import { usePayrollScope } from './cerceve/page.tsx';

/**
 * The keys are the names under which `SavedList` reads the filter values, so renaming `tur` or
 * `arsiv` here must be matched in the query.
 */
const FILTERS: readonly FilterDefinition[] = [
  {
    kind: 'select',
    key: 'tur',
    label: 'Tür',
    emptyLabel: 'Bütün türler',
    options: labelOptions(PAYROLL_KIND_LABELS),
  },
  { kind: 'toggle', key: 'arsiv', label: 'Arşivdekileri göster' },
];

const periodText = ({ period }: SavedPayroll) => payrollPeriodText(period);

const column = columnsOf<SavedPayroll>();
/**
 * The status column tests in order of weight: archived first, then outdated, then unverified, and
 * only then the stored status. A record that is both outdated and unverified therefore reads
 * "Güncel değil". The period and saved-at columns keep the raw value as their data and format it
 * only for display or export.
 */
const COLUMNS = [
  {
    ...column.text('Başlık', ({ title }) => title, { alwaysShown: true, wrap: true }),
    cell: ({ title, outdated }: SavedPayroll) => (
      <>
        {title}
        {outdated && <span className="block text-muted text-xs">{outdated}</span>}
      </>
    ),
  },
  column.text('Tür', ({ kind }) => PAYROLL_KIND_LABELS[kind]),
  { ...column.text('Dönem', ({ period }) => period, { exportValue: periodText }), cell: periodText },
  column.money('Tutar', ({ headlineMinor }) => headlineMinor),
  column.status(
    { aktif: 'Kayıtlı', eski: 'Güncel değil', dogrulanmali: 'Doğrulanmalı', arsiv: 'Arşivde' },
    ({ status, unverified, outdated }) =>
      status === 'arsiv' ? status : outdated ? 'eski' : unverified ? 'dogrulanmali' : status,
    'Durum',
    { aktif: 'success', eski: 'warning', dogrulanmali: 'warning' },
  ),
  {
    ...column.text('Kaydedildi', ({ createdAt }) => createdAt, { exportType: 'tarihsaat' }),
    cell: ({ createdAt }: SavedPayroll) => formatDateTime(createdAt),
  },
  column.text('Şirket', ({ companyName }) => companyName ?? 'Şirketten bağımsız', { givesWay: true }),
  column.text('Not', ({ note }) => note, { givesWay: true }),
];

/**
 * The kind decides which calculator screen opens, and the record's id travels along as `kayit`.
 */
const open = ({ id, kind }: SavedPayroll) => openScreen(PATH_OF_KIND[kind], { kayit: id });

export function SavedList() {
  const { companyId, label } = usePayrollScope();
  const [filters, setFilters] = useUrlFilters();
  // The kind filter passes through `chosenOf` with the known kinds, as its value comes from the
  // URL. With the archive toggle off, only `aktif` records are requested; with it on, the status
  // is left undefined, so the list isn't restricted to archived ones.
  const list = useApiQuery('bordro.liste', {
    companyId: companyId ?? undefined,
    kind: chosenOf(PAYROLL_KINDS, filters.tur) ?? undefined,
    status: filters.arsiv === true ? undefined : 'aktif',
  });
  // Its result goes straight into `disabledReason`. Archiving asks about both `edit` and `delete`,
  // and the first reason found is the one shown; a record already archived is answered before
  // either.
  const { reasonFor } = usePermission();
  const { ac, pencere } = useRaporPenceresi();
  // The report code and title follow from the kind, and only the id is passed as a parameter, not
  // the figures in the row.
  function print({ id, kind }: SavedPayroll) {
    const { code, title } = payrollReportOf(kind);
    ac({ baslik: title, kaynak: { tur: 'rapor', code, params: { hesap: id } }, modul: 'rapor' });
  }
  const { mutateAsync } = useApiMutation('bordro.arsivle');
  const archive = useReasonAction<SavedPayroll>({
    title: ({ title }) => `Arşive al: ${title}`,
    confirmLabel: 'Arşive al',
    success: 'Hesap arşive alındı.',
    // The version from the listed row is sent with the id and the reason, so the request states
    // which state of the record the user was looking at.
    run: ({ id, version }, reason) => mutateAsync({ id, version, reason }),
  });
  return (
    <>
      <DataTable
        {...tabloDurumu(list)}
        caption="Kayıtlı bordro hesapları"
        storageKey="uyum.bordro-kayitlar"
        exportScope={companyId ? label : 'Tüm şirketler'}
        data={list.data}
        columns={COLUMNS}
        getRowId={({ id }) => id}
        onRowOpen={open}
        rowActions={({ status }) => [
          { label: 'Aç', onSelect: open },
          {
            label: 'Rapor al',
            onSelect: print,
            disabledReason: reasonFor('export', 'rapor'),
          },
          {
            label: 'Arşive al',
            onSelect: archive.ask,
            separatorBefore: true,
            disabledReason:
              status === 'arsiv' ? 'Kayıt zaten arşivde.' : (reasonFor('edit') ?? reasonFor('delete')),
          },
        ]}
        toolbar={<FilterBar filters={FILTERS} values={filters} onChange={setFilters} />}
        emptyState={
          isNarrowed(FILTERS, filters) ? (
            <EmptyState compact title="Süzgeçlere uyan hesap yok" />
          ) : (
            <EmptyState
              compact
              title="Kayıtlı hesap yok"
              description="Bir araçta hesaplayıp Kaydet düğmesine basın."
            />
          )
        }
      />
      {archive.dialog}
      {pencere}
    </>
  );
}
