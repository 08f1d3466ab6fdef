import { useApiQuery } from '#renderer/app/api/hooks.ts';
import type { AuditEntryView } from '#shared/contracts/yonetim/audit-trail.ts';
import { tableLabel } from '#shared/data/table-labels.ts';
import { formatDateTime } from '#shared/text/dates.ts';
import { DiffTable } from './diff-table.tsx';

/** In a narrow window the panel stands below the list. */
const bringIntoSight = (end: HTMLElement | null) => end?.scrollIntoView({ block: 'nearest' });

export function AuditDetailPanel({ entry }: { entry: AuditEntryView }) {
  const { id, action, at, username, entityTable, entityId, reason } = entry;
  const { data } = useApiQuery('denetim.get', { id });
  const place = [
    username ?? 'sistem',
    entityTable ? tableLabel(entityTable) : 'Tablo yok',
    ...(entityId ? [entityId] : []),
  ];
  return (
    <aside
      aria-label="Kayıt ayrıntısı"
      className="grid content-start gap-3 rounded-lg border bg-surface p-4 shadow-raised"
    >
      <header className="grid gap-0.5">
        <h2 className="break-words font-semibold">
          {action} · {formatDateTime(at)}
        </h2>
        <p className="break-words text-muted text-sm">{place.join(' · ')}</p>
        {reason && <p className="text-sm">Gerekçe: {reason}</p>}
      </header>
      {data ? (
        <>
          <DiffTable before={data.before} after={data.after} />
          <p ref={bringIntoSight} className="break-all text-muted text-xs">
            Özet: <span className="font-mono">{data.hash}</span>
          </p>
        </>
      ) : (
        <p role="status" className="text-muted">
          Ayrıntı yükleniyor…
        </p>
      )}
    </aside>
  );
}
