/*
 * Asks what an import with the given file and options would do, and shows the answer in the same
 * view that later shows a finished import.
 */
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { useApiQuery } from '#renderer/app/api/hooks.ts';
import type { LegacyImportOptions } from '#shared/contracts/yedek/aktarim.ts';
import { ReportView } from './report-view.tsx';

export function PreviewStep({ fileToken, options }: { fileToken: string; options: LegacyImportOptions }) {
  // An import in between changes the answer to the same question.
  const preview = useApiQuery('aktarim.onizle', { fileToken, options }, { gcTime: 0 });
  // Comes before the check for data, so that a failed reload shows its error even if an earlier
  // result is still held.
  if (preview.error)
    return <QueryErrorNotice error={preview.error} what="Aktarım önizlemesi" onRetry={preview.refetch} />;
  // Reached only without an error, so a lack of data here means the answer is still on its way.
  if (!preview.data)
    return (
      <p role="status" className="text-muted">
        Aktarımın sonucu hesaplanıyor…
      </p>
    );
  return (
    <div className="grid gap-4">
      <p>Uyguladığınızda sonuç bu olur. Şu ana kadar hiçbir kayıt değişmedi.</p>
      <ReportView report={preview.data} />
    </div>
  );
}
