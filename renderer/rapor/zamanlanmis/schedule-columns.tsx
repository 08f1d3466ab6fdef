/*
 * Describes how a scheduled report becomes a row of the table. For each column accessorFn gives
 * the value and cell, where there is one, draws it, and the two may differ on purpose. The status
 * and result tables turn stored codes into a label and a tone, which are spread straight into the
 * badge.
 */
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { DataColumn } from '#kit/table/columns.ts';
import type { ScheduledReport } from '#shared/contracts/rapor/schedules.ts';
import { REPORT_FORMAT_LABELS } from '#shared/rapor/formats.ts';
import { scheduleText } from '#shared/rapor/schedule.ts';
import { formatDateTime } from '#shared/text/dates.ts';
import { EMPTY_VALUE } from '#shared/text/display.ts';

const STATUS_META = {
  aktif: { label: 'Etkin', tone: 'success' },
  kapali: { label: 'Duraklatıldı', tone: 'warning' },
  arsiv: { label: 'Arşivde', tone: 'neutral' },
} as const;

const SCHEDULE_RESULT_LABEL = {
  basarili: { label: 'Başarılı', tone: 'success' },
  kismen: { label: 'Kısmen başarılı', tone: 'warning' },
  hata: { label: 'Hata', tone: 'danger' },
} as const;

function LastResult({ lastResult, lastMessage, lastRunAt }: ScheduledReport) {
  // A schedule without a result has no entry in the label table, so it leaves before the lookup.
  if (!lastResult) return EMPTY_VALUE;
  return (
    <div className="grid max-w-56 grid-cols-1 justify-items-start gap-0.5 py-1">
      <StatusBadge {...SCHEDULE_RESULT_LABEL[lastResult]} description={formatDateTime(lastRunAt)} />
      <span title={lastMessage ?? undefined} className="max-w-full truncate text-muted text-xs">
        {lastMessage}
      </span>
    </div>
  );
}

export const SCHEDULE_COLUMNS: readonly DataColumn<ScheduledReport>[] = [
  {
    id: 'ad',
    header: 'Ad ve rapor',
    accessorFn: ({ name }) => name,
    cell: ({ name, reportTitle, format }) => (
      <>
        {name}
        <div className="text-muted text-xs">
          {reportTitle ?? 'Rapor artık kayıtlı değil'} · {REPORT_FORMAT_LABELS[format]}
        </div>
      </>
    ),
    meta: { wrap: true },
  },
  { id: 'tekrar', header: 'Tekrar', accessorFn: scheduleText, meta: { wrap: true } },
  {
    id: 'durum',
    header: 'Durum',
    // The value is the label and not the code, so it agrees with the text on the badge: 'kapali'
    // counts as 'Duraklatıldı'.
    accessorFn: ({ status }) => STATUS_META[status].label,
    cell: ({ status }) => <StatusBadge {...STATUS_META[status]} />,
  },
  {
    id: 'sonuc',
    header: 'Son sonuç',
    // The value is the time of the last run although the cell shows its outcome, so ordering by
    // this value goes by time and not by success or failure.
    accessorFn: ({ lastRunAt }) => lastRunAt,
    cell: (row) => <LastResult {...row} />,
  },
  {
    id: 'sonraki',
    header: 'Sonraki çalışma',
    accessorFn: ({ nextRunAt }) => nextRunAt,
    // A resting text takes the place of the time; the date is formatted only when that text is
    // null or undefined.
    cell: ({ resting, nextRunAt }) => resting ?? formatDateTime(nextRunAt),
    meta: { wrap: true },
  },
];
