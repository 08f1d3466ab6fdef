/*
 * Lists the companies, shows the fiscal periods of the chosen one below, and brings together the
 * actions on them. Most actions come from a hook that owns its dialog or window; row buttons, the
 * row menu and the bulk bar merely open it, and the page renders it once. The filters in the
 * address decide whether archived companies are fetched, and the rest of the filtering happens
 * here on the fetched list. The choice is kept as an id and looked up in that list, so newly
 * fetched data reaches the periods panel.
 */
import { CalendarDaysIcon, PencilIcon, PlusIcon, PowerIcon, PowerOffIcon } from 'lucide-react';
import { ActionButton } from '#kit/page/action-button.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { FilterBar } from '#kit/page/filter-bar.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { useOpened } from '#kit/record/opened.ts';
import { usePermission } from '#kit/session/permission.ts';
import type { DataColumn } from '#kit/table/columns.ts';
import { DataTable } from '#kit/table/data-table.tsx';
import type { RowAction } from '#kit/table/row-actions-menu.tsx';
import type { Company } from '#shared/contracts/sirket/companies.ts';
import { companyLabel } from '#shared/sirket/companies/company-label.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { useUrlFilters } from '../../app/context/url-filters.ts';
import { PeriodsPanel } from '../periods/periods-panel.tsx';
import { RowButtons, RowIconButton } from '../row-icon-button.tsx';
import { useBulkActions } from '../use-bulk-actions.tsx';
import { COMPANY_COLUMNS } from './company-columns.tsx';
import { COMPANY_FILTERS, filterCompanies } from './company-filters.ts';
import { deleteReason, planBulkDelete } from './deletion.ts';
import { DeletionPlan } from './deletion-plan.tsx';
import { CompanyForm } from './form/company-form.tsx';
import { useOpenCompany } from './open-company.ts';
import { useCompanyPurge } from './purge/use-company-purge.tsx';
import { sourceUpdateReason, useSourceUpdate } from './source-update/use-source-update.tsx';
import { statusToggleReason, useStatusAction } from './status-action.tsx';
import { useCompanyDeletion, useDeletability } from './use-deletion.tsx';

export function CompaniesPage() {
  const [filters, setFilters] = useUrlFilters();
  // The second test is needed because filtering by the status `arsiv` would otherwise search a
  // list fetched without archived companies.
  const includeArchived = filters.arsiv === true || filters.durum === 'arsiv';
  const companies = useApiQuery('companies.list', { includeArchived });
  const [selectedId, setSelectedId] = useOpenCompany();
  // An opened item of `null` means a new company, which is what `addButton` passes.
  const form = useOpened<Company | null>();
  const status = useStatusAction();
  const { reasonFor } = usePermission();
  // Nullish when the user has the right, otherwise the text that disables an action. Archiving
  // hangs on the `delete` right, but taking a company out of the archive on `edit`.
  const editReason = reasonFor('edit', 'yonetim');
  const archiveReason = reasonFor('delete', 'yonetim');

  // `all` is kept beside `shown` so that a filter does not close the periods of a company it
  // hides, and so that an empty list can be told from filters without a match.
  const all = companies.data ?? [];
  const shown = filterCompanies(all, filters);
  // Undefined when the id is not in the fetched list, for instance an archived company while the
  // archive is left out; no periods panel is drawn then.
  const selected = all.find(({ id }) => id === selectedId);
  // One lookup by id serves the row menu, the single deletion and the bulk plan, so all three
  // judge a company by the same data.
  const deletabilityOf = useDeletability(all);
  const deletion = useCompanyDeletion(deletabilityOf);
  const sourceUpdate = useSourceUpdate();
  const purge = useCompanyPurge();
  // Bulk actions work on the filtered rows. Deletion together with the data is offered here only
  // while archived companies are included, and it opens the same purge window as the row menu.
  const bulk = useBulkActions<Company>({
    namespace: 'companies',
    noun: 'şirket',
    object: 'şirketi',
    shown,
    labelOf: companyLabel,
    actions: {
      arsivle: { describe: () => 'Kayıtları silinmez; arşivdeki şirketler seçicilerde görünmez.' },
      geri: {
        describe: () => 'Şirketler yeniden etkin olur ve seçicilerde görünür.',
        done: 'arşivden çıkarıldı; yeniden açık',
      },
      sil: { describe: (rows) => <DeletionPlan {...planBulkDelete(rows, deletabilityOf)} /> },
    },
    furtherDeletion: includeArchived ? { label: 'Verileriyle birlikte sil…', run: purge.ask } : undefined,
  });

  // Used by both the row button and the menu, so label and action agree. Any status other than
  // `kapali` gives `Kapat`, `arsiv` included; `statusToggleReason` supplies the reason that
  // disables it.
  const toggleOf = (company: Company) =>
    company.status === 'kapali'
      ? { label: 'Etkinleştir', icon: PowerIcon, kind: 'etkinlestir' as const }
      : { label: 'Kapat', icon: PowerOffIcon, kind: 'kapat' as const };

  // The handlers need this page's hooks, so the column is built here and joined to the fixed
  // `COMPANY_COLUMNS`. It holds controls and no data, hence no export.
  const buttons: DataColumn<Company> = {
    id: 'islemler',
    header: 'İşlemler',
    cell: (company) => {
      const { label, icon, kind } = toggleOf(company);
      return (
        <RowButtons>
          <RowIconButton
            label="Düzenle"
            icon={PencilIcon}
            disabledReason={editReason}
            onClick={() => form.show(company)}
          />
          <RowIconButton label="Dönemler" icon={CalendarDaysIcon} onClick={() => setSelectedId(company.id)} />
          <RowIconButton
            label={label}
            icon={icon}
            disabledReason={statusToggleReason(company, editReason)}
            onClick={() => status.ask({ kind, company })}
          />
        </RowButtons>
      );
    },
    meta: { exportable: false },
  };

  // An action that cannot be used stays listed with its reason; only the archive pair swaps places
  // by status. Updating from the source needs the edit right in `yonetim` and in `analiz`, and a
  // lack in the first is named before one in the second. `form.show` and the like receive the row
  // from the menu, while handlers that need a `kind` or a list close over `company`.
  const menuOf = (company: Company): RowAction<Company>[] => {
    const { label, kind } = toggleOf(company);
    return [
      { label: 'Düzenle', disabledReason: editReason, onSelect: form.show },
      { label: 'Dönemleri göster', onSelect: ({ id }) => setSelectedId(id) },
      {
        label: 'Kaynaktan bilgileri güncelle',
        disabledReason: sourceUpdateReason(
          deletabilityOf(company.id),
          editReason ?? reasonFor('edit', 'analiz'),
        ),
        onSelect: sourceUpdate.ask,
      },
      {
        label,
        separatorBefore: true,
        disabledReason: statusToggleReason(company, editReason),
        onSelect: () => status.ask({ kind, company }),
      },
      company.status === 'arsiv'
        ? {
            label: 'Arşivden çıkar',
            disabledReason: editReason,
            onSelect: () => status.ask({ kind: 'arsivden', company }),
          }
        : {
            label: 'Arşive al',
            disabledReason: archiveReason,
            onSelect: () => status.ask({ kind: 'arsivle', company }),
          },
      {
        label: 'Kalıcı sil',
        separatorBefore: true,
        destructive: true,
        disabledReason: deleteReason(deletabilityOf(company.id), archiveReason),
        onSelect: deletion.ask,
      },
      {
        label: 'Verileriyle birlikte kalıcı sil…',
        destructive: true,
        disabledReason: purge.unavailableReason([company]),
        // The purge takes a list, so a single company is wrapped in one; the reason above it is
        // asked for the same list.
        onSelect: () => purge.ask([company]),
      },
    ];
  };

  // Stands in the page header and again in the empty state that appears when the fetched list has
  // no company.
  const addButton = (
    <ActionButton permission="create" module="yonetim" onClick={() => form.show(null)}>
      <PlusIcon />
      Yeni şirket
    </ActionButton>
  );

  // The periods panel is keyed by company, so a switch discards its local state. The form stays
  // mounted as long as `opened` is set, and its `open` flag alone shows or hides it. A saved
  // company becomes the selected one, so its periods appear as soon as the list contains it.
  return (
    <div className="grid gap-6">
      <PageHeader
        title="Şirketler ve dönemler"
        description="Şirket kartları ve mali dönemler; her kayıt bir şirkete ve döneme bağlanır."
        actions={addButton}
      />
      {purge.leftovers}
      <DataTable
        caption="Şirketler"
        storageKey="yonetim.sirketler"
        data={shown}
        columns={[bulk.column, ...COMPANY_COLUMNS, buttons]}
        getRowId={({ id }) => id}
        loading={companies.isPending}
        error={companies.error}
        onRetry={companies.refetch}
        rowActions={menuOf}
        onRowOpen={({ id }) => setSelectedId(id)}
        toolbar={<FilterBar filters={COMPANY_FILTERS} values={filters} onChange={setFilters} />}
        bulkBar={bulk.bar}
        emptyState={
          all.length ? (
            <EmptyState compact title="Süzgeçlere uyan şirket yok" />
          ) : (
            <EmptyState
              title="Henüz şirket yok"
              description="Mizan, beyanname ve analizler bir şirkete bağlanır. İlk şirketinizi ekleyin."
              action={addButton}
            />
          )
        }
      />
      {selected && <PeriodsPanel key={selected.id} company={selected} />}
      {form.opened && (
        <CompanyForm
          key={form.opened.key}
          company={form.opened.item}
          open={form.opened.open}
          onOpenChange={form.hide}
          onSaved={({ id }) => setSelectedId(id)}
        />
      )}
      {status.dialog}
      {deletion.dialog}
      {sourceUpdate.window}
      {purge.window}
      {bulk.dialogs}
    </div>
  );
}
