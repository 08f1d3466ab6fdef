/*
 * Shows the support reports of the chosen company as cards, under a general note and a summary.
 * One query supplies the summary and the report list, and each card then works on its own: it
 * warns about unregistered sources, opens the report and freezes a snapshot of it. A card loads
 * its list of snapshots only when the report already has one. Reports can be opened without a
 * chosen company, while a snapshot needs exactly one.
 */
import { CameraIcon } from 'lucide-react';
import { Card } from '#kit/fields/card.tsx';
import { Notice } from '#kit/form/notice.tsx';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { EskiOzetBloku } from '#kit/ozet/eski-ozet-bloku.tsx';
import { GenelDegerlendirmeNotu } from '#kit/ozet/genel-degerlendirme-notu.tsx';
import { ActionButton } from '#kit/page/action-button.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { RaporAlDugmesi } from '#kit/report/rapor-al-dugmesi.tsx';
import { usePermission } from '#kit/session/permission.ts';
import type { OperationOutput } from '#shared/contracts/registry.ts';
import type { AnlikGoruntu } from '#shared/contracts/tesvik/destek/reports.ts';
import { DESTEK_RAPOR_ANLIK_KODU } from '#shared/tesvik/destek/raporlar.ts';
import { formatDate } from '#shared/text/dates.ts';
import { BILGI_BEKLENIYOR } from '#shared/text/display.ts';
import { useApiMutation, useApiQuery } from '../../app/api/hooks.ts';
import { useTesvikScope } from '../kit/scope.ts';
import { SnapshotButton } from '../kit/snapshot-button.tsx';

/**
 * One entry of the query's output, so the card's props follow the contract.
 */
type Report = OperationOutput<'ymm.raporlar'>['reports'][number];

/**
 * An error replaces only the summary block. The cards depend on the data alone, so reports that
 * are already loaded stay visible when a later fetch fails.
 */
export function DestekRaporlariPage() {
  const { companyId } = useTesvikScope();
  const query = useApiQuery('ymm.raporlar', { companyId });
  const view = query.data;
  // No company is passed as an explicit null, which keeps the key in the parameters. The report
  // button and the note share this object, so both refer to the same scope.
  const params = { sirket: companyId ?? null };
  return (
    <div className="grid grid-cols-1 gap-4">
      <PageHeader
        title="Destek Raporları"
        description="Uygunluk, proje, personel, bordro, Ar-Ge indirimi, KDV / damga / gümrük, TÜBİTAK / KOSGEB, girişim sermayesi, çağrılar, yönetici özeti ve denetim dosyası raporları. Hepsi mevcut modüllerin kayıtlı sonuçlarından derlenir; hesap yeniden yazılmaz."
        actions={
          <RaporAlDugmesi code={DESTEK_RAPOR_ANLIK_KODU} baslik="Yönetici özeti raporu" params={params} />
        }
      />
      <GenelDegerlendirmeNotu code={DESTEK_RAPOR_ANLIK_KODU} params={params} />
      {query.isError ? (
        <QueryErrorNotice what="Destek raporları" error={query.error} />
      ) : (
        <EskiOzetBloku
          eski={{ headline: view?.headline, attention: view?.attention ?? [], next: view?.next ?? [] }}
          onek="destek"
          kimlik="destek-raporlari"
        />
      )}
      <div className="grid grid-cols-1 gap-4 xl:grid-cols-2">
        {view?.reports.map((report) => (
          <ReportCard key={report.kind} report={report} companyId={companyId} />
        ))}
      </div>
    </div>
  );
}

/**
 * Picks one of three sentences: the latest snapshot if there is one, otherwise that none was taken
 * yet, otherwise a request to choose a company.
 */
function snapshotLine(snapshot: AnlikGoruntu | null, companyId: string | undefined): string {
  // Only the first 12 characters of the hash are shown, enough to compare by eye; a 64-character
  // hash loses its last 52 here.
  if (snapshot)
    return `Son anlık görüntü: sürüm ${snapshot.revision}, ${formatDate(snapshot.createdAt)} tarihli, özet ${snapshot.resultHash.slice(0, 12)}. Sonradan değişmez.`;
  // Without a company there is no snapshot to speak of, so the text asks for a company instead of
  // claiming that none was taken.
  return companyId
    ? 'Bu rapor için henüz anlık görüntü alınmadı.'
    : 'Anlık görüntü için üst çubuktan bir şirket seçin.';
}

function ReportCard({ report, companyId }: { report: Report; companyId: string | undefined }) {
  const { kind, code, title, description, limit, sources, lastSnapshot } = report;
  const { reasonFor } = usePermission();
  const freeze = useApiMutation('ymm.raporDondur');
  // The query stays off without a company, so the empty id, which is there only to satisfy the
  // input type, isn't sent. It also stays off while the report has no snapshot, which spares a
  // request for a list known to be empty.
  const snapshots = useApiQuery(
    'ymm.anlikGoruntuler',
    { companyId: companyId ?? '', reportKind: kind },
    { enabled: companyId !== undefined && lastSnapshot !== null },
  );
  // With five sources of which two are registered this gives 3 and the warning appears. At 0 it is
  // hidden.
  const missing = sources.filter(({ registered }) => !registered).length;
  // Without a company this returns at once and nothing is sent. Both outcomes are handled in the
  // same then call, so a failed save ends as a message and not as an unhandled rejection, which is
  // why the click handler may discard the promise.
  const takeSnapshot = () =>
    companyId &&
    freeze
      .mutateAsync({ companyId, kind })
      .then(() => notifySuccess('Anlık görüntü kaydedildi.'), notifyError);
  // Opening the report asks for the read permission, taking a snapshot for edit. The snapshot
  // button is also disabled while a save is running, so a second click can't start another one.
  return (
    <Card title={title} description={description}>
      <p className="text-sm">Sınır: {limit}</p>
      <ul aria-label="Kaynak raporlar" className="flex flex-wrap gap-2">
        {sources.map((source) => (
          <li key={source.code}>
            <StatusBadge label={source.name} tone={source.registered ? 'neutral' : 'danger'} hideSymbol />
          </li>
        ))}
      </ul>
      {missing > 0 && (
        <Notice tone="warning">
          {missing} kaynak rapor kayıtlı değil; ilgili bölüm "{BILGI_BEKLENIYOR}" görünür.
        </Notice>
      )}
      <p className="text-muted text-sm">{snapshotLine(lastSnapshot, companyId)}</p>
      <div className="flex flex-wrap gap-2">
        <RaporAlDugmesi
          code={code}
          baslik={title}
          params={{ sirket: companyId ?? null }}
          disabledReason={reasonFor('read', 'tesvik')}
        />
        <ActionButton
          variant="outline"
          permission="edit"
          module="tesvik"
          disabled={freeze.isPending}
          disabledReason={
            companyId ? null : 'Anlık görüntü tek bir şirket içindir; üst çubuktan bir şirket seçin.'
          }
          onClick={() => void takeSnapshot()}
        >
          <CameraIcon />
          Anlık görüntü al
        </ActionButton>
        {snapshots.data && <SnapshotButton snapshots={snapshots.data.snapshots} />}
      </div>
    </Card>
  );
}
