/*
 * Shows the findings in a filtered, paged list, with counts and a summary above and a side sheet
 * for the opened one. RiskMasasiPage fetches the counts and the gravest few; FindingList turns the
 * URL filters into the list query and takes the counts only to explain an empty table. Filters
 * live in the URL, but the offset and the opened finding are component state, so a filter change
 * must reset the offset and a scope change remounts the list.
 */
import { useState } from 'react';
import { exactCount } from '#kit/figures/format-figure.ts';
import { KpiCard, KpiGrid } from '#kit/figures/kpi-card.tsx';
import { chosenOf, labelOptions } from '#kit/form/label-options.ts';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { FilterBar, type FilterDefinition } from '#kit/page/filter-bar.tsx';
import { openScreen } from '#kit/page/open-screen.ts';
import { PageHeader } from '#kit/page/page-header.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import { Pager } from '#kit/table/pager.tsx';
import { usePageOrder } from '#kit/table/sorting.ts';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import {
  BULGU_DURUM_ADLARI,
  BULGU_DURUMLARI,
  BULGU_KAYNAK_ADLARI,
  BULGU_ONEM_ADLARI,
  BULGU_ONEMLERI,
  BULGU_TUR_GRUBU_ADLARI,
} from '#shared/bulgu/labels.ts';
import { BULGU_KAYNAK_TURLERI, BULGU_TUR_GRUPLARI } from '#shared/bulgu/sources.ts';
import type { Bulgu, BulguOzeti } from '#shared/contracts/denetim/bulgu.ts';
import { EVERY_PERIOD } from '#shared/sirket/periods/periods.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { useBookType } from '../../app/context/book-type.ts';
import { useUrlFilters } from '../../app/context/url-filters.ts';
import { useFindingActions } from './actions.tsx';
import { FindingSheet } from './finding-sheet.tsx';
import { useFindingScope } from './scope.ts';
import { bosDurum, riskMasasiOzeti } from './texts.ts';

/**
 * Serves as the query's limit and the pager's page size, which must agree. The pager appears from
 * 101 findings on.
 */
const PAGE_SIZE = 100;
const GRAVEST_SHOWN = 3;
/**
 * kritik and yuksek share a tone, so the badge's label is what tells them apart.
 */
const TONES = {
  kritik: 'danger',
  yuksek: 'danger',
  orta: 'warning',
  dusuk: 'info',
  bilgi: 'neutral',
} as const;
/**
 * The open status is not among the choices because the filter's empty choice already stands for
 * the open findings.
 */
const { acik: _open, ...CLOSED_STATUSES } = BULGU_DURUM_ADLARI;

/** Links into the desk name this group by its short word. */
const { hata_tutarsizlik: hata = '', ...OTHER_GROUPS } = BULGU_TUR_GRUBU_ADLARI;

/**
 * The keys are the names of the URL filters that FindingList reads. The tur filter offers the
 * short word hata, which has to be turned back into hata_tutarsizlik before the query is sent.
 */
const FILTERS: readonly FilterDefinition[] = [
  {
    kind: 'select',
    key: 'durum',
    label: 'Durum',
    emptyLabel: 'Açık bulgular',
    options: labelOptions(CLOSED_STATUSES),
  },
  {
    kind: 'select',
    key: 'onem',
    label: 'Önem',
    emptyLabel: 'Her önem',
    options: labelOptions(BULGU_ONEM_ADLARI),
  },
  {
    kind: 'select',
    key: 'tur',
    label: 'Tür',
    emptyLabel: 'Her tür',
    options: labelOptions({ ...OTHER_GROUPS, hata }),
  },
  {
    kind: 'select',
    key: 'kaynak',
    label: 'Kaynak',
    emptyLabel: 'Her kaynak',
    options: labelOptions(BULGU_KAYNAK_ADLARI),
  },
];

/**
 * Shown only when the scope has a company. One option is enough, since leaving the filter empty
 * means the selected period.
 */
const PERIOD_FILTER: FilterDefinition = {
  kind: 'select',
  key: 'donem',
  label: 'Dönem',
  emptyLabel: 'Seçili dönem',
  options: labelOptions({ [EVERY_PERIOD]: 'Bütün dönemler' }),
};

const { text } = columnsOf<Bulgu>();
const COLUMNS = [
  {
    ...text('Önem', ({ severityLabel }) => severityLabel),
    enableSorting: false,
    cell: ({ severity, severityLabel }: Bulgu) => (
      <StatusBadge tone={TONES[severity]} label={severityLabel} />
    ),
  },
  text('Bulgu', ({ title }) => title, { wrap: true, maxWidth: '34rem', givesWay: false }),
  text('Şirket ve dönem', ({ companyName, periodLabel }) =>
    [companyName, periodLabel].filter(Boolean).join(' · '),
  ),
  text('Kaynak', ({ sourceTypeLabel }) => sourceTypeLabel),
];

/**
 * Maps column headers to the order codes of the query, so a renamed header in COLUMNS must be
 * renamed here too. Önem has no entry, and its column has sorting turned off.
 */
const ORDERS = { Bulgu: 'bulgu', 'Şirket ve dönem': 'sirket', Kaynak: 'kaynak' } as const;

/**
 * The URL holds one value where the query takes a list. A code that chosenOf finds becomes a list
 * of one, such as ['kabul']; otherwise the list is empty.
 */
function only<Code>(codes: readonly Code[], value: unknown): Code[] {
  const code = chosenOf(codes, value);
  return code ? [code] : [];
}

export function RiskMasasiPage() {
  const scope = useFindingScope();
  const bookType = useBookType();
  const { data: counts, error, refetch } = useApiQuery('bulgu.ozet', scope);
  // Feeds only the summary in the header. While it loads or after it fails, the summary is made
  // with an empty list.
  const gravest =
    useApiQuery('bulgu.liste', { ...scope, severities: ['kritik', 'yuksek'], limit: GRAVEST_SHOWN }).data
      ?.items ?? [];
  // The summary has three cases: counts give its text, neither counts nor an error gives the
  // loading state, and an error without counts gives false, leaving the notice to speak. The key
  // on FindingList is the scope as JSON, so another scope mounts a new list at offset 0 instead of
  // keeping a page that belonged to the old one.
  return (
    <div className="grid min-w-0 grid-cols-1 gap-4">
      <PageHeader
        title="Risk Masası"
        description="Bütün analiz ve kontrollerin bulguları tek listede, en önemlisi önde."
        ozet={
          counts
            ? { girdi: riskMasasiOzeti(counts, gravest, !scope.companyId, bookType) }
            : !error && { yukleniyor: true }
        }
      />
      <QueryErrorNotice error={error} what="Bulgu sayıları" onRetry={() => void refetch()} />
      {counts && (
        <KpiGrid ofList className="grid-cols-4 gap-3">
          <KpiCard
            title="Bugün dikkat"
            value={exactCount(counts.bugunDikkat)}
            subtitle="Kritik ve yüksek önemde."
          />
          <KpiCard title="Açık" value={exactCount(counts.acik.toplam)} />
          <KpiCard title="Kabul edilen" value={exactCount(counts.kabul)} />
          <KpiCard title="Bu hafta kapanan" value={exactCount(counts.buHaftaKapanan)} />
        </KpiGrid>
      )}
      <FindingList key={JSON.stringify(scope)} counts={counts} />
    </div>
  );
}

function FindingList({ counts }: { counts: BulguOzeti | undefined }) {
  const [filters, setFilters] = useUrlFilters();
  const [offset, setOffset] = useState(0);
  // The URL's bulgu is read once, on mount, so that a link can open its finding. Opening and
  // closing sheets later changes this state and not the address.
  const [openId, setOpenId] = useState(filters.bulgu);
  const { actionsOf, dialogs } = useFindingActions();
  const bookType = useBookType();
  const scope = useFindingScope();
  const { order, pageOrder } = usePageOrder(ORDERS);
  // Kept apart from the sort order, because the placeholder test below must recognise the same
  // question asked in another order.
  const asked = {
    ...scope,
    statuses: only(BULGU_DURUMLARI, filters.durum),
    severities: only(BULGU_ONEMLERI, filters.onem),
    groups: only(BULGU_TUR_GRUPLARI, filters.tur === 'hata' ? 'hata_tutarsizlik' : filters.tur),
    sourceTypes: only(BULGU_KAYNAK_TURLERI, filters.kaynak),
    limit: PAGE_SIZE,
    offset,
  };
  // The test searches the former query key for the JSON of asked. Its closing brace is cut off
  // because in the key sira follows where asked ends: text ending in "offset":0 is found in
  // "offset":0,"sira":… but would not be with the brace. So sira must stay after the spread. Under
  // another filter the text differs, and no old rows are shown as a placeholder.
  const list = useApiQuery(
    'bulgu.liste',
    { ...asked, sira: order },
    {
      // The same list in another order replaces this one once it is there.
      placeholderData: (last, lastQuery) =>
        JSON.stringify(lastQuery?.queryKey ?? '').includes(JSON.stringify(asked).slice(0, -1))
          ? last
          : undefined,
    },
  );
  const { items, total = 0 } = list.data ?? {};
  // Without counts there is no empty state yet, as bosDurum needs them to choose its text. The
  // period filter is not in FILTERS, so choosing all periods alone doesn't count as filtering.
  const empty =
    counts &&
    bosDurum(
      counts,
      FILTERS.some(({ key }) => filters[key]),
      bookType,
    );
  // Searched by id among the current rows, so the sheet follows refetched data. It disappears when
  // its finding leaves the page, and a linked finding that isn't on the page opens nothing.
  const opened = items?.find(({ id }) => id === openId);
  // Goes back to the first page with each filter change: offset 200 in a list that has shrunk to
  // 40 rows would show none of them.
  const filter: typeof setFilters = (values) => {
    setOffset(0);
    setFilters(values);
  };
  // The pager also stays whenever the offset is above 0. If the total falls to 90 while the user
  // is at offset 100, hiding it would leave no way back. The dialogs stand outside the sheet
  // because row actions need them when no sheet is open.
  return (
    <>
      <DataTable
        caption="Bulgular"
        storageKey="uyum.risk-masasi"
        toolbar={
          <FilterBar
            filters={scope.companyId ? [PERIOD_FILTER, ...FILTERS] : FILTERS}
            values={filters}
            onChange={filter}
          />
        }
        exportCompanyIds={[...new Set(items?.flatMap(({ companyId }) => companyId ?? []))]}
        data={items}
        columns={COLUMNS}
        pageOrder={pageOrder}
        getRowId={({ id }) => id}
        {...tabloDurumu(list)}
        onRowOpen={({ id }) => setOpenId(id)}
        rowActions={actionsOf}
        emptyState={
          empty && (
            <EmptyState
              compact
              title={empty.baslik}
              description={empty.aciklama}
              action={
                <div className="flex gap-2 empty:hidden">
                  {empty.tur === 'suzgec-bos' && (
                    <Button variant="outline" onClick={() => filter({})}>
                      Süzgeci temizle
                    </Button>
                  )}
                  {empty.tur === 'analiz-yok' && (
                    <>
                      <Button onClick={() => openScreen('/veri/belge-yukle')}>Belge yükle</Button>
                      <Button variant="outline" onClick={() => openScreen('/veri/kaynaklar')}>
                        Kaynaklar
                      </Button>
                    </>
                  )}
                </div>
              }
            />
          )
        }
      />
      {(total > PAGE_SIZE || offset > 0) && (
        <Pager
          offset={offset}
          shown={items?.length ?? 0}
          total={total}
          pageSize={PAGE_SIZE}
          onOffset={setOffset}
        />
      )}
      {opened && (
        <FindingSheet finding={opened} actions={actionsOf(opened)} onClose={() => setOpenId(undefined)} />
      )}
      {dialogs}
    </>
  );
}
