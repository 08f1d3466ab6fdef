import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { DataColumn } from '#kit/table/columns.ts';
import type { AnalysisRunSummary } from '#shared/contracts/analiz/analiz.ts';
import { formatDateTime } from '#shared/text/dates.ts';

export interface ListedRun extends AnalysisRunSummary {
  /** A later trial balance of the period waits for its analysis. */
  yeniMizanVar: boolean;
  /** A later run of the period has taken its place. */
  eskiSurum: boolean;
}

export const RUN_COLUMNS: readonly DataColumn<ListedRun>[] = [
  { id: 'donem', header: 'Dönem', accessorFn: ({ periodLabel }) => periodLabel, meta: { alwaysShown: true } },
  {
    id: 'surum',
    header: 'Sürüm',
    accessorFn: ({ runNo }) => runNo,
    meta: { align: 'right', exportType: 'tamsayi' },
  },
  {
    id: 'durum',
    header: 'Durum',
    cell: (run) => <RunStatus run={run} />,
  },
  {
    id: 'kaynak',
    header: 'Kaynak',
    accessorFn: ({ sourceLabel }) => sourceLabel,
    meta: { givesWay: true },
  },
  {
    id: 'tamamlandi',
    header: 'Tamamlandı',
    accessorFn: ({ finishedAt, startedAt }) => finishedAt ?? startedAt,
    cell: ({ finishedAt, startedAt }) => formatDateTime(finishedAt ?? startedAt),
    meta: { exportType: 'tarihsaat' },
  },
  {
    id: 'saglik',
    header: 'Sağlık puanı',
    accessorFn: ({ healthTotal }) => healthTotal,
    meta: { align: 'right', exportType: 'tamsayi' },
  },
  {
    id: 'guven',
    header: 'Veri güveni',
    accessorFn: ({ confidenceScore }) => confidenceScore,
    meta: { align: 'right', exportType: 'tamsayi' },
  },
  {
    id: 'oran',
    header: 'Oranlar',
    accessorFn: ({ calculatedRatioCount }) => calculatedRatioCount,
    cell: ({ calculatedRatioCount, ratioCount }) => `${calculatedRatioCount} / ${ratioCount}`,
    meta: { align: 'right', exportType: 'tamsayi' },
  },
  {
    id: 'karsilastirma',
    header: 'Karşılaştırma',
    accessorFn: ({ prevRunLabel }) => prevRunLabel,
  },
  { id: 'baslatan', header: 'Başlatan', accessorFn: ({ startedByName }) => startedByName },
];

function RunStatus({ run }: { run: ListedRun }) {
  if (run.eskiSurum) return <StatusBadge label="Eski sürüm" />;
  if (run.yeniMizanVar)
    return (
      <StatusBadge
        tone="warning"
        label="Yeni mizan var"
        description="Bu dönem için daha yeni bir taslak mizan yüklü."
      />
    );
  return (
    <StatusBadge
      tone="success"
      label="Güncel"
      description={run.warningReason ? `Uyarılar kabul edildi: ${run.warningReason}` : undefined}
    />
  );
}
