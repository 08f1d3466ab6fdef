/*
 * Lists the saved calculations and lets the user open, print, pin, archive or compare them.
 * Filters live in the URL and, with the company in scope, shape the list query. Row actions go
 * three ways: pinning and archiving are mutations on the server, PDF goes through the sheet
 * window, and comparison changes only the locally stored list. `CompareView` takes its ids from
 * that list, not from the rows in the table, so filtering the table doesn't alter a comparison.
 */
import { Pin } from 'lucide-react';
import { useState } from 'react';
import { notifyError, notifyInfo } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { FilterBar, type FilterDefinition, isNarrowed } from '#kit/page/filter-bar.tsx';
import { openScreen } from '#kit/page/open-screen.ts';
import { PageHeader } from '#kit/page/page-header.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { useReasonAction } from '#kit/record/use-reason-action.tsx';
import { usePermission } from '#kit/session/permission.ts';
import type { DataColumn } from '#kit/table/columns.ts';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import type { RowAction } from '#kit/table/row-actions-menu.tsx';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import { useApiMutation, useApiQuery } from '#renderer/app/api/hooks.ts';
import { useUrlFilters } from '#renderer/app/context/url-filters.ts';
import type { Calculation } from '#shared/contracts/karar/hesap.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { HESAP_KIND_LABELS, HESAP_KINDS, HESAP_MERKEZ_ROUTE } from '#shared/karar/hesap/kinds.ts';
import { labelOptions } from '#shared/text/options.ts';
import { Notice } from '../../form/fields.tsx';
import { useKararScope } from '../../form/scope.ts';
import { useSheetPdf } from '../use-sheet-pdf.ts';
import { useCompareList } from './compare-list.ts';
import { CompareView } from './compare-view.tsx';
import { INDEPENDENT, openCalculation } from './saved.ts';

/**
 * Serves both as the query's limit and as the mark for the notice under the table, so the two must
 * stay the same number.
 */
const LIMIT = 200;

/**
 * The keys are the names under which the page reads the values back, such as `filters.ara`; rename
 * one here and its query parameter silently falls to its default.
 */
const FILTERS: readonly FilterDefinition[] = [
  { kind: 'search', key: 'ara', label: 'Ara' },
  {
    kind: 'select',
    key: 'arac',
    label: 'Hesaplayıcı',
    emptyLabel: 'Bütün hesaplar',
    options: labelOptions(HESAP_KIND_LABELS),
  },
  { kind: 'toggle', key: 'bagimsiz', label: 'Yalnız bağımsızlar' },
  { kind: 'toggle', key: 'arsiv', label: 'Arşivdekileri göster' },
];

export const SavedTitle = ({ title, pinned }: Pick<Calculation, 'title' | 'pinned'>) => (
  <span className="flex items-center gap-1 font-medium">
    {pinned && <Pin role="img" aria-label="Sabitlenmiş" className="size-3.5 shrink-0 text-accent" />}
    {title}
  </span>
);

const columns = columnsOf<Calculation>();
const COLUMNS: readonly DataColumn<Calculation>[] = [
  {
    id: 'title',
    header: 'Hesap',
    // Gives the table the bare title as the column's value, while `cell` draws it with the pin.
    accessorFn: ({ title }) => title,
    cell: (row) => <SavedTitle {...row} />,
    meta: { wrap: true, alwaysShown: true },
  },
  columns.text('Sonuç', ({ summary }) => summary, { wrap: true }),
  columns.text('Hesaplayıcı', ({ kind }) => HESAP_KIND_LABELS[kind]),
  columns.text('Şirket', ({ companyName }) => companyName ?? INDEPENDENT),
  columns.date('Kaydedildi', ({ createdAt }) => localDateIso(new Date(createdAt))),
  columns.status({ aktif: 'Aktif', arsiv: 'Arşivde' }, ({ status }) => status),
  columns.text('Not', ({ note }) => note),
];

const archived = ({ status }: Calculation) => status === 'arsiv';
/**
 * Names what the action will do, not the present state: an archived row reads 'Arşivden çıkar'.
 */
const verb = (row: Calculation) => (archived(row) ? 'Arşivden çıkar' : 'Arşive al');

export function HesapGecmisPage() {
  const { companyId, companyLabel } = useKararScope();
  const [filters, setFilters] = useUrlFilters();
  // Filter values are narrowed before use: an `arac` that is no known kind becomes undefined, a
  // search that isn't a string becomes null, and the toggles count only when exactly true.
  const list = useApiQuery('hesap.liste', {
    companyId,
    limit: LIMIT,
    kind: HESAP_KINDS.find((kind) => kind === filters.arac),
    search: typeof filters.ara === 'string' ? filters.ara : null,
    independentOnly: filters.bagimsiz === true,
    includeArchived: filters.arsiv === true,
  });
  const compared = useCompareList();
  const { ids } = compared.list;
  // Holds the wish to compare, apart from the list itself. The view also needs two ids, so it
  // disappears when the list drops to one and returns when a second is added, unless it was
  // closed.
  const [comparing, setComparing] = useState(false);
  const { reasonFor } = usePermission();
  const pdf = useSheetPdf();
  // Fired with `mutate`, which returns no promise to await, so it brings its own error handler.
  const pin = useApiMutation('hesap.sabitle', { onError: notifyError });
  // Has no error handler here: `run` awaits it, and a failure rejects `run` before the compare
  // list is touched.
  const setStatus = useApiMutation('hesap.arsivle');
  // The callbacks judge the row by its status before the change. For an active row the button says
  // 'Arşive al', the mutation sends 'arsiv', and the success text says it was archived.
  const change = useReasonAction<Calculation>({
    title: (row) => `${verb(row)}: ${row.title}`,
    confirmLabel: verb,
    destructive: (row) => !archived(row),
    success: (row) => (archived(row) ? 'Kayıt arşivden çıkarıldı.' : 'Kayıt arşive alındı.'),
    async run(row, reason) {
      await setStatus.mutateAsync({
        id: row.id,
        version: row.version,
        status: archived(row) ? 'aktif' : 'arsiv',
        reason,
      });
      // Reached only once the server has accepted the change. A calculation that was just archived
      // leaves the comparison; one brought back isn't added to it.
      if (!archived(row)) compared.remove(row.id);
    },
  });

  // Built per row, since labels and reasons depend on its state. For pinning, a missing permission
  // is named before the archived state. Archiving asks for the 'delete' permission, bringing back
  // only for 'edit'.
  const actionsOf = (row: Calculation): RowAction<Calculation>[] => {
    const { id, kind, version, pinned } = row;
    return [
      { label: 'Aç', onSelect: openCalculation },
      {
        label: 'PDF',
        disabledReason: reasonFor('export'),
        // Passes just the id, so the sheet is asked for by record and not built from the row in
        // the table.
        onSelect: () => pdf.open('Hesap sayfası', { id }),
      },
      ids.includes(id)
        ? { label: 'Karşılaştırmadan çıkar', onSelect: () => compared.remove(id) }
        : { label: 'Karşılaştırmaya ekle', onSelect: () => notifyInfo(compared.add(kind, id)) },
      {
        label: pinned ? 'Sabitlemeyi kaldır' : 'Sabitle',
        disabledReason:
          reasonFor('edit', 'karar') ?? (archived(row) ? 'Arşivdeki kayıt sabitlenemez.' : null),
        // Sends the opposite of the listed state, together with the version the row was listed
        // with.
        onSelect: () => pin.mutate({ id, version, pinned: !pinned }),
      },
      {
        label: verb(row),
        separatorBefore: true,
        destructive: !archived(row),
        disabledReason: reasonFor(archived(row) ? 'edit' : 'delete', 'karar'),
        onSelect: change.ask,
      },
    ];
  };

  // The notice at the bottom appears when exactly LIMIT rows came back: 199 rows show none, 200
  // do. The empty table has two texts, so that filters without a match aren't taken for a history
  // without records.
  return (
    <div className="grid min-w-0 grid-cols-1 gap-4">
      <PageHeader
        title="Hesaplama Geçmişi"
        description="Kaydedilen hesapları açın, sabitleyin, PDF alın veya yan yana karşılaştırın."
        ozet={false}
        actions={
          <>
            {ids.length > 0 && (
              <Button variant="ghost" onClick={compared.clear}>
                Listeyi temizle
              </Button>
            )}
            <ActionButton
              disabledReason={
                ids.length < 2 ? 'Satır menüsünden en az iki hesabı karşılaştırmaya ekleyin.' : null
              }
              onClick={() => setComparing(true)}
            >
              Karşılaştır ({ids.length})
            </ActionButton>
          </>
        }
      />
      {comparing && ids.length >= 2 && <CompareView ids={ids} onClose={() => setComparing(false)} />}
      <DataTable
        {...tabloDurumu(list)}
        caption="Kayıtlı hesaplar"
        storageKey="karar.hesap-gecmisi"
        data={list.data}
        columns={COLUMNS}
        getRowId={({ id }) => id}
        onRowOpen={openCalculation}
        rowActions={actionsOf}
        exportScope={companyLabel}
        toolbar={<FilterBar filters={FILTERS} values={filters} onChange={setFilters} />}
        emptyState={
          isNarrowed(FILTERS, filters) ? (
            <EmptyState compact title="Süzgeçlere uyan hesap yok" />
          ) : (
            <EmptyState
              title="Kayıtlı hesap yok"
              description="Bir hesaplayıcıda hesaplayıp Kaydet’e basın."
              action={<Button onClick={() => openScreen(HESAP_MERKEZ_ROUTE)}>Hesaplayıcı seç</Button>}
            />
          )
        }
      />
      {list.data?.length === LIMIT && (
        <Notice>En yeni {LIMIT} kayıt gösteriliyor; daha eskileri için adıyla arayın.</Notice>
      )}
      {change.dialog}
      {pdf.pencere}
    </div>
  );
}
