/*
 * Shows the promissory notes screen: a filtered portfolio table, the maturity tables and the
 * year-end rediscount, one tab at a time. The list and the summary are queried whichever tab is
 * open, because the page header is built from both. Filters run in the browser over the loaded
 * list. Row actions either store the clicked note, which mounts a dialog, or load the customers of
 * the note's company and open the form drawer. The chosen tab and the filters are handled by URL
 * hooks.
 */
import { useQueryClient } from '@tanstack/react-query';
import { useMemo, useState } from 'react';
import { useContractForm } from '#kit/form/use-contract-form.tsx';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { notifyError } from '#kit/messages/toasts.ts';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { FilterBar, type FilterDefinition } from '#kit/page/filter-bar.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { TabBar } from '#kit/page/tab-bar.tsx';
import { useNakitScope } from '#kit/session/nakit-scope.ts';
import { usePermission } from '#kit/session/permission.ts';
import { CashTable } from '#kit/table/cash-table.tsx';
import type { DataColumn } from '#kit/table/columns.ts';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { idOf, rowAction } from '#kit/table/row-actions.ts';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import type { PromissoryNote } from '#shared/contracts/musteri/senet.ts';
import { ILK_DURUM, SENET_DURUM_ADLARI, SENET_YON_ADLARI } from '#shared/musteri/senet/notes.ts';
import { formatDate } from '#shared/text/dates.ts';
import { normalizeForSearch } from '#shared/text/folding.ts';
import { labelOptions } from '#shared/text/options.ts';
import { queryOf, useApiQuery } from '../../app/api/hooks.ts';
import { ScopeNeeded } from '../../app/context/scope-needed.tsx';
import { useUrlFilters } from '../../app/context/url-filters.ts';
import { useUrlTab } from '../../app/context/url-tab.ts';
import { CustomerHeader } from '../common/access-gate.tsx';
import { AddAction, customerOptions } from '../common/actions.tsx';
import { GecmisPenceresi, NoteStatusDialog, noteForm } from './dialogs.tsx';
import { YaslandirmaTablosu } from './maturity-table.tsx';
import { RediscountSection } from './rediscount-section.tsx';
import { dueBadge, senetOzetiOlustur } from './texts.ts';

const TITLE = 'Senetler';

const TABS = [
  { value: 'portfoy', label: 'Portföy' },
  { value: 'vade', label: 'Vade yaşlandırması' },
  { value: 'reeskont', label: 'Dönem sonu reeskont' },
] as const;

/**
 * The keys ara, yon and tum are the names under which NotesPage reads the filter values, so both
 * places must change together.
 */
const FILTERS: FilterDefinition[] = [
  { kind: 'search', key: 'ara', label: 'Numara ya da karşı taraf ara' },
  {
    kind: 'select',
    key: 'yon',
    label: 'Yön',
    emptyLabel: 'Alacak ve borç',
    options: labelOptions(SENET_YON_ADLARI),
  },
  { kind: 'toggle', key: 'tum', label: 'Sonuçlananları da göster' },
];

/**
 * Puts a badge next to the due date when dueBadge returns one. Notes that need no attention show
 * the date alone.
 */
function DueCell({ note }: { note: PromissoryNote }) {
  const badge = dueBadge(note);
  return (
    <span className="inline-flex items-center gap-2 tabular-nums">
      {formatDate(note.dueDate)}
      {badge && <StatusBadge {...badge} />}
    </span>
  );
}

/**
 * Unlike a table with one fixed currency, each note brings its own, so the getter reads it from
 * the row.
 */
const column = columnsOf<PromissoryNote>(({ currency }) => currency);
/**
 * The due column spreads the ordinary date column and replaces just its cell, so its other
 * settings stay those of a date. Statuses missing from the tone map, such as the archive, have no
 * tone set here.
 */
const COLUMNS: DataColumn<PromissoryNote>[] = [
  { ...column.date('Vade', ({ dueDate }) => dueDate), cell: (note) => <DueCell note={note} /> },
  column.text('Senet no', ({ noteNo }) => noteNo),
  column.text('Karşı taraf', ({ counterparty }) => counterparty, { wrap: true }),
  column.text('Yön', ({ direction }) => (direction === 'alacak' ? 'Alacak' : 'Borç'), { givesWay: false }),
  column.money('Tutar', ({ amountMinor }) => amountMinor),
  column.status(SENET_DURUM_ADLARI, ({ status }) => status, 'Durum', {
    portfoyde: 'info',
    protesto: 'danger',
    tahsil_edildi: 'success',
    odendi: 'success',
  }),
  column.currency(),
  column.text('Not', ({ note }) => note),
];

export function NotesPage() {
  // companyId can be empty when no single company is selected. Adding a note and the rediscount
  // tab need one, so both check it before use.
  const { companyId, createReason } = useNakitScope();
  const { reasonFor } = usePermission();
  const cache = useQueryClient();
  const [tab, setTab] = useUrlTab('sekme', TABS);
  const [filters, setFilters] = useUrlFilters();
  // The header text needs this list and the summary below together. It shows as loading while
  // either is missing, unless one of them has failed; then it gets neither a text nor a loading
  // state.
  const list = useApiQuery('senet.list', { companyId });
  const summary = useApiQuery('senet.ozet', { companyId });
  const form = useContractForm();
  // Null means that the dialog is closed. Each dialog is mounted only while its note is set, so
  // its inner state starts afresh from the clicked row every time.
  const [changing, setChanging] = useState<PromissoryNote | null>(null);
  const [traced, setTraced] = useState<PromissoryNote | null>(null);

  // The search text and the note's text go through the same folding. Comparing a folded text with
  // a raw one would miss matches.
  const sought = normalizeForSearch(String(filters.ara ?? ''));
  // A closed note passes only when tum is on. Without a yon filter the direction is compared with
  // itself, so both sides pass. With yon set to "borc" and tum off, a settled payable is hidden
  // and an open one stays. While the list is not loaded the result is undefined rather than an
  // empty array.
  const shown = useMemo(
    () =>
      list.data?.filter(
        ({ acik, direction, noteNo, counterparty }) =>
          (acik || filters.tum) &&
          direction === (filters.yon ?? direction) &&
          normalizeForSearch(`${noteNo} ${counterparty}`).includes(sought),
      ),
    [list.data, filters, sought],
  );
  // The customers are fetched first because the form needs its options when it opens. If that
  // fetch fails, the user gets an error message and no form opens. An edit passes the note's own
  // company, which may differ from the selected scope.
  const edit = (ownerId: string, note?: PromissoryNote) =>
    cache
      .fetchQuery(queryOf('senet.cariler', { companyId: ownerId }))
      .then((customers) => form.open(noteForm(ownerId, customerOptions(customers), note)), notifyError);
  // Used twice, in the page header and in the empty table. The click does nothing while no company
  // is selected.
  const add = (
    <AddAction
      label="Senet ekle"
      disabledReason={createReason}
      onClick={() => companyId && edit(companyId)}
    />
  );
  // A missing edit permission blocks both the status change and the correction. The correction has
  // a further rule: the note must still be in its first status. The permission reason is shown
  // first when both apply.
  const editReason = reasonFor('edit', 'musteri');

  return (
    <div className="grid min-w-0 gap-4">
      <CustomerHeader
        title={TITLE}
        description="Alınan ve verilen senetler; vadeleri, durumları ve dönem sonu reeskontu."
        actions={add}
        ozet={
          summary.data && list.data
            ? { girdi: senetOzetiOlustur(summary.data.yonler, list.data.length) }
            : !summary.error && !list.error && { yukleniyor: true }
        }
      />
      <QueryErrorNotice error={summary.error} what="Vade özeti" onRetry={summary.refetch} />
      <TabBar tabs={TABS} value={tab} onChange={setTab}>
        {tab === 'portfoy' && (
          <CashTable
            {...tabloDurumu(list)}
            data={shown}
            columns={COLUMNS}
            getRowId={idOf}
            caption={TITLE}
            storageKey="musteri.senetler"
            toolbar={<FilterBar filters={FILTERS} values={filters} onChange={setFilters} />}
            rowActions={(note) => [
              rowAction('Durumu değiştir', setChanging, editReason),
              rowAction(
                'Düzelt',
                () => edit(note.companyId, note),
                editReason ?? (note.status === ILK_DURUM ? null : 'Yalnız portföydeki senet düzeltilebilir.'),
              ),
              rowAction('Durum geçmişi', setTraced, reasonFor('history', 'musteri')),
            ]}
            emptyState={
              list.data?.length ? (
                <EmptyState compact title="Süzgece uyan senet yok" />
              ) : (
                <EmptyState
                  title="Portföyde senet yok"
                  description="Eklenen senet vade yaşlandırmasına ve reeskonta girer."
                  action={add}
                />
              )
            }
          />
        )}
        {tab === 'vade' && (
          <div className="grid grid-cols-2 gap-4">
            {summary.data?.yonler.map((yon) => (
              <YaslandirmaTablosu key={yon.direction} summary={yon} />
            ))}
          </div>
        )}
        {tab === 'reeskont' &&
          (companyId ? (
            <RediscountSection companyId={companyId} />
          ) : (
            <ScopeNeeded description="Reeskont şirket başına hesaplanır. Üst çubuktan şirketi seçin." />
          ))}
      </TabBar>
      {form.drawer}
      {changing && <NoteStatusDialog note={changing} onClose={() => setChanging(null)} />}
      {traced && <GecmisPenceresi note={traced} onClose={() => setTraced(null)} />}
    </div>
  );
}
