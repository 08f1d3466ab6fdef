/*
 * Shows the state of the installation: version and start time, the audit chain, the folders and
 * the last runs of the scheduled jobs. One query in SystemStatusPage feeds all of it, and the
 * parts below take the status or a piece of it as props. Jobs are only shown here; a link leads to
 * the screen that runs them.
 */
import { Link } from '@tanstack/react-router';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { Tone } from '#kit/page/tones.ts';
import { Button } from '#kit/primitives/button.tsx';
import { Skeleton } from '#kit/primitives/surface.tsx';
import { PlainTable } from '#kit/table/plain-table.tsx';
import { useApiQuery } from '#renderer/app/api/hooks.ts';
import type { SystemPath, SystemStatus } from '#shared/contracts/yonetim/system.ts';
import { formatDateTime } from '#shared/text/dates.ts';
import { formatInteger } from '#shared/text/display.ts';
import { InfoCard, Row } from './info-card.tsx';
import { JOB_HEADERS, JobCells } from './job-cells.tsx';
import { lastPruneText } from './job-texts.ts';
import { PathRow } from './path-row.tsx';

/**
 * The rows appear in this order. The target does double duty: it picks the path out of
 * status.paths and is the name PathRow sends for copying. A pair per row keeps the order explicit,
 * but a new SystemPath has to be added by hand.
 */
const PATHS: readonly (readonly [target: SystemPath, label: string])[] = [
  ['dataDir', 'Veri klasörü'],
  ['dbPath', 'Veri tabanı dosyası'],
  ['filesDir', 'Yüklenen dosyalar'],
  ['backupDir', 'Yedekler'],
  ['logDir', 'Günlük dosyaları'],
  ['windowDir', 'Pencere ayarları'],
];

export function SystemStatusPage() {
  const { data: status, error, refetch } = useApiQuery('system.status', {});
  return (
    <div className="grid gap-5">
      <PageHeader
        title="Sistem Durumu"
        description="Programın klasörleri, denetim izi zincirinin durumu ve zamanlanmış işlerin son çalışmaları."
      />
      <QueryErrorNotice error={error} what="Sistem durumu" onRetry={refetch} />
      <div className="@container">
        <div className="grid items-start gap-4 @5xl:grid-cols-2">
          <ProgramCard status={status} />
          {status ? (
            <InfoCard title="Klasörler ve dosyalar">
              {PATHS.map(([target, label]) => (
                <PathRow key={target} target={target} label={label} path={status.paths[target]} />
              ))}
            </InfoCard>
          ) : (
            !error && <Skeleton className="h-80" />
          )}
        </div>
      </div>
      {status && <Jobs jobs={status.jobs} />}
    </div>
  );
}

/**
 * The status is undefined while loading and also after a failed first load, so each row needs
 * something to show without it.
 */
function ProgramCard({ status }: { status: SystemStatus | undefined }) {
  return (
    <InfoCard title="Program">
      <Row label="Sürüm">{status?.version ?? '—'}</Row>
      <Row label="Açılış">{formatDateTime(status?.startedAt)}</Row>
      <Row label="Denetim izi zinciri">
        <ChainStatus status={status} />
      </Row>
      <Row label="Saklama budaması">{status ? lastPruneText(status.jobs) : '—'}</Row>
    </InfoCard>
  );
}

/**
 * The contract's states and one more, 'denetlenmedi', for a status that has no audit chain yet.
 * Both tables below are typed by it, so a new state needs a tone and a label.
 */
type ChainState = NonNullable<SystemStatus['auditChain']>['status'] | 'denetlenmedi';

const TONE: Readonly<Record<ChainState, Tone>> = {
  tamam: 'success',
  ilk: 'info',
  uyusmazlik: 'danger',
  okunamadi: 'warning',
  korumasiz: 'warning',
  denetlenmedi: 'neutral',
};

const CHAIN_LABELS: Readonly<Record<ChainState, string>> = {
  tamam: 'Bütün',
  ilk: 'İlk kez sabitlendi',
  uyusmazlik: 'Uyuşmazlık var',
  okunamadi: 'Önceki değer açılamadı',
  korumasiz: 'Sabitlenemiyor',
  denetlenmedi: 'Henüz denetlenmedi',
};

function ChainStatus({ status }: { status: SystemStatus | undefined }) {
  // A loading status is kept apart from a chain that has not been checked: here the data attribute
  // says 'yukleniyor', below it carries the state.
  if (!status) return <span data-denetim-zinciri="yukleniyor">…</span>;
  const { auditChain } = status;
  // Without a chain the badge reads 'Henüz denetlenmedi', and the message and times are left out.
  const state = auditChain?.status ?? 'denetlenmedi';
  // The time of the check is shown with any chain; the part on pinning, with its count of records,
  // only if pinnedAt is set.
  return (
    <div data-denetim-zinciri={state} className="grid justify-items-start gap-1.5">
      <StatusBadge label={CHAIN_LABELS[state]} tone={TONE[state]} />
      {auditChain && (
        <>
          <p className="text-sm">{auditChain.message}</p>
          <p className="text-muted text-xs">
            Denetim: {formatDateTime(auditChain.checkedAt)}
            {auditChain.pinnedAt &&
              ` · Sabitleme: ${formatDateTime(auditChain.pinnedAt)}, ${formatInteger(auditChain.pinnedCount)} kayıt`}
          </p>
        </>
      )}
    </div>
  );
}

function Jobs({ jobs }: Pick<SystemStatus, 'jobs'>) {
  // Without jobs the heading and the link to the jobs screen go too, not just the table.
  if (!jobs.length) return null;
  return (
    <section aria-label="Zamanlanmış işler" className="grid gap-2">
      <div className="flex items-center justify-between gap-4">
        <h2 className="font-semibold">Zamanlanmış işler</h2>
        <Button asChild size="sm" variant="outline">
          <Link to="/yonetim/zamanlanmis-isler">İşleri çalıştır</Link>
        </Button>
      </div>
      <PlainTable caption="Zamanlanmış işlerin son çalışmaları" headers={JOB_HEADERS} className="bg-surface">
        {jobs.map((job) => (
          <tr key={job.id}>
            <JobCells {...job} />
          </tr>
        ))}
      </PlainTable>
    </section>
  );
}
