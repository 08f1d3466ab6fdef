/*
 * Sums up the state of the official feed in one line, with badges for what needs attention: a new
 * package, a troubled last check or versions awaiting approval.
 */
import { ShieldCheckIcon } from 'lucide-react';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { Tone } from '#kit/page/tones.ts';
import { Button } from '#kit/primitives/button.tsx';
import type { FeedView } from '#shared/contracts/parametre/paket.ts';
import { type FeedStatus, PARAMETER_FEED_STATUS_LABELS } from '#shared/parametre/feed/announcement.ts';
import { formatDate } from '#shared/text/dates.ts';
import { useApiQuery } from '../../../app/api/hooks.ts';

/**
 * Partial on purpose: a status without a tone here is no problem and gets no badge.
 */
const PROBLEM_TONES: Readonly<Partial<Record<FeedStatus, Tone>>> = {
  kapali: 'neutral',
  cevrimdisi: 'warning',
  hata: 'warning',
  reddedildi: 'danger',
};

/**
 * With no package, no successful check and automatic import off, the parts read "paket yok
 * (yerleşik başlangıç seti) · henüz denetlenmedi · otomatik kapalı".
 */
const statusSummary = ({ installedVersion, lastSuccessAt, settings }: FeedView) =>
  `Resmî kaynak güncellemesi: ${[
    installedVersion ? `paket ${installedVersion}` : 'paket yok (yerleşik başlangıç seti)',
    lastSuccessAt ? `son denetim ${formatDate(lastSuccessAt)}` : 'henüz denetlenmedi',
    settings.autoImport ? 'otomatik açık' : 'otomatik kapalı',
  ].join(' · ')}`;

/**
 * The details button appears only if the parent passes onOpen.
 */
export function BeslemeDurumSatiri({ onOpen }: { onOpen?(): void }) {
  const { data: view } = useApiQuery('uyum.parametreBeslemeDurumu', {});
  // Holds the height of the finished row, so the content below doesn't jump when data arrives.
  if (!view) return <div className="h-8" />;
  const { updateAvailable, remote, lastStatus, lastMessage, pendingApproval } = view;
  // Stays empty both without a last status and for one missing from the tone table.
  const problemTone = lastStatus && PROBLEM_TONES[lastStatus];
  return (
    <div data-testid="besleme-durum" className="flex min-h-8 flex-wrap items-center gap-2 text-muted text-sm">
      <ShieldCheckIcon aria-hidden className="size-4" />
      {statusSummary(view)}
      {updateAvailable && remote && <StatusBadge tone="info" label={`Yeni paket ${remote.version} hazır`} />}
      {problemTone && (
        <StatusBadge
          tone={problemTone}
          label={PARAMETER_FEED_STATUS_LABELS[lastStatus]}
          description={lastMessage ?? ''}
        />
      )}
      {pendingApproval > 0 && <StatusBadge tone="warning" label={`${pendingApproval} sürüm onay bekliyor`} />}
      {onOpen && (
        <Button size="sm" variant="link" onClick={onOpen}>
          Ayrıntı
        </Button>
      )}
    </div>
  );
}
