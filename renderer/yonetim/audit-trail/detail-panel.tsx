/*
 * Shows one audit entry in full. The header is drawn at once from the row the list already holds,
 * while the before and after values and the hash come from a second query by id. Until that query
 * answers, a status line stands in their place; a failure replaces just that part and offers a
 * retry.
 */
import { XIcon } from 'lucide-react';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { useApiQuery } from '#renderer/app/api/hooks.ts';
import type { AuditEntryView } from '#shared/contracts/yonetim/audit-trail.ts';
import { tableLabel } from '#shared/data/table-labels.ts';
import { formatDateTime } from '#shared/text/dates.ts';
import { DiffTable } from './diff-table.tsx';

export function AuditDetailPanel({ entry, onClose }: { entry: AuditEntryView; onClose(): void }) {
  const { id, actionLabel, actionSentence, at, username, entityTable, entityId, reason } = entry;
  // `data` is tested before `error` below, so an answer that is present is shown even if an error
  // stands beside it.
  const { data, error, refetch } = useApiQuery('denetim.get', { id });
  // Forms one line such as `ada · <table label> · <id>`. A missing id adds no part, so no
  // separator is left dangling.
  const place = [
    username ?? 'sistem',
    entityTable ? tableLabel(entityTable) : 'Tablo yok',
    ...(entityId ? [entityId] : []),
  ];
  // The action sentence is skipped when it equals the label, which the heading already shows.
  // Closing is left to the parent, which owns the selection.
  return (
    <aside
      aria-label="Kayıt ayrıntısı"
      className="sticky bottom-0 z-20 grid @5xl:max-h-[75vh] max-h-[45vh] content-start gap-3 overflow-y-auto rounded-lg border bg-surface p-4 shadow-floating @5xl:top-0"
    >
      <Button
        variant="ghost"
        size="icon-xs"
        aria-label="Ayrıntıyı kapat"
        className="absolute top-3 right-3"
        onClick={onClose}
      >
        <XIcon />
      </Button>
      <header className="grid gap-0.5 pr-6">
        <h2 className="break-words font-semibold">
          {actionLabel} · {formatDateTime(at)}
        </h2>
        <p className="break-words text-muted text-sm">{place.join(' · ')}</p>
        {actionSentence !== actionLabel && <p className="text-sm">{actionSentence}.</p>}
        {reason && <p className="text-sm">Gerekçe: {reason}</p>}
      </header>
      {data ? (
        <>
          <DiffTable before={data.before} after={data.after} />
          <p className="break-all text-muted text-xs">
            Özet: <span className="font-mono">{data.hash}</span>
          </p>
        </>
      ) : error ? (
        <QueryErrorNotice error={error} what="Ayrıntı" onRetry={refetch} />
      ) : (
        <p role="status" className="text-muted">
          Ayrıntı yükleniyor…
        </p>
      )}
    </aside>
  );
}
