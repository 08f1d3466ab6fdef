/*
 * Lists the syncs of a source and, for a chosen one, the accounts that changed since the sync
 * before it. Choosing the row action stores that sync in state, which mounts a second table with
 * its own query; closing it clears the state. Both tables take their columns from constants built
 * once, outside the components.
 */
import { useState } from 'react';
import { Card } from '#kit/fields/card.tsx';
import { Notice } from '#kit/fields/notice.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import type { SourceSync } from '#shared/contracts/kaynak/senkron.ts';
import type { OperationOutput } from '#shared/contracts/registry.ts';
import { KAYNAK_SYNC_STATUS_LABELS } from '#shared/kaynak/programs.ts';
import { formatDateTime } from '#shared/text/dates.ts';
import { useApiQuery } from '../../../app/api/hooks.ts';

/**
 * Bound to the row type once, so the accessors below are checked against it.
 */
const sync = columnsOf<SourceSync>();
/**
 * The date column keeps its own behaviour but has its cell replaced to show the time too, as
 * several syncs can fall on one day. The last column joins the difference summary and the message,
 * skipping whichever is missing.
 */
const SYNC_COLUMNS = [
  { ...sync.date('Zaman', (row) => row.startedAt), cell: (row: SourceSync) => formatDateTime(row.startedAt) },
  sync.text('Dönem', (row) => row.periodLabel),
  sync.status(KAYNAK_SYNC_STATUS_LABELS, (row) => row.status, 'Sonuç', {
    basarili: 'success',
    hata: 'danger',
  }),
  sync.count('Okunan satır', (row) => row.rowsRead),
  sync.text('Başlatan', (row) => (row.triggeredBy === 'elle' ? 'Elle' : 'Zamanlayıcı'), { givesWay: true }),
  sync.text('Açıklama', (row) => [row.diffSummary, row.message].filter(Boolean).join(' '), {
    maxWidth: '28rem',
  }),
];

/**
 * Taken from the operation's output, so the row type follows the contract.
 */
type Difference = OperationOutput<'kaynak.senkronFark'>['rows'][number];

const difference = columnsOf<Difference>();
/**
 * Amounts are in minor units and net, debit minus credit, so a credit balance is negative. The
 * status labels cover accounts that are new, gone or changed.
 */
const DIFFERENCE_COLUMNS = [
  difference.text('Hesap', (row) => row.accountCode),
  difference.text('Hesap adı', (row) => row.accountName),
  difference.money('Önceki (borç − alacak)', (row) => row.previousNetMinor),
  difference.money('Yeni (borç − alacak)', (row) => row.currentNetMinor),
  difference.money('Fark', (row) => row.changeMinor),
  difference.status({ yeni: 'Yeni', kalkti: 'Kalktı', degisti: 'Değişti' }, (row) => row.status),
];

export function SyncHistory({ sourceId }: { sourceId: string }) {
  const syncs = useApiQuery('kaynak.senkronlar', { sourceId });
  // Holds the whole row, not its id, because the difference table also needs the start time for
  // its caption.
  const [compared, setCompared] = useState<SourceSync | null>(null);
  // The difference action is offered for syncs that produced a trial balance; a failed one without
  // it has nothing to compare.
  return (
    <>
      <Card className="*:min-w-0">
        <DataTable
          caption="Senkron geçmişi"
          data={syncs.data}
          {...tabloDurumu(syncs)}
          columns={SYNC_COLUMNS}
          getRowId={({ id }) => id}
          exportable={false}
          maxHeight="20rem"
          rowActions={(row) =>
            row.trialBalanceId ? [{ label: 'Önceki senkrona göre fark', onSelect: setCompared }] : []
          }
          emptyState={
            <EmptyState
              compact
              title="Henüz senkron yok"
              description="Dönemi seçip “Şimdi senkronla” düğmesine basın."
            />
          }
        />
      </Card>
      {compared && <SyncDifference sync={compared} onClose={() => setCompared(null)} />}
    </>
  );
}

/**
 * Explains an empty difference table. The replaced case must come first: its accounts are no
 * longer stored, so saying that nothing changed would be false.
 */
function noDifference({ previousSyncId, replaced }: OperationOutput<'kaynak.senkronFark'>): string {
  if (replaced)
    return 'Bu senkronun farkı artık bilinmiyor: yeni senkronlar geldiği için hesapları saklanmadı';
  // An empty result means equality just when there was an earlier sync to compare with.
  return previousSyncId ? 'Hiçbir hesap değişmedi' : 'Karşılaştırılacak önceki senkron yok';
}

function SyncDifference({ sync: { id, startedAt }, onClose }: { sync: SourceSync; onClose(): void }) {
  const query = useApiQuery('kaynak.senkronFark', { syncId: id });
  // Set when the comparison fell back to another period's trial balance; the notice then says what
  // the previous column holds.
  const otherPeriod = query.data?.otherPeriodLabel;
  // Rows are identified by account code, so a code may appear once per answer. The close button
  // takes focus on mounting, which brings keyboard users to the newly opened table. Until data
  // arrives the empty title stays blank instead of claiming a reason.
  return (
    <Card className="*:min-w-0">
      {otherPeriod && (
        <Notice>
          Bu dönemin daha önceki bir senkronu yok. “Önceki” sütunu {otherPeriod} döneminin mizanıdır.
        </Notice>
      )}
      <DataTable
        caption={`Değişen hesaplar · ${formatDateTime(startedAt)}`}
        toolbar={
          <Button autoFocus variant="ghost" size="sm" onClick={onClose}>
            Kapat
          </Button>
        }
        data={query.data?.rows}
        {...tabloDurumu(query)}
        columns={DIFFERENCE_COLUMNS}
        getRowId={({ accountCode }) => accountCode}
        exportable={false}
        maxHeight="20rem"
        emptyState={<EmptyState compact title={query.data ? noDifference(query.data) : ''} />}
      />
    </Card>
  );
}
