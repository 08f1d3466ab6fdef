/*
 * Shows files that were saved from the report window, each with the same actions for finding and
 * sharing it. The file just saved is handed in as a prop, while the earlier ones are queried by
 * report and company. Rows of the earlier files also carry a note when `outdatedMark` returns a
 * mark for them.
 */
import { CircleCheckIcon, FolderOpenIcon } from 'lucide-react';
import type { GeneratedReport } from '#shared/contracts/rapor/rapor.ts';
import { REPORT_FORMAT_LABELS } from '#shared/rapor/formats.ts';
import { COMPANY_PARAM, type ReportParams, textParam } from '#shared/rapor/params.ts';
import { formatDateTime } from '#shared/text/dates.ts';
import { useApiMutation, useApiQuery } from '../../app/api/hooks.ts';
import { QueryErrorNotice } from '../messages/query-error-notice.tsx';
import { notifyError } from '../messages/toasts.ts';
import { ActionButton } from '../page/action-button.tsx';
import { PanelSection } from './choices.tsx';
import { outdatedMark } from './outdated-mark.ts';
import { ShareMenu } from './share/share-menu.tsx';

const RECENT_COUNT = 3;

/** What can be done with a saved file. */
export const SavedReportActions = ({ report }: { report: GeneratedReport }) => (
  <span className="flex shrink-0">
    <ShowInFolder report={report} />
    <ShareMenu report={report} />
  </span>
);

/**
 * `fileExists` is as old as the report object. A missing file gives the button a reason for being
 * disabled; if the operation fails all the same, `notifyError` tells the user.
 */
function ShowInFolder({ report: { id, fileExists } }: { report: GeneratedReport }) {
  const show = useApiMutation('rapor.showInFolder', { onError: notifyError });
  return (
    <ActionButton
      variant="ghost"
      size="icon-sm"
      aria-label="Klasörde göster"
      title="Klasörde göster"
      disabledReason={fileExists ? null : 'Dosya taşınmış veya silinmiş.'}
      className="text-muted"
      onClick={() => show.mutate({ id })}
    >
      <FolderOpenIcon />
    </ActionButton>
  );
}

/** The file that this window has just saved. */
export function LastReport({ report }: { report: GeneratedReport }) {
  // The name is cut off when the panel is too narrow, so the title repeats it in full.
  return (
    <p data-testid="rapor-al-son" className="flex items-center gap-2 pr-1">
      <CircleCheckIcon aria-hidden className="size-4 shrink-0 text-success" />
      <span className="flex-1 truncate" title={report.fileName}>
        Kaydedildi: {report.fileName}
      </span>
      <SavedReportActions report={report} />
    </p>
  );
}

function OutdatedNote({ report }: { report: GeneratedReport }) {
  // Without a mark the result is falsy and nothing is drawn. The longer description is only in the
  // tooltip.
  const mark = outdatedMark(report);
  return (
    mark && (
      <span className="text-warning text-xs" title={mark.description}>
        {mark.label}
      </span>
    )
  );
}

/** The last files of this report for the same company. */
export function RecentReports({ code, params }: { code: string; params: ReportParams }) {
  // Only the company is taken from the params, so the list can hold files saved with other values
  // for the rest. Where there is no company, `companyId` is undefined and not null.
  const { data: reports, error } = useApiQuery('rapor.history', {
    reportCode: code,
    companyId: textParam(params, COMPANY_PARAM.key) ?? undefined,
    limit: RECENT_COUNT,
  });
  // Has to come before the check for an empty list: a failed first query has no data either, and
  // would otherwise vanish without a message.
  if (error) return <QueryErrorNotice error={error} what="Kaydedilen raporlar" />;
  // Covers both loading and an empty history, so the heading never stands over nothing.
  if (!reports?.length) return null;
  return (
    <PanelSection title="Son kaydedilenler">
      <ul className="grid grid-cols-1 gap-1">
        {reports.map((report) => (
          <li key={report.id} className="flex items-center gap-1 pr-1">
            <span className="grid min-w-0 flex-1">
              <span className="truncate" title={report.fileName}>
                {report.fileName}
              </span>
              <span className="text-muted text-xs">
                {formatDateTime(report.createdAt)} · {REPORT_FORMAT_LABELS[report.format]}
              </span>
              <OutdatedNote report={report} />
            </span>
            <SavedReportActions report={report} />
          </li>
        ))}
      </ul>
    </PanelSection>
  );
}
