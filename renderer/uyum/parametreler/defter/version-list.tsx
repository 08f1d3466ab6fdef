/*
 * Shows the table of parameter versions with its filters, row actions, entry form and side sheets.
 * Filters live in the URL, so other parts of the page can steer this list by setting them; the
 * chosen day also goes to the server, while the rest is applied here to the loaded versions. Which
 * sheet or edit form is open is local state, holding one at a time. Changes to a version's state
 * are handed to the shared actions, whose dialogs are rendered at the end.
 */
import { PlusIcon } from 'lucide-react';
import { useMemo, useState } from 'react';
import { labelOptions } from '#kit/form/label-options.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { dayIn, FilterBar } from '#kit/page/filter-bar.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { usePermission } from '#kit/session/permission.ts';
import { DataTable } from '#kit/table/data-table.tsx';
import type { RowAction } from '#kit/table/row-actions-menu.tsx';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import { PARAMETER_CATEGORY_LABELS, parameterCategoryLabel } from '#shared/parametre/categories.ts';
import type { ParameterRecord } from '#shared/parametre/parameter-record.ts';
import { PARAMETER_STATE_KIND_LABELS } from '#shared/parametre/versions.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { useApiQuery } from '../../../app/api/hooks.ts';
import { useUrlFilters } from '../../../app/context/url-filters.ts';
import { versionColumns } from './columns.tsx';
import { EditForm, KaynakKaydiForm, ParameterForm } from './forms.tsx';
import { listedVersions } from './listed-versions.ts';
import { HistorySheet, VersionSheet } from './sheets.tsx';
import { useVersionActions } from './use-version-actions.tsx';

/**
 * One shared empty array. A fresh [] on each render would change the dependency of the memo below
 * and refilter every time while the list is loading.
 */
const NONE: readonly ParameterRecord[] = [];

export function VersionList() {
  const [filters, setFilters] = useUrlFilters();
  // Keeps the kind of panel and its version together, so two panels can't be open at once and none
  // can be open without a version.
  const [opened, setOpened] = useState<{
    as: 'ayrinti' | 'duzenle' | 'kaynak' | 'gecmis';
    version: ParameterRecord;
  } | null>(null);
  const { reasonFor } = usePermission();
  // Without a day, asOf is empty and the list isn't limited to what applied on a date.
  const day = dayIn(filters, 'gun');
  const list = useApiQuery('uyum.parametreler', { asOf: day });
  const marks = useApiQuery('mevzuat.parametreIsaretleri', {});
  // The columns depend on the legislation marks and are built even before those arrive, so the
  // table doesn't wait for that second query.
  const columns = useMemo(() => versionColumns(marks.data), [marks.data]);
  const actions = useVersionActions();
  const versions = list.data ?? NONE;
  // Works on the loaded list, so a change of code, category, state or search text needs no new
  // request.
  const listed = useMemo(() => listedVersions(versions, filters, day), [versions, filters, day]);
  // Taken from the filtered rows, so bulk approval covers just what the filters let through. With
  // 12 rows listed and 5 of them blocked, the button offers 7, and with none left it disappears.
  const approvable = listed.filter(({ approveBlockedReason }) => !approveBlockedReason).map(({ id }) => id);
  // Known categories come first, then those found only in the data, so a version with an unlisted
  // category can still be filtered. The Set removes repeats.
  const categories = [
    ...new Set([...Object.keys(PARAMETER_CATEGORY_LABELS), ...versions.map(({ category }) => category)]),
  ].map((value) => ({ value, label: parameterCategoryLabel(value) }));
  // A filter value need not be a string, so anything else counts as no code. The code also
  // prefills the entry form and words the empty state.
  const code = typeof filters.kod === 'string' ? filters.kod : '';
  const close = () => setOpened(null);

  // Builds the menu for one row. Actions that are barred for now stay visible with their reason,
  // whereas those that make no sense for the version are left out.
  function actionsOf(version: ParameterRecord): RowAction<ParameterRecord>[] {
    // Returns a handler for the given panel, so the menu entries below can pass it on directly.
    const open = (as: NonNullable<typeof opened>['as']) => () => setOpened({ as, version });
    // Worked out once and shared by the entries that need the edit right. Approval doesn't use it
    // and relies on the record's own blocking reason.
    const cannotEdit = reasonFor('edit', 'uyum');
    // A passive edit no longer counts, so it can't be undone and doesn't by itself offer the
    // return to the built-in value.
    const isEdit = ({ sourceKind, status }: ParameterRecord) =>
      sourceKind === 'duzenlenmis' && status !== 'pasif';
    // Searches all loaded versions, not the filtered ones. A built-in row therefore offers the
    // return as well when another version of its code is a live edit, even if the filters hide
    // that edit.
    const hasEdits = versions.some((other) => other.code === version.code && isEdit(other));
    return [
      { label: 'Ayrıntı', onSelect: open('ayrinti') },
      { label: 'Bütün sürümleri', onSelect: () => setFilters({ kod: version.code }, { replace: false }) },
      { label: 'Geçmiş', onSelect: open('gecmis') },
      {
        label: 'Değeri düzenle',
        disabledReason: cannotEdit,
        separatorBefore: true,
        onSelect: open('duzenle'),
      },
      { label: 'Kaynak kaydı', disabledReason: cannotEdit, onSelect: open('kaynak') },
      { label: 'Onayla', disabledReason: version.approveBlockedReason, onSelect: actions.approve.ask },
      ...(isEdit(version)
        ? [{ label: 'Düzenlemeyi geri al', disabledReason: cannotEdit, onSelect: actions.undo.ask }]
        : []),
      ...(hasEdits
        ? [
            {
              label: 'Yerleşik değere dön',
              disabledReason: cannotEdit,
              onSelect: actions.returnToBuiltIn.ask,
            },
          ]
        : []),
      {
        label: 'Pasife al',
        destructive: true,
        disabledReason: cannotEdit ?? version.passivateBlockedReason,
        onSelect: actions.passivate.ask,
      },
    ];
  }

  // The table gets undefined instead of an empty list until data arrives, which keeps "not loaded"
  // apart from "nothing matches". The entry form also waits for the data, since it needs the
  // versions. It is opened by "yeni" in the filters, and closing it sets only that to false, so
  // the other filters survive.
  return (
    <div className="grid min-w-0 gap-3">
      <DataTable
        caption="Yasal parametre sürümleri"
        exportTitle="Yasal parametreler"
        storageKey="uyum.yasal-parametreler"
        exportScope={day && `${formatDateTR(day)} günü yürürlükte olanlar`}
        data={list.data && listed}
        columns={columns}
        getRowId={({ id }) => id}
        {...tabloDurumu(list)}
        virtualizeAfter={60}
        actions={
          <ActionButton
            size="sm"
            permission="create"
            module="uyum"
            onClick={() => setFilters({ ...filters, yeni: 'evet' })}
          >
            <PlusIcon aria-hidden />
            Yeni sürüm
          </ActionButton>
        }
        toolbar={
          <>
            <FilterBar
              values={filters}
              onChange={setFilters}
              filters={[
                { kind: 'search', key: 'ara', label: 'Kod, ad veya dayanak' },
                {
                  kind: 'select',
                  key: 'kategori',
                  label: 'Kategori',
                  emptyLabel: 'Bütün kategoriler',
                  options: categories,
                },
                {
                  kind: 'select',
                  key: 'durum',
                  label: 'Durum',
                  emptyLabel: 'Bütün durumlar',
                  options: labelOptions(PARAMETER_STATE_KIND_LABELS),
                },
                { kind: 'day', key: 'gun', label: 'Yürürlükte olduğu gün' },
                { kind: 'toggle', key: 'gecmis', label: 'Eski sürümler' },
              ]}
            />
            {approvable.length > 0 && (
              <Button size="sm" variant="outline" onClick={() => actions.approveAll.ask(approvable)}>
                Listedeki {approvable.length} sürümü onayla
              </Button>
            )}
            {code && (
              <Button size="sm" variant="ghost" onClick={() => setFilters({})}>
                Yalnız {code} gösteriliyor · Bütün kodlar
              </Button>
            )}
          </>
        }
        rowActions={actionsOf}
        onRowOpen={(version) => setOpened({ as: 'ayrinti', version })}
        emptyState={
          <EmptyState
            title={code ? `${code} defterde yok` : 'Süzgece uyan sürüm yok'}
            description="Değeri dayanağıyla birlikte “Yeni sürüm” ile girin ya da süzgeci kaldırın."
          />
        }
      />
      {list.data && filters.yeni === 'evet' && (
        <ParameterForm
          code={code}
          versions={versions}
          categories={categories}
          onClose={() => setFilters({ ...filters, yeni: false })}
        />
      )}
      {opened?.as === 'duzenle' && <EditForm version={opened.version} versions={versions} onClose={close} />}
      {opened?.as === 'kaynak' && <KaynakKaydiForm version={opened.version} onClose={close} />}
      {opened?.as === 'ayrinti' && <VersionSheet version={opened.version} onClose={close} />}
      {opened?.as === 'gecmis' && <HistorySheet code={opened.version.code} onClose={close} />}
      {actions.dialogs}
    </div>
  );
}
