/*
 * Lists the analyses in a table and defines the stop and resume actions that the detail view uses
 * too. Rows come from the query handed in by the parent, while `progressOf` overlays live progress
 * on those still running. Opening a row only reports its id upward; the parent decides what to
 * show next. The actions depend on the state of the analysis and, where the caller knows it, on
 * how many of its parts failed.
 */
import { ProgressLine } from '#kit/fields/progress-line.tsx';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { usePermission } from '#kit/session/permission.ts';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import type { RowAction } from '#kit/table/row-actions-menu.tsx';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import type { AnalizOzeti } from '#shared/contracts/mevzuat/analiz.ts';
import { acikMi } from '#shared/mevzuat/kart/adlar.ts';
import { formatInteger } from '#shared/text/display.ts';
import { useApiMutation, type useApiQuery } from '../../app/api/hooks.ts';
import { ANALIZ_TONES } from './tones.ts';
import type { AnalizIlerlemesi } from './use-progress.ts';

const column = columnsOf<AnalizOzeti>();

/**
 * Columns are built from `progressOf` because live progress is not part of the row data. They are
 * made anew on each render, so the cells read the current lookup.
 */
const columnsWith = (progressOf: (id: string) => AnalizIlerlemesi) => [
  {
    ...column.text('Analiz', ({ baslik }) => baslik),
    // With live progress the cell shows a bar, labelled by the live stage, else by the stage
    // stored in the row, else by nothing. Without it the cell shows the error message or, if there
    // is none, the source name, with the stored percentage as a tooltip: 66.6 reads %67.
    cell: ({ id, baslik, kaynakAdi, asama, ilerleme, hataIletisi }: AnalizOzeti) => {
      const progress = progressOf(id);
      return (
        <div className="grid gap-1">
          <span className="font-medium">{baslik}</span>
          {progress ? (
            <ProgressLine value={progress.ilerleme / 100} label={progress.asama ?? asama ?? ''} />
          ) : (
            <span className="text-muted text-xs" title={`%${Math.round(ilerleme)}`}>
              {hataIletisi ?? kaynakAdi}
            </span>
          )}
        </div>
      );
    },
    meta: { wrap: true, alwaysShown: true },
  },
  column.date('Gazete', ({ gazeteTarihi }) => gazeteTarihi),
  {
    ...column.text('Durum', ({ durumAdi }) => durumAdi),
    cell: ({ durum, durumAdi }: AnalizOzeti) => <StatusBadge label={durumAdi} tone={ANALIZ_TONES[durum]} />,
    meta: { givesWay: false },
  },
  column.count('Kart', ({ kartSayisi }) => kartSayisi),
  column.count('Yeni', ({ yeniSayisi }) => yeniSayisi),
  column.count('Elle', ({ elleSayisi }) => elleSayisi),
];

interface Props {
  query: ReturnType<typeof useApiQuery<'mevzuat.analizListe'>>;
  progressOf(id: string): AnalizIlerlemesi;
  onOpen(analizId: string): void;
}

export function AnalysisList({ query, progressOf, onOpen }: Props) {
  const { data } = query;
  const actions = useAnalizEylemleri();
  // The answer may hold fewer analyses than exist: a total of 250 with 200 returned gives 50
  // hidden. Before data arrives it is 0, which keeps the toolbar note away.
  const hidden = data ? data.toplam - data.analizler.length : 0;
  return (
    <DataTable
      {...tabloDurumu(query)}
      caption="Analizler"
      storageKey="mevzuat.analizler"
      data={data?.analizler}
      columns={columnsWith(progressOf)}
      getRowId={({ id }) => id}
      onRowOpen={({ id }) => onOpen(id)}
      rowActions={(analysis) => [
        { label: 'Kartları aç', onSelect: () => onOpen(analysis.id) },
        ...actions(analysis),
      ]}
      toolbar={
        hidden > 0 && (
          <p className="text-muted text-sm">
            En yeni {formatInteger(data?.analizler.length ?? 0)} analiz; {formatInteger(hidden)} eski kayıt
            gösterilmiyor.
          </p>
        )
      }
      emptyState={
        <EmptyState
          compact
          title="Henüz analiz yok"
          description="Bir Resmî Gazete PDF’i yükleyin ya da bir başlığın bağlantısını yapıştırın."
        />
      }
    />
  );
}

/** What can be done with an analysis in its state. */
export function useAnalizEylemleri(): (
  analysis: Pick<AnalizOzeti, 'id' | 'durum'>,
  failedParts?: number,
) => RowAction<unknown>[] {
  // Hooks run here once per component, and the function returned below calls none, so it can be
  // called for any number of rows.
  const { reasonFor } = usePermission();
  const options = { onError: notifyError, onSuccess: ({ ileti }: { ileti: string }) => notifySuccess(ileti) };
  const stop = useApiMutation('mevzuat.analizDurdur', options);
  const resume = useApiMutation('mevzuat.analizSurdur', options);
  // One reason serves both actions: they stay in the menu but carry the reason when the user may
  // not import.
  const disabledReason = reasonFor('import', 'uyum');
  return ({ id: analizId, durum }, failedParts = 0) => {
    if (acikMi(durum))
      return [{ label: 'Durdur', disabledReason, onSelect: () => stop.mutate({ analizId }) }];
    // A completed analysis offers nothing unless parts of it failed: with 0 failed the menu gets
    // no action, with 2 it gets the resume action. A caller that leaves out the count is treated
    // as having 0.
    if (durum === 'tamam' && !failedParts) return [];
    // Reached by a closed analysis that isn't complete, or is complete with failed parts.
    return [{ label: 'Sürdür', disabledReason, onSelect: () => resume.mutate({ analizId }) }];
  };
}
