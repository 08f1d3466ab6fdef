/*
 * Draws two cards for one analysis run: the company's ratios beside sector figures, and the sector
 * entries it has stored, with add, edit and archive actions. The comparison is fetched by run id
 * and the entries by company id, while a third query supplies the metric names and units that an
 * entry lacks. Column builders outside the component turn rows into cells. Inside it, `edited`
 * decides whether the entry form is mounted, and status changes pass through a dialog that asks
 * for a reason.
 */
import { PlusIcon } from 'lucide-react';
import { useState } from 'react';
import { Card } from '#kit/fields/card.tsx';
import { Figure } from '#kit/figures/figure.tsx';
import { ActionButton } from '#kit/page/action-button.tsx';
import { ArchiveToggle } from '#kit/page/archive-toggle.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { useReasonAction } from '#kit/record/use-reason-action.tsx';
import { usePermission } from '#kit/session/permission.ts';
import type { DataColumn } from '#kit/table/columns.ts';
import { DataTable } from '#kit/table/data-table.tsx';
import type { RowAction } from '#kit/table/row-actions-menu.tsx';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import type { AnalysisRunSummary } from '#shared/contracts/analiz/analiz.ts';
import type { SectorEntriesView, SectorEntry } from '#shared/contracts/oran/analiz-gelismis.ts';
import {
  SECTOR_VALUE_KEYS,
  SECTOR_VALUE_LABELS,
  type SectorValueKey,
} from '#shared/oran/advanced/sector-entries.ts';
import { sectorYearOf } from '#shared/oran/sektor/selection.ts';
import { EMPTY_VALUE } from '#shared/text/display.ts';
import { useApiMutation, useApiQuery } from '../../app/api/hooks.ts';
import { useExportScope } from '../frame/export-scope.ts';
import { formatUnitValue, ratioFormat } from '../frame/unit-format.ts';
import { OranAdi } from '../oran/oran-adi.tsx';
import { SectorEntryForm } from './sector-entry-form.tsx';

type Row = SectorEntriesView['rows'][number];

/**
 * One lookup gives both the badge and the plain text of the assessment column, so the two cannot
 * drift apart. `as const` keeps each tone a literal, which lets an entry be spread straight into
 * StatusBadge.
 */
const ASSESSMENT = {
  olumlu: { label: 'Sektöre göre olumlu', tone: 'success' },
  olumsuz: { label: 'Sektöre göre zayıf', tone: 'danger' },
  notr: { label: 'Nötr', tone: 'info' },
  bilinmiyor: { label: 'Karşılaştırılamadı', tone: 'neutral' },
} as const;

/**
 * The key is both the column id and the row property that is read, so one builder covers the
 * company, the difference and the sector values.
 */
const figureColumn = (key: SectorValueKey | 'firm' | 'difference', header: string): DataColumn<Row> => ({
  id: key,
  header,
  // The test is on the figure object, not on its number, so a figure whose value is 0 is still
  // drawn. An export cannot use the component, hence the separate text in `exportValue`.
  cell: (row) => (row[key] ? <Figure value={row[key]} format={ratioFormat(row.unit)} /> : EMPTY_VALUE),
  meta: { align: 'right', exportValue: (row) => formatUnitValue(row.unit, row[key]?.value ?? null) },
});

const comparisonColumns = (runId: string): DataColumn<Row>[] => [
  {
    id: 'oran',
    header: 'Oran',
    accessorFn: ({ name }) => name,
    cell: ({ code }) => <OranAdi code={code} runId={runId} />,
  },
  figureColumn('firm', 'Şirket'),
  ...SECTOR_VALUE_KEYS.map((key) => figureColumn(key, SECTOR_VALUE_LABELS[key])),
  figureColumn('difference', 'Fark'),
  {
    id: 'degerlendirme',
    header: 'Değerlendirme',
    accessorFn: ({ assessment }) => ASSESSMENT[assessment].label,
    cell: ({ assessment }) => <StatusBadge {...ASSESSMENT[assessment]} />,
  },
  { id: 'kaynak', header: 'Kaynak', accessorFn: ({ source, year }) => `${source} (${year})` },
];

/**
 * An entry holds a metric code but neither name nor unit, so the caller passes the lookup in.
 */
const entryColumns = (
  metricOf: (entry: SectorEntry) => { name: string; unit: string },
): DataColumn<SectorEntry>[] => [
  { id: 'oran', header: 'Oran', accessorFn: (entry) => metricOf(entry).name },
  { id: 'yil', header: 'Yıl', accessorFn: ({ year }) => String(year) },
  ...SECTOR_VALUE_KEYS.map(
    (key): DataColumn<SectorEntry> => ({
      id: key,
      header: SECTOR_VALUE_LABELS[key],
      // The accessor yields formatted text, which would sort by characters, with 10 ahead of 9;
      // sorting is off for these columns.
      accessorFn: (entry) => formatUnitValue(metricOf(entry).unit, entry[key]),
      enableSorting: false,
      meta: { align: 'right' },
    }),
  ),
  { id: 'kaynak', header: 'Kaynak', accessorFn: ({ source }) => source },
  { id: 'durum', header: 'Durum', accessorFn: ({ status }) => (status === 'aktif' ? 'Etkin' : 'Arşivde') },
];

/** The sector figures that the company has entered, and its ratios beside them. */
export function SectorSection({ run }: { run: AnalysisRunSummary }) {
  const { companyId } = run;
  const scope = useExportScope();
  const { reasonFor } = usePermission();
  const comparison = useApiQuery('analizGelismis.sektor', { runId: run.id });
  const entries = useApiQuery('analizGelismis.sektorKayitlari', { companyId });
  // Until the answer arrives the list is empty, and entries show their raw metric code with the
  // unit 'kat', as they do for a code that the list does not hold.
  const metrics = useApiQuery('analizGelismis.gostergeler', {}).data ?? [];
  const [withArchived, setWithArchived] = useState(false);
  // Null keeps the form closed, 'new' opens it blank and an entry opens it for editing.
  const [edited, setEdited] = useState<SectorEntry | 'new' | null>(null);
  const setStatus = useApiMutation('analizGelismis.sektorDurum');
  const statusLabel = ({ status }: SectorEntry) => (status === 'aktif' ? 'Arşive al' : 'Arşivden çıkar');
  const statusChange = useReasonAction<SectorEntry>({
    title: ({ status }) =>
      status === 'aktif' ? 'Sektör kaydını arşive al' : 'Sektör kaydını arşivden çıkar',
    confirmLabel: statusLabel,
    success: 'Sektör kaydının durumu güncellendi.',
    // Flips the status: 'aktif' becomes 'arsiv', anything else becomes 'aktif'. The version goes
    // along so that the request says which state of the entry the user acted on.
    run: ({ id, version, status }, reason) =>
      setStatus.mutateAsync({
        companyId,
        id,
        version,
        reason,
        status: status === 'aktif' ? 'arsiv' : 'aktif',
      }),
  });
  // An archived entry gets no edit action; it has to be brought back first.
  const actionsOf = (entry: SectorEntry): RowAction<SectorEntry>[] => {
    const active = entry.status === 'aktif';
    const locked = (reason: string | null) => ({ disabled: reason !== null, disabledReason: reason });
    // Archiving asks for the edit and the delete permission, restoring for edit alone. With `??`
    // the edit reason is the one shown when both are lacking.
    return [
      ...(active ? [{ label: 'Düzenle', onSelect: setEdited, ...locked(reasonFor('edit')) }] : []),
      {
        label: statusLabel(entry),
        onSelect: statusChange.ask,
        ...locked(reasonFor('edit') ?? (active ? reasonFor('delete') : null)),
      },
    ];
  };
  // While entries load, their `data` stays undefined instead of turning into an empty array.
  // Archived ones are then filtered out here, so the toggle needs no new query.
  return (
    <>
      <Card
        title="Sektörle karşılaştırma"
        description={`Her oran, ${sectorYearOf(run.periodEndDate)} ya da öncesine ait en yeni kaydın medyanıyla, medyan yoksa ortalamasıyla karşılaştırılır.`}
      >
        <DataTable
          caption="Sektör kayıtlarıyla karşılaştırma"
          storageKey="analiz.oranlar.sektor"
          data={comparison.data?.rows}
          columns={comparisonColumns(run.id)}
          getRowId={({ code }) => code}
          emptyState={
            <EmptyState
              compact
              title="Karşılaştırılacak sektör değeri yok"
              description="Aşağıdan, kaynağını yazarak ilk sektör kaydını ekleyin."
            />
          }
          {...tabloDurumu(comparison)}
          {...scope}
        />
      </Card>
      <Card
        title="Şirketin sektör kayıtları"
        description="Birlik, oda ya da banka raporlarından aldığınız değerler. Bantları ve sağlık puanını değiştirmez."
        actions={
          <ActionButton permission="edit" size="sm" onClick={() => setEdited('new')}>
            <PlusIcon />
            Sektör kaydı ekle
          </ActionButton>
        }
      >
        <DataTable
          caption="Sektör kayıtları"
          storageKey="analiz.oranlar.sektor-kayitlari"
          data={entries.data?.filter(({ status }) => withArchived || status === 'aktif')}
          columns={entryColumns(
            ({ metricCode }) =>
              metrics.find(({ code }) => code === metricCode) ?? { name: metricCode, unit: 'kat' },
          )}
          getRowId={({ id }) => id}
          rowActions={actionsOf}
          toolbar={<ArchiveToggle checked={withArchived} onChange={setWithArchived} />}
          emptyState={<EmptyState compact title="Sektör kaydı yok" />}
          {...tabloDurumu(entries)}
          {...scope}
        />
      </Card>
      {edited && (
        <SectorEntryForm
          run={run}
          entry={edited === 'new' ? null : edited}
          metrics={metrics}
          onClose={() => setEdited(null)}
        />
      )}
      {statusChange.dialog}
    </>
  );
}
