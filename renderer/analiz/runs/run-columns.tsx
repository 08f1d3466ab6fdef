import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { DataColumn } from '#kit/table/columns.ts';
import type { AnalysisRunSummary } from '#shared/contracts/analiz.ts';
import { formatDateTime } from '#shared/text/dates.ts';

export interface ListedRun extends AnalysisRunSummary {
  /** A later trial balance of the period waits for its analysis. */
  yeniMizanVar: boolean;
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
    cell: ({ yeniMizanVar, warningsAccepted, warningReason }) => {
      if (yeniMizanVar)
        return (
          <StatusBadge
            tone="warning"
            label="Yeni mizan var"
            description="Bu dönem için daha yeni bir taslak mizan yüklü."
          />
        );
      return warningsAccepted ? (
        <StatusBadge label="Uyarıyla" description={warningReason ?? undefined} />
      ) : (
        <StatusBadge tone="success" label="Güncel" />
      );
    },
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
    header: 'Hesaplanan oran',
    accessorFn: ({ calculatedRatioCount }) => calculatedRatioCount,
    cell: ({ calculatedRatioCount, ratioCount }) => `${calculatedRatioCount} / ${ratioCount}`,
    meta: { align: 'right', exportType: 'tamsayi' },
  },
  {
    id: 'karsilastirma',
    header: 'Karşılaştırma',
    accessorFn: ({ prevRunLabel }) => prevRunLabel,
  },
  {
    id: 'kaynak',
    header: 'Kaynak',
    accessorFn: ({ sourceLabel }) => sourceLabel,
    meta: { maxWidth: '14rem' },
  },
  { id: 'baslatan', header: 'Başlatan', accessorFn: ({ startedByName }) => startedByName },
];
