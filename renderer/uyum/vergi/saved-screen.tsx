/*
 * Lists saved tax calculations a page at a time and lets the user open, print, export, archive or
 * reactivate them. The filters are kept in the URL and, together with the current company, make up
 * the query; the same values decide which list the page offset belongs to. `stateOf` sums up a row
 * for its badge, and the row actions hand the row to the printing hook, to the dialog that asks
 * for a reason, or to the tool's own screen.
 */
import { Link } from '@tanstack/react-router';
import { useState } from 'react';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { FilterBar, type FilterDefinition, isNarrowed } from '#kit/page/filter-bar.tsx';
import { openScreen } from '#kit/page/open-screen.ts';
import { PageHeader } from '#kit/page/page-header.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { useReasonAction } from '#kit/record/use-reason-action.tsx';
import { usePermission } from '#kit/session/permission.ts';
import type { DataColumn } from '#kit/table/columns.ts';
import { DataTable } from '#kit/table/data-table.tsx';
import { Pager } from '#kit/table/pager.tsx';
import type { RowAction } from '#kit/table/row-actions-menu.tsx';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import type { TaxCalculation } from '#shared/contracts/vergi/vergi-hesap.ts';
import { formatDateTime } from '#shared/text/dates.ts';
import { toolPath, VERGI_MERKEZI } from '#shared/vergi/paths.ts';
import { VERGI_ARAC_ADLARI, VERGI_ARACLARI } from '#shared/vergi/tools.ts';
import { useApiMutation, useApiQuery } from '../../app/api/hooks.ts';
import { useUrlFilters } from '../../app/context/url-filters.ts';
import { usePrinting } from './sonuc/use-printing.ts';
import { useVergiBaglami } from './use-vergi-baglami.ts';

/**
 * Used both as the query's limit and as the pager's page size; with two different numbers, the
 * pager would step by another length than the pages that are fetched.
 */
const PAGE_SIZE = 50;

const FILTERS: readonly FilterDefinition[] = [
  {
    kind: 'select',
    key: 'arac',
    label: 'Hesaplayıcı',
    emptyLabel: 'Bütün hesaplar',
    options: VERGI_ARACLARI.map((value) => ({ value, label: VERGI_ARAC_ADLARI[value] })),
  },
  { kind: 'toggle', key: 'arsiv', label: 'Arşivdekileri göster' },
];

/**
 * Narrows an unknown key, from a filter or a saved row, to a tool. One that isn't in the list
 * gives undefined, so a filter value like `abc` in the address is sent as no tool at all.
 */
const toolOf = (key: unknown) => VERGI_ARACLARI.find((arac) => arac === key);

/**
 * The first match wins, so the order is a ranking. An archived row says so even if its result
 * can't be read, and the result must be known to exist before its `durum` is looked at. A row that
 * is both outdated and unverified only says that it is outdated.
 */
function stateOf({ status, result, outdated, unverified }: TaxCalculation) {
  if (status === 'arsiv') return { label: 'Arşivde', tone: 'neutral' } as const;
  if (!result) return { label: 'Okunamadı', tone: 'danger' } as const;
  if (result.durum === 'eksik') return { label: 'Parametre eksik', tone: 'warning' } as const;
  if (outdated) return { label: 'Güncel değil', tone: 'warning' } as const;
  return unverified
    ? ({ label: 'Doğrulanmalı', tone: 'warning' } as const)
    : ({ label: 'Hesaplandı', tone: 'success' } as const);
}

const COLUMNS: readonly DataColumn<TaxCalculation>[] = [
  {
    id: 'title',
    header: 'Hesap',
    accessorFn: ({ title }) => title,
    // `outdated` carries text as well as being a flag: when it is set, it takes the place of the
    // summary under the title.
    cell: ({ title, summary, outdated }) => (
      <>
        <span className="font-medium">{title}</span>
        <span className="block min-w-64 text-muted text-xs">{outdated ?? summary}</span>
      </>
    ),
    meta: { wrap: true, alwaysShown: true },
  },
  { id: 'period', header: 'Dönem', accessorFn: ({ periodLabel }) => periodLabel },
  {
    id: 'state',
    header: 'Durum',
    // The plain value is the label alone, while the cell draws the whole badge; both come from
    // `stateOf`, so they can't disagree.
    accessorFn: (row) => stateOf(row).label,
    cell: (row) => <StatusBadge {...stateOf(row)} />,
  },
  { id: 'company', header: 'Şirket', accessorFn: ({ companyName }) => companyName ?? 'Şirketten bağımsız' },
  {
    id: 'createdAt',
    header: 'Kaydedildi',
    // The raw timestamp stays the column's value and only the cell formats it.
    accessorFn: ({ createdAt }) => createdAt,
    cell: ({ createdAt }) => formatDateTime(createdAt),
    meta: { exportType: 'tarihsaat' },
  },
  { id: 'note', header: 'Not', accessorFn: ({ note }) => note },
];

/**
 * The tool's screen receives the row's id as `kayit`. A row whose kind isn't among the tools has
 * no screen to go to, so nothing happens.
 */
function open({ id, kind }: TaxCalculation): void {
  const arac = toolOf(kind);
  if (arac) openScreen(toolPath(arac), { kayit: id });
}

export function KayitliVergiHesaplariPage() {
  const { companyId, companyLabel } = useVergiBaglami();
  const [filters, setFilters] = useUrlFilters();
  // Everything that decides the list apart from the paging. An absent archive filter counts as
  // false.
  const asked = { companyId, arac: toolOf(filters.arac), includeArchived: filters.arsiv === true };
  // A page belongs to the list that it was turned in.
  const [page, setPage] = useState({ list: '', offset: 0 });
  const listKey = JSON.stringify(asked);
  // The offset only counts while the list is the one it was stored with. At offset 100 of all
  // tools, choosing one tool changes the key, so its rows are asked for from 0 in the same render,
  // without an effect to reset the state.
  const offset = page.list === listKey ? page.offset : 0;
  const list = useApiQuery('vergiHesap.liste', { ...asked, offset, limit: PAGE_SIZE });
  const { rows, total = 0 } = list.data ?? {};
  // The rows on this page, not in the whole list; 0 until the data arrive.
  const shown = rows?.length ?? 0;

  const { reasonFor } = usePermission();
  const { pdf, office, pencere } = usePrinting();
  const setStatus = useApiMutation('vergiHesap.durum');
  const active = ({ status }: TaxCalculation) => status === 'aktif';
  // Names what the action will do, not the present state. It serves as the menu label, the start
  // of the dialog's title and the confirm button.
  const verb = (row: TaxCalculation) => (active(row) ? 'Arşive al' : 'Yeniden etkinleştir');
  const change = useReasonAction<TaxCalculation>({
    title: (row) => `${verb(row)}: ${row.title}`,
    description: (row) =>
      active(row) ? 'Arşivdeki hesap silinmez; listelerde ve KDV devri önerisinde kullanılmaz.' : undefined,
    confirmLabel: verb,
    // Reads the row as it was before the change, so an active row here is one that has just been
    // archived.
    success: (row) => (active(row) ? 'Hesap arşive alındı.' : 'Hesap yeniden etkinleştirildi.'),
    // The new status is the opposite of the one in the listed row. The row's `version` goes along,
    // to say which state of the record the user was looking at.
    run: (row, reason) =>
      setStatus.mutateAsync({
        id: row.id,
        version: row.version,
        status: active(row) ? 'arsiv' : 'aktif',
        reason,
      }),
  });
  const actionsOf = (row: TaxCalculation): RowAction<TaxCalculation>[] => {
    const { result } = row;
    // Null means that nothing stands in the way. A missing permission is named before an
    // unreadable result, since saving again wouldn't help a user who may not export.
    const unprintable =
      reasonFor('export') ?? (result ? null : 'Kayıtlı sonuç okunamadı; hesabı yeniden kaydedin.');
    // Excel and Word need the export right for `rapor` on top of the one that PDF needs. Archiving
    // needs the right to edit and the right to delete, while reactivating only needs the right to
    // edit.
    return [
      { label: 'Aç', onSelect: open },
      { label: 'PDF', onSelect: pdf, disabledReason: unprintable },
      {
        label: 'Excel, Word',
        // The check narrows the type for `result.arac`; without a result, `unprintable` already
        // holds a reason.
        onSelect: () => result && office(row, result.arac),
        disabledReason: unprintable ?? reasonFor('export', 'rapor'),
      },
      {
        label: verb(row),
        onSelect: change.ask,
        separatorBefore: true,
        disabledReason: reasonFor('edit') ?? (active(row) ? reasonFor('delete') : null),
      },
    ];
  };

  const toCentre = (label: string) => (
    <Button asChild>
      <Link to={VERGI_MERKEZI}>{label}</Link>
    </Button>
  );
  // An empty list under narrowing filters says that nothing matches, and without them it points to
  // the calculators. `change.dialog` and `pencere` have to be rendered here, as the row actions
  // only call into the hooks that supply them.
  return (
    <div className="grid min-w-0 gap-4">
      <PageHeader
        title="Kayıtlı Vergi Hesaplamaları"
        description="Her hesap kaydedildiği günkü parametreleri ve sonucuyla saklanır. Açıp değiştirdiğinizde yeni bir kayıt oluşur."
        ozet={false}
        actions={toCentre('Yeni hesap')}
      />
      <DataTable
        {...tabloDurumu(list)}
        caption="Kayıtlı hesaplar"
        storageKey="uyum.kayitli-vergi-hesaplari"
        data={rows}
        columns={COLUMNS}
        getRowId={({ id }) => id}
        onRowOpen={open}
        rowActions={actionsOf}
        exportScope={companyId ? companyLabel : 'Tüm şirketler'}
        toolbar={<FilterBar filters={FILTERS} values={filters} onChange={setFilters} />}
        emptyState={
          isNarrowed(FILTERS, filters) ? (
            <EmptyState compact title="Süzgeçlere uyan hesap yok" />
          ) : (
            <EmptyState
              title="Kayıtlı hesap yok"
              description="Bir hesaplayıcıda hesaplayıp Kaydet’e basın."
              action={toCentre('Hesaplayıcı seç')}
            />
          )
        }
      />
      <Pager
        {...{ offset, shown, total }}
        pageSize={PAGE_SIZE}
        onOffset={(next) => setPage({ list: listKey, offset: next })}
      />
      {change.dialog}
      {pencere}
    </div>
  );
}
