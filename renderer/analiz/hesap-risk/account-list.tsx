import { useMemo } from 'react';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { FilterBar, type FilterDefinition, type FilterValues } from '#kit/page/filter-bar.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { DataColumn } from '#kit/table/columns.ts';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import type { HesapRiskAccount, HesapRiskSummary } from '#shared/contracts/denetim/hesap-risk.ts';
import {
  HESAPRISK_BAND_LABELS,
  HESAPRISK_BANDS,
  multiplierText,
} from '#shared/denetim/hesap-risk/scoring.ts';
import { EMPTY_VALUE } from '#shared/text/display.ts';
import { useUrlFilters } from '../../app/context/url-filters.ts';
import { useExportScope } from '../frame/export-scope.ts';
import { BAND_TONES, BantRozeti, balanceText, shareText } from './shared.tsx';

const MIN_SCORE_OPTIONS = ['1', '25', '50', '75'];
const BADGES_SHOWN = 3;

const lowerTr = (text: string) => text.toLocaleLowerCase('tr');

const matches = ({ bant, sinif, enAz, isabetli, ara }: FilterValues, row: HesapRiskAccount) =>
  (!bant || row.band === bant) &&
  (!sinif || row.klass === sinif) &&
  (!enAz || row.score >= Number(enAz)) &&
  (!isabetli || row.hits.length > 0) &&
  (!ara || lowerTr(`${row.code} ${row.name}`).includes(lowerTr(String(ara).trim())));

const hitNames = ({ hits }: HesapRiskAccount) => hits.map(({ name }) => name).join(' · ');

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

interface Props {
  accounts: readonly HesapRiskAccount[];
  classes: HesapRiskSummary['classHeat'];
  onOpen(code: string): void;
}

export function AccountList({ accounts, classes, onOpen }: Props) {
  const [filters, setFilters] = useUrlFilters();
  const scope = useExportScope();
  const shown = useMemo(() => accounts.filter((row) => matches(filters, row)), [accounts, filters]);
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
      options: classes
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
  return (
    <DataTable
      caption="Taranan hesaplar"
      storageKey="analiz.hesap-risk"
      data={shown}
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
  );
}
