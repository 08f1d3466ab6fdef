/*
 * Shows journal lines page by page with filters and totals, either as the ledger of an account or
 * as the whole journal. Filters and offset are the only state; both go into the query, whose
 * answer feeds the table, the totals line and the pager. In ledger mode the list of main accounts
 * sits above and sets the account filter through the same path as the filter bar.
 */
import { useState } from 'react';
import { Ayrinti } from '#kit/page/ayrinti.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { dayIn, FilterBar, type FilterDefinition, type FilterValues } from '#kit/page/filter-bar.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import { Pager } from '#kit/table/pager.tsx';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import { formatInteger, formatMoneyMinor } from '#shared/text/display.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { useExportScope } from '../frame/export-scope.ts';
import { AnaHesaplar } from './ana-hesaplar.tsx';
import { JOURNAL_COLUMNS, LEDGER_COLUMNS, PART_OF_LEDGER_COLUMNS } from './satir-kolonlari.tsx';

const YEVMIYE_SAYFA_BOYUTU = 100;
const KASA = '100';

const FILTERS: readonly FilterDefinition[] = [
  { kind: 'day', key: 'tarihBas', label: 'Başlangıç günü' },
  { kind: 'day', key: 'tarihSon', label: 'Bitiş günü' },
  { kind: 'search', key: 'hesap', label: 'Hesap kodu' },
  { kind: 'search', key: 'fisNo', label: 'Fiş no' },
  { kind: 'search', key: 'ara', label: 'Açıklama veya belge no' },
  { kind: 'toggle', key: 'sadeceMizan', label: 'Yalnız mizana girenler' },
];

/**
 * Empty text becomes undefined, so a cleared field doesn't filter. Values that aren't text, such
 * as that of a toggle, are dropped too.
 */
const textOf = (value: FilterValues[string]) => (typeof value === 'string' && value ? value : undefined);

interface Props {
  companyId: string;
  periodId: string;
  /** "kebir" walks the balance of one account, first that of the cash account. */
  mode: 'kebir' | 'yevmiye';
}

export function SatirListesi({ companyId, periodId, mode }: Props) {
  // The mode is read only at mounting. A list that switched its mode while mounted would keep its
  // old filters, so the parent mounts one list for each mode.
  const [filters, setFilters] = useState<FilterValues>(mode === 'kebir' ? { hesap: KASA } : {});
  // Counts lines, while the query wants a page starting at 1: offset 0 gives page 1, offset 200
  // gives 200 / 100 + 1 = 3. It has to stay a multiple of the page size, or the page would be a
  // fraction.
  const [offset, setOffset] = useState(0);
  const lines = useApiQuery(
    'yevmiye.satirlar',
    {
      companyId,
      periodId,
      sayfa: offset / YEVMIYE_SAYFA_BOYUTU + 1,
      boyut: YEVMIYE_SAYFA_BOYUTU,
      hesap: textOf(filters.hesap),
      fisNo: textOf(filters.fisNo),
      ara: textOf(filters.ara),
      tarihBas: dayIn(filters, 'tarihBas'),
      tarihSon: dayIn(filters, 'tarihSon'),
      sadeceMizan: filters.sadeceMizan === true,
    },
    { keepsLast: true },
  );
  // Until there is an answer the total is 0 and the rows are undefined, which the pager receives
  // as 0 shown.
  const { satirlar, toplam = 0, borcMinor, alacakMinor } = lines.data ?? {};
  const scope = useExportScope();
  // A start day, a voucher or a search text can leave out earlier lines, so the balance column
  // gets the heading for a partial walk. An end day alone cuts off only later lines and keeps the
  // plain heading.
  const ledgerColumns =
    filters.tarihBas || filters.fisNo || filters.ara ? PART_OF_LEDGER_COLUMNS : LEDGER_COLUMNS;
  // Goes back to the first page with every new filter: someone on page 3 who narrows the list to
  // 40 lines would otherwise ask for a page that has none. The new values replace the old ones
  // entirely, so choosing a main account also clears the day and text filters.
  const change = (next: FilterValues) => {
    setOffset(0);
    setFilters(next);
  };
  return (
    <div className="grid min-w-0 gap-3">
      {mode === 'kebir' && (
        <Ayrinti baslik="Ana hesap toplamları" className="min-w-0">
          <AnaHesaplar {...{ companyId, periodId }} onChoose={(hesap) => change({ hesap })} />
        </Ayrinti>
      )}
      <FilterBar filters={FILTERS} values={filters} onChange={change} />
      <DataTable
        caption={mode === 'kebir' ? 'Defteri kebir' : 'Yevmiye'}
        storageKey={`analiz.yevmiye-${mode}`}
        {...scope}
        data={satirlar}
        columns={mode === 'kebir' ? ledgerColumns : JOURNAL_COLUMNS}
        getRowId={({ id }) => String(id)}
        {...tabloDurumu(lines)}
        emptyState={<EmptyState compact title="Süzgeçlere uyan yevmiye satırı yok" />}
      />
      <div className="flex flex-wrap items-center justify-between gap-3">
        <p className="text-muted text-sm tabular-nums">
          {formatInteger(toplam)} satır · Borç {formatMoneyMinor(borcMinor)} · Alacak{' '}
          {formatMoneyMinor(alacakMinor)}
        </p>
        <Pager
          offset={offset}
          shown={satirlar?.length ?? 0}
          total={toplam}
          pageSize={YEVMIYE_SAYFA_BOYUTU}
          onOffset={setOffset}
        />
      </div>
    </div>
  );
}
