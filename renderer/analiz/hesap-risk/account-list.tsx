/*
 * Lists the scanned accounts with filters, sorting and paging. The scan already carries a window
 * of accounts; if that holds all of them, filtering happens in memory and no further query is
 * made. For a longer trial balance the first unfiltered page still comes from the window, and any
 * filter, page or order goes to the API. The filters live in the URL, while the page offset is
 * local state tied to the filter it was set under.
 */
import { useMemo, useState } from 'react';
import { useSettled } from '#kit/fields/use-settled.ts';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { FilterBar, type FilterDefinition, type FilterValues } from '#kit/page/filter-bar.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { DataColumn } from '#kit/table/columns.ts';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import { Pager } from '#kit/table/pager.tsx';
import { usePageOrder } from '#kit/table/sorting.ts';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import type {
  HesapRiskAccount,
  HesapRiskScan,
  HesapRiskSummary,
} from '#shared/contracts/denetim/hesap-risk.ts';
import {
  ACCOUNT_PAGE_SIZE,
  type AccountFilter,
  accountsMatching,
} from '#shared/denetim/hesap-risk/account-filter.ts';
import {
  HESAPRISK_BAND_LABELS,
  HESAPRISK_BANDS,
  multiplierText,
} from '#shared/denetim/hesap-risk/scoring.ts';
import { EMPTY_VALUE } from '#shared/text/display.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { useUrlFilters } from '../../app/context/url-filters.ts';
import { useExportScope } from '../frame/export-scope.ts';
import { BAND_TONES, BantRozeti, balanceText, shareText } from './shared.tsx';

/**
 * Kept as text because these are select values; `filterOf` turns the chosen one into a number.
 */
const MIN_SCORE_OPTIONS = ['1', '25', '50', '75'];
const BADGES_SHOWN = 3;
const TYPING_PAUSE_MS = 400;

/**
 * A missing value or a toggle's boolean becomes an empty string, which counts as no filter.
 */
const textOf = (value: FilterValues[string]) => (typeof value === 'string' ? value : '');

/**
 * Turns loose URL values into a full filter, with a falsy value for whatever is not set;
 * `useAccounts` relies on that to see whether any filter is active. An unknown band becomes null,
 * and an `enAz` of 'abc' gives NaN and so 0, while '25' gives 25.
 */
const filterOf = ({ ara, bant, sinif, enAz, isabetli }: FilterValues): AccountFilter => ({
  ara: textOf(ara),
  bant: HESAPRISK_BANDS.find((band) => band === bant) ?? null,
  sinif: textOf(sinif),
  enAz: Number(textOf(enAz)) || 0,
  isabetli: isabetli === true,
});

const hitNames = ({ hits }: HesapRiskAccount) => hits.map(({ name }) => name).join(' · ');

/**
 * Five hits show as three badges and '+2'; the tooltip still names all five.
 */
function RuleBadges({ row }: { row: HesapRiskAccount }) {
  if (!row.hits.length) return EMPTY_VALUE;
  return (
    <span className="flex items-center gap-1" title={hitNames(row)}>
      {row.hits.slice(0, BADGES_SHOWN).map(({ code, name, severity }) => (
        <StatusBadge key={code} tone={BAND_TONES[severity]} label={name} className="min-w-0 shrink" />
      ))}
      {row.hits.length > BADGES_SHOWN && `+${row.hits.length - BADGES_SHOWN}`}
    </span>
  );
}

const column = columnsOf<HesapRiskAccount>();
/**
 * Credit balances are negated in the column's value, so a credit of 500 counts as -500 and ranks
 * below a debit of 100. The cell prints its own text through `balanceText`, so that sign belongs
 * to the value and not to the display.
 */
const COLUMNS: DataColumn<HesapRiskAccount>[] = [
  column.text('Hesap', ({ code, name }) => `${code} ${name}`),
  {
    ...column.money('Bakiye', ({ balanceMinor, side }) => (side === 'alacak' ? -balanceMinor : balanceMinor)),
    cell: balanceText,
  },
  {
    ...column.percent('Aktif payı', ({ exposureShare }) => exposureShare, { givesWay: true }),
    cell: ({ exposureShare }) => shareText(exposureShare),
  },
  column.text('Çarpan', ({ multiplier }) => multiplierText(multiplier), { givesWay: true }),
  column.count('Puan', ({ score }) => score),
  {
    ...column.status(HESAPRISK_BAND_LABELS, ({ band }) => band, 'Bant'),
    cell: ({ band }) => <BantRozeti band={band} />,
  },
  {
    id: 'kurallar',
    header: 'Kurallar',
    accessorFn: hitNames,
    cell: (row) => <RuleBadges row={row} />,
    meta: { maxWidth: '22rem' },
  },
];

/**
 * The keys repeat column headers and have to change along with them; the values are the order
 * names sent as `sira`. 'Çarpan', 'Bant' and 'Kurallar' have no entry.
 */
const ORDERS = { Hesap: 'hesap', Bakiye: 'bakiye', 'Aktif payı': 'pay', Puan: 'puan' } as const;

interface Props {
  scan: HesapRiskScan;
  summary: HesapRiskSummary;
  onOpen(code: string): void;
}

/** The accounts that pass the filters: of a long trial balance the window holds only the riskiest. */
function useAccounts({ run, accounts }: HesapRiskScan, accountCount: number, filters: FilterValues) {
  const filter = useMemo(() => filterOf(filters), [filters]);
  // Filters with equal content give equal text, so this can be compared where object identity
  // could not.
  const key = JSON.stringify(filter);
  const [page, setPage] = useState({ key, offset: 0 });
  // An offset counts only under the filter it was set for. After paging to 100, a changed filter
  // gives 0 in the same render, with no effect needed to reset it and no request for a page the
  // new result may not have.
  const offset = page.key === key ? page.offset : 0;
  const known = useMemo(() => accountsMatching(accounts, filter), [accounts, filter]);
  // Only the search text waits for a pause in typing; the other filters apply at once.
  const ara = useSettled(filter.ara, TYPING_PAUSE_MS);
  const isLong = accountCount > accounts.length;
  const { order, pageOrder } = usePageOrder(ORDERS);
  // Asks the API only when the window cannot answer. With 200 of 1200 accounts in hand, the plain
  // first page needs no query, but a search does, since a match may lie among the other 1000.
  const read = isLong && (offset > 0 || order !== null || Object.values(filter).some(Boolean));
  // The query is held back until the settled text has caught up with the typed one, so half-typed
  // words are not sent. `keepsLast` is set for the time between two answers.
  const query = useApiQuery(
    'hesapRisk.hesaplar',
    { runId: run.id, ...filter, ara, offset, sira: order },
    { enabled: read && ara === filter.ara, keepsLast: true },
  );
  const shown = read ? query.data?.accounts : known;
  // The query's state is spread in just when the query supplies the rows; otherwise an idle query
  // would speak for data already in hand. A short list gets `pager: false`, and the component then
  // draws no pager.
  return {
    table: { data: shown, ...(read && tabloDurumu(query)), ...(isLong && { pageOrder }) },
    pager: isLong && {
      offset,
      shown: shown?.length ?? 0,
      pageSize: ACCOUNT_PAGE_SIZE,
      unit: 'hesap',
      total: (read ? query.data?.total : accountCount) ?? 0,
      onOffset: (next: number) => setPage({ key, offset: next }),
    },
  };
}

export function AccountList({ scan, summary, onOpen }: Props) {
  const [filters, setFilters] = useUrlFilters();
  const { table, pager } = useAccounts(scan, summary.accountCount, filters);
  const scope = useExportScope();
  // The '?' class is kept out of the choices. The other classes come from the summary's heat rows,
  // so the select follows what the scan reported.
  const definitions: FilterDefinition[] = [
    { kind: 'search', key: 'ara', label: 'Hesap ara' },
    {
      kind: 'select',
      key: 'bant',
      label: 'Bant',
      emptyLabel: 'Tüm bantlar',
      options: HESAPRISK_BANDS.map((value) => ({ value, label: HESAPRISK_BAND_LABELS[value] })),
    },
    {
      kind: 'select',
      key: 'sinif',
      label: 'Sınıf',
      emptyLabel: 'Tüm sınıflar',
      options: summary.classHeat
        .filter(({ klass }) => klass !== '?')
        .map(({ klass, label }) => ({ value: klass, label: `${klass} ${label}` })),
    },
    {
      kind: 'select',
      key: 'enAz',
      label: 'En az puan',
      emptyLabel: 'Tüm puanlar',
      options: MIN_SCORE_OPTIONS.map((value) => ({ value, label: `${value} ve üzeri` })),
    },
    { kind: 'toggle', key: 'isabetli', label: 'Yalnız isabetliler' },
  ];
  // On a filter change `calistirma` is written first and `next` over it, so the chosen run stays
  // in the URL even when the filter bar does not hand it back.
  return (
    <>
      <DataTable
        caption="Taranan hesaplar"
        storageKey="analiz.hesap-risk"
        {...table}
        columns={COLUMNS}
        getRowId={({ code }) => code}
        onRowOpen={({ code }) => onOpen(code)}
        toolbar={
          <FilterBar
            filters={definitions}
            values={filters}
            onChange={(next) => setFilters({ calistirma: filters.calistirma, ...next })}
          />
        }
        emptyState={<EmptyState compact title="Süzgeçlere uyan hesap yok" />}
        {...scope}
      />
      {pager && <Pager {...pager} />}
    </>
  );
}
