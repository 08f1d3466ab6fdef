/*
 * Defines the columns of the table of analysis runs and the status that each run shows. An
 * accessor gives a column its plain value, and a cell function is added where the screen shows
 * something else, such as a badge or a formatted time. The two flags that ListedRun adds to the
 * summary must be set by whoever builds the rows, since statusOf only reads them.
 */
import type { ComponentProps } from 'react';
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
    // The accessor and the cell both go through statusOf, so the plain value can't differ from the
    // label on the badge.
    accessorFn: (run) => statusOf(run).label,
    cell: (run) => <StatusBadge {...statusOf(run)} />,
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
    // A run without a finish time falls back to its start time. The cell repeats the same
    // fallback, so the raw value and the displayed one describe the same moment.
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
    // Only the number of calculated ratios is the column's value, which fits its whole-number
    // export type. The cell adds the total for the reader, for example 18 / 20.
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

/**
 * The order of the tests matters. A run that a later one has replaced reads Eski sürüm even if a
 * new trial balance is waiting too, so the warning stays on runs that are not replaced.
 */
function statusOf(run: ListedRun): ComponentProps<typeof StatusBadge> {
  if (run.eskiSurum) return { label: 'Eski sürüm' };
  if (run.yeniMizanVar)
    return {
      tone: 'warning',
      label: 'Yeni mizan var',
      description: 'Bu dönem için daha yeni bir taslak mizan yüklü.',
    };
  // An up-to-date run that was started despite warnings stays green, and the reason for accepting
  // them goes into the badge's description.
  return {
    tone: 'success',
    label: 'Güncel',
    description: run.warningReason ? `Uyarılar kabul edildi: ${run.warningReason}` : undefined,
  };
}
