import { useState } from 'react';
import { MoneyCell } from '#kit/figures/money-cell.tsx';
import { ArchiveToggle } from '#kit/page/archive-toggle.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { Checkbox } from '#kit/primitives/choice.tsx';
import type { DataColumn } from '#kit/table/columns.ts';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import { useApiMutation, useApiQuery } from '#renderer/app/api/hooks.ts';
import type { ForecastScenario } from '#shared/contracts/karar/forecast.ts';
import { BALANCE_LINES, INCOME_LINES } from '#shared/karar/tahmin/result.ts';
import { settledFigure } from '#shared/money/settled.ts';
import { EMPTY_VALUE } from '#shared/text/display.ts';
import { NoteList, SelectField } from '../form/fields.tsx';
import { SAVED_STATUS_LABELS, useArchiving } from '../form/use-archiving.ts';
import { YearMatrix } from './year-matrix.tsx';

const column = columnsOf<ForecastScenario>();

const COLUMNS: DataColumn<ForecastScenario>[] = [
  column.text('Ad', ({ name }) => name),
  column.text(
    'Yıllar',
    ({ result }) => result && `${result.startYear + 1}–${result.startYear + result.yearCount}`,
  ),
  {
    id: 'kar',
    header: 'Son yılın net kârı',
    cell: ({ result, outdated }) => {
      const value = result?.years.at(-1)?.income.netProfit;
      if (!value) return EMPTY_VALUE;
      return (
        <MoneyCell
          figure={settledFigure({ value, status: 'tahmini', sources: [], unit: 'para' }, outdated)}
        />
      );
    },
    meta: { align: 'right' },
  },
  column.date('Kayıt tarihi', ({ createdAt }) => createdAt),
  column.text('Not', ({ note }) => note),
  column.status(SAVED_STATUS_LABELS, ({ status }) => status),
];

/** The saved scenarios, and the ticked ones side by side for one year. */
export function ScenarioCompare({
  companyId,
  onLoad,
}: {
  companyId: string;
  onLoad(scenario: ForecastScenario): void;
}) {
  const [includeArchived, setIncludeArchived] = useState(false);
  const [ticked, setTicked] = useState<readonly string[]>([]);
  const [wantedYear, setWantedYear] = useState('');
  const list = useApiQuery('forecastScenarios.list', { companyId, includeArchived });
  const untick = (id: string) => setTicked((ids) => ids.filter((one) => one !== id));
  const setStatus = useApiMutation('forecastScenarios.setStatus', { onSuccess: ({ id }) => untick(id) });
  const archiving = useArchiving<ForecastScenario>(
    'Senaryo',
    ({ name }) => name,
    (_, change) => setStatus.mutateAsync({ ...change, companyId }),
  );

  const compared = list.data?.filter(({ id }) => ticked.includes(id)) ?? [];
  const years = [
    ...new Set(compared.flatMap(({ result }) => result?.years.map(({ year }) => String(year)) ?? [])),
  ].sort();
  const year = years.includes(wantedYear) ? wantedYear : years.at(-1);
  const tick: DataColumn<ForecastScenario> = {
    id: 'sec',
    header: 'Karşılaştır',
    cell: ({ id, name }) => (
      <Checkbox
        aria-label={`${name} senaryosunu karşılaştır`}
        checked={ticked.includes(id)}
        onCheckedChange={(on) => (on ? setTicked([...ticked, id]) : untick(id))}
      />
    ),
  };

  return (
    <>
      <DataTable
        {...tabloDurumu(list)}
        data={list.data}
        columns={[tick, ...COLUMNS]}
        getRowId={({ id }) => id}
        caption="Kayıtlı senaryolar"
        storageKey="karar.tahmin-senaryolari"
        exportable={false}
        toolbar={<ArchiveToggle checked={includeArchived} onChange={setIncludeArchived} />}
        emptyState={
          <EmptyState
            compact
            title="Kayıtlı senaryo yok"
            description="Projeksiyon sekmesinde hesaplayıp Senaryo olarak kaydet düğmesine basın."
          />
        }
        rowActions={(scenario) => [{ label: 'Forma yükle', onSelect: onLoad }, archiving.action(scenario)]}
      />
      <NoteList tone="warning" notes={compared.flatMap(({ outdated }) => outdated ?? [])} />
      {year && (
        <>
          <SelectField
            className="w-44"
            label="Karşılaştırılan yıl"
            value={year}
            onChange={setWantedYear}
            options={years.map((value) => ({ value, label: value }))}
          />
          <YearMatrix
            title={`Senaryoların ${year} yılı`}
            lines={[...INCOME_LINES, ...BALANCE_LINES]}
            columns={compared.map(({ id, name, result }) => ({
              id,
              header: name,
              year: result?.years.find((one) => String(one.year) === year),
              note: result?.kv.note,
            }))}
            storageKey="karar.tahmin-karsilastirma"
            companyId={companyId}
          />
        </>
      )}
      {archiving.dialog}
    </>
  );
}
