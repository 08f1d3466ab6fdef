import { useState } from 'react';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { FilterBar, type FilterDefinition, type FilterValues } from '#kit/page/filter-bar.tsx';
import { Input } from '#kit/primitives/input.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import { Pager } from '#kit/table/pager.tsx';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import { isIsoDate } from '#shared/dates/iso-date.ts';
import { formatInteger, formatMoneyMinor } from '#shared/text/display.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { useExportScope } from '../frame/export-scope.ts';
import { JOURNAL_COLUMNS, LEDGER_COLUMNS, PART_OF_LEDGER_COLUMNS } from './satir-kolonlari.tsx';

const YEVMIYE_SAYFA_BOYUTU = 100;
const KASA = '100';

const FILTERS: readonly FilterDefinition[] = [
  { kind: 'search', key: 'hesap', label: 'Hesap kodu' },
  { kind: 'search', key: 'fisNo', label: 'Fiş no' },
  { kind: 'search', key: 'ara', label: 'Açıklama veya belge no' },
  { kind: 'toggle', key: 'sadeceMizan', label: 'Yalnız mizana girenler' },
];

const textOf = (value: FilterValues[string]) => (typeof value === 'string' && value ? value : undefined);
/** A day that is still being typed filters nothing. */
const dayOf = (value: FilterValues[string]) => {
  const text = textOf(value);
  return text && isIsoDate(text) ? text : undefined;
};

interface Props {
  companyId: string;
  periodId: string;
  /** "kebir" walks the balance of one account, first that of the cash account. */
  mode: 'kebir' | 'yevmiye';
}

export function SatirListesi({ companyId, periodId, mode }: Props) {
  const [filters, setFilters] = useState<FilterValues>(mode === 'kebir' ? { hesap: KASA } : {});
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
      tarihBas: dayOf(filters.tarihBas),
      tarihSon: dayOf(filters.tarihSon),
      sadeceMizan: filters.sadeceMizan === true,
    },
    { placeholderData: (last) => last },
  );
  const { satirlar, toplam = 0, borcMinor, alacakMinor } = lines.data ?? {};
  const scope = useExportScope();
  const ledgerColumns =
    filters.tarihBas || filters.fisNo || filters.ara ? PART_OF_LEDGER_COLUMNS : LEDGER_COLUMNS;
  const change = (next: FilterValues) => {
    setOffset(0);
    setFilters(next);
  };
  const day = (key: 'tarihBas' | 'tarihSon', label: string) => (
    <Input
      type="date"
      aria-label={label}
      title={label}
      value={textOf(filters[key]) ?? ''}
      onChange={(event) => change({ ...filters, [key]: event.target.value })}
      className="h-8 w-36 text-sm tabular-nums"
    />
  );
  return (
    <div className="grid min-w-0 gap-3">
      <div className="flex flex-wrap items-center gap-3 [&>[data-slot=filter-bar]]:contents">
        {day('tarihBas', 'Başlangıç günü')}
        <span aria-hidden className="-mx-1.5 text-muted">
          –
        </span>
        {day('tarihSon', 'Bitiş günü')}
        <FilterBar filters={FILTERS} values={filters} onChange={change} />
      </div>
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
