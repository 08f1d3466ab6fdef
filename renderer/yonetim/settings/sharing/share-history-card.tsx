import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { Skeleton } from '#kit/primitives/surface.tsx';
import { PlainTable } from '#kit/table/plain-table.tsx';
import { useApiQuery } from '#renderer/app/api/hooks.ts';
import type { ShareLogView } from '#shared/contracts/rapor/paylasim.ts';
import { formatDateTime } from '#shared/text/dates.ts';
import { AyarlarKart } from '../settings-card.tsx';

const CHANNELS: Readonly<Record<ShareLogView['channel'], string>> = {
  eposta_smtp: 'E-posta (SMTP)',
  eposta_istemci: 'Posta programı',
  whatsapp_uygulama: 'WhatsApp uygulaması',
  whatsapp_web: 'WhatsApp Web',
  pano: 'Pano',
};

const RESULTS = {
  basarili: { label: 'Başarılı', tone: 'success' },
  hazirlandi: { label: 'Hazırlandı', tone: 'info' },
  hata: { label: 'Hata', tone: 'danger' },
} as const;

export function ShareHistoryCard() {
  return (
    <AyarlarKart
      id="paylasim-gecmis"
      title="Paylaşım geçmişi"
      description="Raporların kime, hangi yolla ve ne zaman gönderildiği."
      helpTopic="yonetim-ayarlar-paylasim--paylasim-gecmisi"
    >
      <History />
    </AyarlarKart>
  );
}

function History() {
  const { data, error, refetch } = useApiQuery('paylasim.gecmis', {});
  if (error) return <QueryErrorNotice error={error} what="Paylaşım geçmişi" onRetry={refetch} />;
  if (!data) return <Skeleton className="h-24" />;
  if (!data.shares.length)
    return (
      <EmptyState
        compact
        title="Henüz paylaşım yok"
        description="Paylaştığınız raporlar burada listelenir."
      />
    );
  return (
    <PlainTable caption="Son paylaşımlar" headers={['Tarih', 'Rapor', 'Kanal', 'Alıcı', 'Sonuç']}>
      {data.shares.map((share) => (
        <tr key={share.id}>
          <td className="whitespace-nowrap tabular-nums">
            {formatDateTime(share.createdAt)}
            <div className="text-muted text-xs">{share.userName}</div>
          </td>
          <th scope="row">{share.reportTitle ?? share.fileName ?? '—'}</th>
          <td>{CHANNELS[share.channel]}</td>
          <td className="break-words">{share.recipientSummary ?? '—'}</td>
          <td>
            <StatusBadge {...RESULTS[share.result]} description={share.errorText ?? undefined} />
          </td>
        </tr>
      ))}
    </PlainTable>
  );
}
