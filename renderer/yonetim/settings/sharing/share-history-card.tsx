/*
 * Shows the log of shared reports with filters for days, channel, result and person. History asks
 * the same operation twice: once without filters, to learn whether anything was shared and by
 * whom, and once with what requestOf makes of the filter values. The filter bar changes the state
 * in History, the changed request brings other rows, and Shares prints them. CHANNELS and RESULTS
 * supply the texts for the table as well as the filter options, so the two agree.
 */
import { useState } from 'react';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { dayIn, FilterBar, type FilterDefinition, type FilterValues } from '#kit/page/filter-bar.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { Skeleton } from '#kit/primitives/surface.tsx';
import { PlainTable } from '#kit/table/plain-table.tsx';
import { useApiQuery } from '#renderer/app/api/hooks.ts';
import type { ShareLogView } from '#shared/contracts/rapor/paylasim.ts';
import type { OperationInput } from '#shared/contracts/registry.ts';
import { addDays } from '#shared/dates/iso-date.ts';
import { SHARE_CHANNELS, SHARE_RESULTS } from '#shared/rapor/sharing/channels.ts';
import { formatDateTime } from '#shared/text/dates.ts';
import { AyarlarKart } from '../settings-card.tsx';

/**
 * A Record over the contract's channels: a channel added there fails the type check until it has a
 * text here.
 */
const CHANNELS: Readonly<Record<ShareLogView['channel'], string>> = {
  eposta_smtp: 'E-posta (SMTP)',
  eposta_istemci: 'Posta programı',
  whatsapp_uygulama: 'WhatsApp uygulaması',
  whatsapp_web: 'WhatsApp Web',
  pano: 'Pano',
};

/**
 * The fields bear the names of the badge's props, because Shares spreads an entry into
 * StatusBadge.
 */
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

const optionsOf = (labels: Readonly<Record<string, string>>) =>
  Object.entries(labels).map(([value, label]) => ({ value, label }));

/**
 * The keys must be the ones requestOf reads. The filter by person is appended in History, since
 * its options come from loaded rows.
 */
const FILTERS: readonly FilterDefinition[] = [
  { kind: 'day', key: 'from', label: 'Başlangıç günü' },
  { kind: 'day', key: 'to', label: 'Bitiş günü' },
  {
    kind: 'select',
    key: 'channel',
    label: 'Kanal',
    emptyLabel: 'Tüm kanallar',
    options: optionsOf(CHANNELS),
  },
  {
    kind: 'select',
    key: 'result',
    label: 'Sonuç',
    emptyLabel: 'Tüm sonuçlar',
    options: SHARE_RESULTS.map((value) => ({ value, label: RESULTS[value].label })),
  },
];

/** Midnight before the day on this computer. */
const startOf = (day: string | undefined) => day && new Date(`${day}T00:00`).toISOString();

/**
 * Looking a value up in SHARE_CHANNELS or SHARE_RESULTS narrows it to the contract's type; an
 * empty or unknown one becomes undefined.
 */
function requestOf(filters: FilterValues): OperationInput<'paylasim.gecmis'> {
  // The end day counts in full, so its bound is the midnight that follows: for the 5th, addDays
  // gives the 6th and startOf the local start of the 6th, written in UTC.
  const last = dayIn(filters, 'to');
  return {
    userId: typeof filters.userId === 'string' && filters.userId ? filters.userId : undefined,
    channel: SHARE_CHANNELS.find((channel) => channel === filters.channel),
    result: SHARE_RESULTS.find((result) => result === filters.result),
    fromIso: startOf(dayIn(filters, 'from')),
    toIso: startOf(last && addDays(last, 1)),
  };
}

function History() {
  const [filters, setFilters] = useState<FilterValues>({});
  const latest = useApiQuery('paylasim.gecmis', {});
  const found = useApiQuery('paylasim.gecmis', requestOf(filters), { keepsLast: true });
  const error = latest.error ?? found.error;
  // Stands before the check for data: a first load that failed has no data, and the placeholder
  // would hide the error.
  if (error)
    return <QueryErrorNotice error={error} what="Paylaşım geçmişi" onRetry={() => void found.refetch()} />;
  if (!latest.data || !found.data) return <Skeleton className="h-24" />;
  // Judged by the unfiltered rows, so filters without a hit keep the filter bar on screen and get
  // a text of their own.
  if (!latest.data.shares.length)
    return (
      <EmptyState
        compact
        title="Henüz paylaşım yok"
        description="Paylaştığınız raporlar burada listelenir."
      />
    );
  // Keyed by user id, so three shares by one user give one option, named as in the last of them.
  // Rows without a user id are left out, and a missing name falls back to the id. Unfiltered rows
  // keep the other people on offer after one is chosen.
  const people = Object.fromEntries(
    latest.data.shares.flatMap(({ userId, userName }) => (userId ? [[userId, userName ?? userId]] : [])),
  );
  const sharers: FilterDefinition = {
    kind: 'select',
    key: 'userId',
    label: 'Paylaşan',
    emptyLabel: 'Tüm kullanıcılar',
    options: optionsOf(people),
  };
  return (
    <div className="grid min-w-0 gap-3">
      <FilterBar filters={[...FILTERS, sharers]} values={filters} onChange={setFilters} />
      {found.data.shares.length ? (
        <Shares shares={found.data.shares} />
      ) : (
        <EmptyState compact title="Süzgeçlere uyan paylaşım yok" />
      )}
    </div>
  );
}

const Shares = ({ shares }: { shares: readonly ShareLogView[] }) => (
  <PlainTable caption="Son paylaşımlar" headers={['Tarih', 'Rapor', 'Kanal', 'Alıcı', 'Sonuç']}>
    {shares.map((share) => (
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
