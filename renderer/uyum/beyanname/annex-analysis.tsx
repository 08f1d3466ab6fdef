/*
 * Shows the assessment of a declaration's annexes for one run. DeclarationContent loads the view
 * and settles failure, waiting and missing annexes in turn before it draws counts, warnings and
 * sections. Each section goes to SectionCard, which shows its rows and comments under a badge for
 * its status. Nothing is assessed here: statuses, warnings and texts come with the view.
 */
import { Card } from '#kit/fields/card.tsx';
import { Notice } from '#kit/fields/notice.tsx';
import { exactCount } from '#kit/figures/format-figure.ts';
import { KpiCard } from '#kit/figures/kpi-card.tsx';
import { eachText } from '#kit/messages/each-text.ts';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { openScreen } from '#kit/page/open-screen.ts';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { Tone } from '#kit/page/tones.ts';
import { Button } from '#kit/primitives/button.tsx';
import {
  ANNEX_STATUS_LABELS,
  type AnnexStatus,
  countOfStatus,
  NO_ANNEX_REASON,
  NO_ANNEX_TITLE,
  splitComment,
} from '#shared/beyanname/annex.ts';
import type { AnnexView } from '#shared/contracts/beyanname/annex.ts';
import { LoadingContent } from '../../analiz/frame/analysis-page.tsx';
import { useApiQuery } from '../../app/api/hooks.ts';

/**
 * The Record type asks for a tone for every AnnexStatus, so a new status doesn't compile until it
 * has one.
 */
const TONES: Readonly<Record<AnnexStatus, Tone>> = { BILGI: 'info', DIKKAT: 'warning', RISK: 'danger' };

export function DeclarationContent({ runId }: { runId: string }) {
  const { data: view, error, refetch } = useApiQuery('uyum.beyanname', { runId });
  // The error comes before the check for a missing view: a first load that failed has no view
  // either and would otherwise look as if it were still loading.
  if (error)
    return <QueryErrorNotice error={error} what="Beyanname analizi" onRetry={() => void refetch()} />;
  if (!view) return <LoadingContent />;
  const { available, reason, sections, warnings } = view;
  // A missing annex is a regular answer and not an error, so it leads to the upload screen instead
  // of a retry. The general reason stands in only when the view gives none.
  if (!available)
    return (
      <EmptyState
        compact
        title={NO_ANNEX_TITLE}
        description={reason ?? NO_ANNEX_REASON}
        action={
          <Button variant="outline" onClick={() => openScreen('/veri/belge-yukle')}>
            Belge yükle’ye git
          </Button>
        }
      />
    );
  // The risk and attention cards count sections, the last card counts warnings. Five sections with
  // one RISK, two DIKKAT and two BILGI show 5, 1 and 2; those with BILGI have no card of their
  // own.
  return (
    <>
      <div className="grid grid-cols-4 gap-3">
        <KpiCard
          title="Bölüm"
          value={exactCount(sections.length)}
          subtitle="Beyanname ek tablo başlıkları."
        />
        <KpiCard
          title="Risk"
          value={exactCount(countOfStatus(sections, 'RISK'))}
          subtitle="Beyan öncesi çözülmeli."
        />
        <KpiCard
          title="Dikkat"
          value={exactCount(countOfStatus(sections, 'DIKKAT'))}
          subtitle="Belgelendirme veya kontrol gerekir."
        />
        <KpiCard title="Uyarı" value={exactCount(warnings.length)} subtitle="Tek satırlık uyarılar." />
      </div>
      {warnings.length > 0 && (
        <Notice tone="warning">
          <p className="font-medium">Beyan öncesi uyarılar</p>
          <ul className="list-disc pl-4">
            {warnings.map(eachText((warning, key) => <li key={key}>{warning}</li>))}
          </ul>
        </Notice>
      )}
      {sections.map((section) => (
        <SectionCard key={section.code} section={section} />
      ))}
    </>
  );
}

/**
 * Rows and comments are independent, and either part is left out when empty, so no bare table or
 * list remains.
 */
function SectionCard({
  section: { title, status, rows, comments },
}: {
  section: AnnexView['sections'][number];
}) {
  // Label and value together form a row's key, and a comment's key is its body, so within a
  // section these have to be unique. splitComment is handed straight to map and therefore also
  // receives the index; an optional second parameter added to it would be filled with that.
  return (
    <Card title={title} actions={<StatusBadge tone={TONES[status]} label={ANNEX_STATUS_LABELS[status]} />}>
      <div className="grid gap-2 text-sm">
        {rows.length > 0 && (
          <table className="w-full">
            <caption className="sr-only">{title} satırları</caption>
            <tbody className="divide-y">
              {rows.map(({ label, value, note }) => (
                <tr key={`${label} ${value}`}>
                  <th scope="row" className="py-1.5 text-left font-normal">
                    {label}
                    {note && <div className="text-muted text-xs">{note}</div>}
                  </th>
                  <td className="whitespace-nowrap text-right tabular-nums">{value}</td>
                </tr>
              ))}
            </tbody>
          </table>
        )}
        {comments.length > 0 && (
          <ul className="list-disc pl-4">
            {comments.map(splitComment).map(({ tag, body }) => (
              <li key={body}>
                {tag && <strong className="font-medium">{tag}: </strong>}
                {body}
              </li>
            ))}
          </ul>
        )}
      </div>
    </Card>
  );
}
