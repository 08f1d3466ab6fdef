/*
 * Shows the archive in two tabs, companies and periods, both fed by one query. The tab, the search
 * text and the state filter are read from the address. Filtering happens here, and the tables get
 * only the rows that are left, while the counts on the tabs and the summary use the whole lists.
 */
import { FilterBar, type FilterDefinition } from '#kit/page/filter-bar.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { TabBar } from '#kit/page/tab-bar.tsx';
import { usePermission } from '#kit/session/permission.ts';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import { useApiQuery } from '#renderer/app/api/hooks.ts';
import { useUrlFilters } from '#renderer/app/context/url-filters.ts';
import type { ArchivedCompanyRow, ArchivedPeriodRow } from '#shared/contracts/yonetim/arsiv.ts';
import { companyLabel } from '#shared/sirket/companies/company-label.ts';
import { ArchiveTable } from './archive-table.tsx';
import { ARCHIVED_COMPANY_COLUMNS, ARCHIVED_PERIOD_COLUMNS } from './archived-columns.tsx';
import { filterArchived } from './archived-rows.ts';
import { arsivOzeti } from './arsiv-ozeti.ts';

/**
 * The keys and option values are the ones `filterArchived` reads. A value other than `bos` or
 * `dolu` filters nothing there, so renaming an option on one side only would show every row.
 */
const FILTERS: readonly FilterDefinition[] = [
  { kind: 'search', key: 'ara', label: 'Ad, kod ara' },
  {
    kind: 'select',
    key: 'durum',
    label: 'Durum',
    emptyLabel: 'Boş ve dolu',
    options: [
      { value: 'bos', label: 'Boş olanlar' },
      { value: 'dolu', label: 'Veri bağlı olanlar' },
    ],
  },
];

export function ArsivPage() {
  const archive = useApiQuery('arsiv.liste', {});
  const [filters, setFilters] = useUrlFilters();
  const { reasonFor } = usePermission();
  // Without data both lists are empty, so the counts are 0 and the code below needs no case of its
  // own for loading.
  const { companies = [], periods = [] } = archive.data ?? {};
  // `reasonFor` tells why something is refused, so no reason means that it is allowed.
  const rights = {
    canRestore: !reasonFor('edit', 'yonetim'),
    canDelete: !reasonFor('delete', 'yonetim'),
  };
  // Any other value, also a missing or mistyped one, opens the companies.
  const tab = filters.sekme === 'donemler' ? 'donemler' : 'sirketler';
  const toolbar = <FilterBar filters={FILTERS} values={filters} onChange={setFilters} />;
  // Spread into whichever table is shown, so both get the same loading and error state and the
  // same filter bar.
  const table = { ...tabloDurumu(archive), toolbar };
  // The two tables stand in the same place and are the same component, so React would carry state
  // from one to the other, such as ticked rows; their different `key`s make it start afresh.
  // `isEmpty` looks at the unfiltered list, which lets the table tell an empty archive from
  // filters that match nothing.
  return (
    <div className="grid gap-5">
      <PageHeader
        title="Arşiv"
        description="Arşive alınan şirketler ve dönemler: geri alın ya da boş olanları kalıcı silin."
        ozet={archive.data ? { girdi: arsivOzeti(archive.data, rights) } : { yukleniyor: true }}
      />
      <TabBar
        tabs={[
          { value: 'sirketler', label: 'Şirketler', count: companies.length },
          { value: 'donemler', label: 'Dönemler', count: periods.length },
        ]}
        value={tab}
        onChange={(sekme) => setFilters({ sekme })}
      >
        {tab === 'sirketler' ? (
          <ArchiveTable<ArchivedCompanyRow>
            key="sirketler"
            {...table}
            namespace="companies"
            noun="şirket"
            isEmpty={!companies.length}
            shown={filterArchived(companies, filters, ({ code, name, taxNo }) => [code, name, taxNo])}
            columns={ARCHIVED_COMPANY_COLUMNS}
            labelOf={companyLabel}
          />
        ) : (
          <ArchiveTable<ArchivedPeriodRow>
            key="donemler"
            {...table}
            namespace="periods"
            noun="dönem"
            isEmpty={!periods.length}
            shown={filterArchived(periods, filters, ({ label, companyCode, companyName }) => [
              label,
              companyCode,
              companyName,
            ])}
            columns={ARCHIVED_PERIOD_COLUMNS}
            labelOf={({ companyCode, label }) => `${companyCode} · ${label}`}
          />
        )}
      </TabBar>
    </div>
  );
}
