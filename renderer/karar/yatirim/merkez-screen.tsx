/*
 * Shows the tools as cards and the saved calculations as a table below them. The filters from
 * useUrlFilters decide what is listed: tool and archive state go into the list query, while the
 * search text is matched here against the rows that came back. A row carries a `source` besides
 * its id, and that source decides its tool label, which search parameter opens it and which
 * mutation changes its status. Opening, printing and archiving start from the row and go through
 * the navigator, the report window and the archiving dialog, and the last two are rendered at the
 * end of the page.
 */
import { useNavigate } from '@tanstack/react-router';
import {
  Building2Icon,
  ChartColumnIcon,
  CoinsIcon,
  LandmarkIcon,
  type LucideIcon,
  PercentIcon,
  TrendingUpIcon,
} from 'lucide-react';
import { GuardedLink } from '#kit/form/guarded-link.tsx';
import { labelOptions } from '#kit/form/label-options.ts';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { FilterBar, type FilterDefinition, isNarrowed } from '#kit/page/filter-bar.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { RaporAlDugmesi } from '#kit/report/rapor-al-dugmesi.tsx';
import { useRaporPenceresi } from '#kit/report/use-rapor-penceresi.tsx';
import { usePermission } from '#kit/session/permission.ts';
import type { DataColumn } from '#kit/table/columns.ts';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import { useApiMutation, useApiQuery } from '#renderer/app/api/hooks.ts';
import { useUrlFilters } from '#renderer/app/context/url-filters.ts';
import type { CaseSummary } from '#shared/contracts/karar/yatirim.ts';
import { figureText } from '#shared/karar/yatirim/document/case-document.ts';
import {
  YATIRIM_KIND_LABELS,
  YATIRIM_KINDS,
  YATIRIM_ROUTES,
  type YatirimKind,
} from '#shared/karar/yatirim/kinds.ts';
import { YATIRIM_LIST_REPORT_CODE } from '#shared/rapor/codes.ts';
import { formatDateTime } from '#shared/text/dates.ts';
import { EMPTY_VALUE } from '#shared/text/display.ts';
import { normalizeForSearch } from '#shared/text/folding.ts';
import { useKararScope } from '../form/scope.ts';
import { SAVED_STATUS_LABELS, useArchiving } from '../form/use-archiving.ts';
import { Introduction } from './frame/tool-page.tsx';
import { CENTRE_TEXT, CENTRE_TITLE, TOOL_TEXTS } from './texts.ts';
import { FigureValue } from './views/result-card.tsx';

/**
 * Typed as a full record, so a new kind does not compile until it has an icon here.
 */
const ICONS: Readonly<Record<YatirimKind, LucideIcon>> = {
  fizibilite: TrendingUpIcon,
  dcf: Building2Icon,
  wacc: PercentIcon,
  carpan: ChartColumnIcon,
  temettu: CoinsIcon,
  tahvil: LandmarkIcon,
};

function ToolCard({ kind }: { kind: YatirimKind }) {
  const Icon = ICONS[kind];
  return (
    <GuardedLink
      to={YATIRIM_ROUTES[kind]}
      className="grid content-start gap-1 rounded-lg border bg-surface p-3 shadow-raised hover:bg-hover"
    >
      <span className="flex items-center gap-2 font-semibold">
        <Icon aria-hidden className="size-4 text-accent" />
        {YATIRIM_KIND_LABELS[kind]}
      </span>
      <span className="text-muted text-sm">{TOOL_TEXTS[kind]}</span>
    </GuardedLink>
  );
}

/**
 * Ties the column helpers to CaseSummary, so the accessors below are checked against its fields.
 */
const column = columnsOf<CaseSummary>();

/**
 * A row with source 'eski' gets a fixed tool label instead of the label of its kind. Its kind
 * still matters, because `open` picks the route by it.
 */
const COLUMNS: DataColumn<CaseSummary>[] = [
  column.text('Ad', ({ title }) => title),
  column.text('Araç', ({ kind, source }) =>
    source === 'eski' ? 'Yatırım Değerlendirme (eski)' : YATIRIM_KIND_LABELS[kind],
  ),
  {
    id: 'Sonuç',
    header: 'Sonuç',
    // A saved case may have no headline figure, and the cell then shows the usual empty mark. The
    // currency comes from the row, since the cases in one table can differ in it.
    cell: ({ headline, currency }) =>
      headline ? (
        <>
          <FigureValue figure={headline.figure} currency={currency} />
          <span className="block text-muted text-xs">{headline.label}</span>
        </>
      ) : (
        <span className="text-muted">{EMPTY_VALUE}</span>
      ),
    meta: {
      align: 'right',
      exportValue: ({ headline, currency }) =>
        headline && `${figureText(headline.figure, currency)} ${headline.label}`,
    },
  },
  column.text('Şirket', ({ companyName }) => companyName ?? 'Şirketten bağımsız'),
  {
    id: 'Güncelleme',
    header: 'Güncelleme',
    // The column's value stays the raw `updatedAt`; the readable date is made only for the cell,
    // so anything that works on the value does not depend on the date format.
    accessorFn: ({ updatedAt }) => updatedAt,
    cell: ({ updatedAt }) => formatDateTime(updatedAt),
  },
  column.status(SAVED_STATUS_LABELS, ({ status }) => status),
];

/**
 * MerkezPage reads these keys by name as `filters.ara`, `filters.arac` and `filters.arsiv`, so a
 * key must change in both places.
 */
const FILTERS: FilterDefinition[] = [
  { kind: 'search', key: 'ara', label: 'Dosya ara' },
  {
    kind: 'select',
    key: 'arac',
    label: 'Araç',
    emptyLabel: 'Tüm araçlar',
    options: labelOptions(YATIRIM_KIND_LABELS),
  },
  { kind: 'toggle', key: 'arsiv', label: 'Arşivdekileri göster' },
];

export function MerkezPage() {
  const navigate = useNavigate();
  const { companyId } = useKararScope();
  const { reasonFor } = usePermission();
  const [filters, setFilters] = useUrlFilters();
  // Narrows the filter's loose value to a known kind. An unknown text finds nothing and leaves
  // `kind` undefined, so no unknown kind reaches the query or the report parameters.
  const kind = YATIRIM_KINDS.find((one) => one === filters.arac);
  // Compared with true because a filter value may be missing or of another type; anything else
  // leaves archived cases out.
  const includeArchived = filters.arsiv === true;
  const list = useApiQuery('yatirim.liste', { companyId, kind, includeArchived });
  // The row texts go through the same folding below, and both sides must, or the comparison would
  // miss matches. An empty search text is contained in every string, so it hides no row.
  const searched = normalizeForSearch(String(filters.ara ?? ''));
  const { ac, pencere } = useRaporPenceresi();

  const caseStatus = useApiMutation('yatirim.durum');
  // This mutation belongs to another group of calls, so it names the yatirim queries whose data it
  // makes stale. Without them the table could go on showing the old status.
  const trialStatus = useApiMutation('decisionTrials.setStatus', {
    invalidate: ['yatirim.liste', 'yatirim.ayrinti'],
  });
  // The last function picks the mutation for a row. An 'eski' row that has a company goes to
  // `trialStatus` with that company's id added to the change; other rows go to `caseStatus` with
  // the change alone. `owner` renames the row's company so that it isn't mixed up with the
  // `companyId` of the page's scope.
  const archiving = useArchiving<CaseSummary>(
    'Dosya',
    ({ title }) => title,
    ({ source, companyId: owner }, change) =>
      source === 'eski' && owner
        ? trialStatus.mutateAsync({ ...change, companyId: owner })
        : caseStatus.mutateAsync(change),
  );
  // The source is the name of the search parameter: an 'eski' row opens its tool's route with
  // `eski` set to its id. The tool can tell from the name which kind of record to load.
  const open = (saved: CaseSummary) =>
    void navigate({ to: YATIRIM_ROUTES[saved.kind], search: { [saved.source]: saved.id } });
  // Passes the id together with the source, as the id alone doesn't say which kind of record it
  // belongs to.
  const print = ({ id, source, title }: CaseSummary) =>
    ac({
      baslik: title,
      kaynak: { tur: 'ozel', kaynak: 'yatirim', girdi: { id, source } },
      formats: ['pdf'],
    });

  // `data` comes after the spread of tabloDurumu and so wins over any value of that name in it.
  // Until the query has data the filter yields undefined rather than an empty list. The empty
  // state has two texts, so a user whose filters match nothing isn't told that no case was ever
  // saved.
  return (
    <div className="grid grid-cols-1 gap-3">
      <PageHeader
        title={CENTRE_TITLE}
        description={CENTRE_TEXT}
        ozet={false}
        actions={
          <RaporAlDugmesi
            code={YATIRIM_LIST_REPORT_CODE}
            params={{ sirket: companyId ?? null, arac: kind ?? null, arsivdekiler: includeArchived }}
          />
        }
      />
      <Introduction>
        Bir yatırımın kazandırıp kazandırmayacağını, bir şirketin, hissenin veya tahvilin ne ettiğini
        hesaplar. Kaydettiğiniz her hesap aşağıda bir dosya olur; açıp değiştirebilir, PDF alabilir veya
        arşivleyebilirsiniz.
      </Introduction>
      <div className="grid grid-cols-3 gap-3">
        {YATIRIM_KINDS.map((one) => (
          <ToolCard key={one} kind={one} />
        ))}
      </div>
      <DataTable
        {...tabloDurumu(list)}
        data={list.data?.filter(({ title, companyName }) =>
          normalizeForSearch(`${title} ${companyName ?? ''}`).includes(searched),
        )}
        columns={COLUMNS}
        getRowId={({ id }) => id}
        caption="Kayıtlı dosyalar"
        storageKey="karar.yatirim-dosyalari"
        exportable={false}
        toolbar={<FilterBar filters={FILTERS} values={filters} onChange={setFilters} />}
        emptyState={
          isNarrowed(FILTERS, filters) ? (
            <EmptyState compact title="Süzgeçlere uyan dosya yok" />
          ) : (
            <EmptyState
              compact
              title="Kayıtlı dosya yok"
              description="Yukarıdan bir araç açın, hesaplayın ve Kaydet düğmesine basın."
            />
          )
        }
        onRowOpen={open}
        rowActions={(saved) => [
          { label: 'Aç', onSelect: open },
          { label: 'PDF', onSelect: print, disabledReason: reasonFor('export') },
          archiving.action(saved),
        ]}
      />
      {archiving.dialog}
      {pencere}
    </div>
  );
}
