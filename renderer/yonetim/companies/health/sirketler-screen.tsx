/*
 * Shows the list of companies with a summary above it, the card of the opened company below it and
 * a dialog for adding one. Two queries feed it: the health matrix gives the table rows and the
 * summary, and the company list gives the card and the dialog their full records. The filters come
 * from the URL, and the opened company comes from useOpenCompany, so opening a row or adding a
 * company only sets an id, from which the card follows.
 */
import { PlusIcon } from 'lucide-react';
import { eskiOzetKaynagi } from '#kit/ozet/eski-ozet.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { FilterBar, type FilterDefinition } from '#kit/page/filter-bar.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { useOpened } from '#kit/record/opened.ts';
import { DataTable } from '#kit/table/data-table.tsx';
import { useApiQuery } from '../../../app/api/hooks.ts';
import { useUrlFilters } from '../../../app/context/url-filters.ts';
import { LevhaDugmesi } from '../../../veri/levha/levha-dugmesi.tsx';
import { useOpenCompany } from '../open-company.ts';
import { optionsOf } from '../options.ts';
import { SirketKarti } from './company-card.tsx';
import {
  ARSIV_SUZGEC_ADLARI,
  ARSIV_SUZGECLERI,
  arsivSuzgeciGecerli,
  sirketlerOzeti,
  suzSirketler,
} from './company-health.ts';
import { COMPANY_HEALTH_COLUMNS } from './company-health-columns.tsx';
import { NewCompanyDialog } from './new-company-dialog.tsx';

/**
 * 'aktif' is left out of the options because it is the state without a choice: its label serves as
 * the empty one, and a missing value is read as 'aktif' below.
 */
const FILTERS: readonly FilterDefinition[] = [
  { kind: 'search', key: 'ara', label: 'Kod, unvan, vergi no' },
  {
    kind: 'select',
    key: 'suzgec',
    label: 'Arşiv',
    emptyLabel: ARSIV_SUZGEC_ADLARI.aktif,
    options: optionsOf(
      ARSIV_SUZGECLERI.filter((value) => value !== 'aktif'),
      ARSIV_SUZGEC_ADLARI,
    ),
  },
];

/** The companies with the readiness of their periods' data. */
export function SirketlerPage() {
  const [filters, setFilters] = useUrlFilters();
  // Archived companies are always fetched; the filter works on the rows here, so changing it needs
  // no new request.
  const matrix = useApiQuery('veriSagligi.matris', { includeArchived: true });
  const companies = useApiQuery('companies.list', { includeArchived: true });
  const [selectedId, setSelectedId] = useOpenCompany();
  const adding = useOpened<null>();

  // Empty while loading too, so the parts below look at matrix.data itself where loading and an
  // empty list must differ.
  const rows = matrix.data?.sirketler ?? [];
  const archived = rows.filter(({ status }) => status === 'arsiv').length;
  // Takes all the rows, not the filtered ones, so a search doesn't change the summary.
  const ozet = sirketlerOzeti(rows, archived);
  // The value comes from the URL and may be anything; an unknown one falls back to the companies
  // in use.
  const suzgec = arsivSuzgeciGecerli(filters.suzgec) ? filters.suzgec : 'aktif';
  const shown = suzSirketler(rows, suzgec, typeof filters.ara === 'string' ? filters.ara : '');
  // Looked up among the shown rows, so a filter that hides the company also takes its card away.
  // The id stays selected, and the card returns when the filter lets the row through again.
  const saglik = shown.find((row) => row.companyId === selectedId);
  const company = companies.data?.find(({ id }) => id === selectedId);

  // Used twice: in the page header and in the empty state of a list without companies.
  const addButton = (
    <ActionButton permission="create" module="yonetim" onClick={() => adding.show(null)}>
      <PlusIcon />
      Yeni şirket
    </ActionButton>
  );
  // An empty table has two readings: with rows present the filters hide them all, and without rows
  // the summary's headline and next steps are shown. The card needs both the company and its
  // health row, and its key gives it fresh state for each company.
  return (
    <div className="grid gap-6">
      <PageHeader
        title="Şirketler"
        description="Şirketleriniz, dönemleri ve dönemlerin hangi verisinin hazır olduğu."
        actions={
          <>
            <LevhaDugmesi />
            {addButton}
          </>
        }
        ozet={matrix.data ? eskiOzetKaynagi(ozet, 'sirketler') : false}
      />
      <DataTable
        caption="Şirketler"
        storageKey="veri.sirketler"
        data={matrix.data && shown}
        columns={COMPANY_HEALTH_COLUMNS}
        getRowId={(row) => row.companyId}
        loading={matrix.isPending}
        error={matrix.error}
        onRetry={matrix.refetch}
        onRowOpen={(row) => setSelectedId(row.companyId)}
        toolbar={<FilterBar filters={FILTERS} values={filters} onChange={setFilters} />}
        emptyState={
          rows.length ? (
            <EmptyState compact title="Süzgeçlere uyan şirket yok" />
          ) : (
            <EmptyState title={ozet.headline} description={ozet.next.join(' ')} action={addButton} />
          )
        }
      />
      {company && saglik && <SirketKarti key={company.id} company={company} saglik={saglik} />}
      {adding.opened && (
        <NewCompanyDialog
          key={adding.opened.key}
          open={adding.opened.open}
          onOpenChange={adding.hide}
          known={companies.data ?? []}
          onAdded={({ id }) => setSelectedId(id)}
        />
      )}
    </div>
  );
}
