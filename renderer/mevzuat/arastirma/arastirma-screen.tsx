/*
 * Shows either the form with the list of stored researches or one research, chosen by a single key
 * in the address. The search mutation lives here, above both views, and is handed to each of them.
 * A new search from the form and a repeat from the detail therefore end alike: the message is
 * shown and the address moves to the id that came back.
 */
import { ArrowLeftIcon } from 'lucide-react';
import { notifyError, notifyInfo } from '#kit/messages/toasts.ts';
import { GenelDegerlendirmeNotu } from '#kit/ozet/genel-degerlendirme-notu.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { RaporAlDugmesi } from '#kit/report/rapor-al-dugmesi.tsx';
import { usePermission } from '#kit/session/permission.ts';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import type { OperationOutput } from '#shared/contracts/registry.ts';
import { MEVZUAT_ARASTIRMA_REPORT_CODE } from '#shared/mevzuat/yerler.ts';
import { formatDateTime } from '#shared/text/dates.ts';
import { formatInteger } from '#shared/text/display.ts';
import { useApiMutation, useApiQuery } from '../../app/api/hooks.ts';
import { useUrlFilters } from '../../app/context/url-filters.ts';
import { HukukiNot } from '../kit/hukuki-not.tsx';
import { ResearchDetail } from './research-detail.tsx';
import { ResearchForm } from './research-form.tsx';

/** With `arastirma` in its address it shows that research, else all of them. */
export function ArastirmaPage() {
  const [{ arastirma }, setFilters] = useUrlFilters();
  // Anything but a string counts as no research, and an empty string is falsy below, so both lead
  // to the list.
  const arastirmaId = typeof arastirma === 'string' ? arastirma : null;
  const { reasonFor } = usePermission();
  // Asks for a new history entry instead of replacing the current one, so the browser's Back
  // returns to the previous view.
  const open = (id: string) => setFilters({ arastirma: id }, { replace: false });
  const search = useApiMutation('mevzuat.arastirmaYap', {
    onError: notifyError,
    // Renamed to id because arastirmaId already means the research now on screen; after a repeat,
    // the returned id is the one to open.
    onSuccess({ arastirmaId: id, ileti }) {
      notifyInfo(ileti);
      open(id);
    },
  });
  // Both views get the same busy flag, so a running search can block its button in either of them.
  const common = { suruyor: search.isPending, onSearch: search.mutate };
  // The detail is keyed by its id, so moving from one research to another mounts it afresh and no
  // local state of the former is carried over.
  return (
    <div className="grid grid-cols-1 gap-4">
      <PageHeader
        title="Mevzuat Araştırması"
        description="Bir konunun yerel depodaki maddelerini alıntı ve künyeleriyle saklar."
        actions={
          arastirmaId && (
            <>
              <Button variant="ghost" onClick={() => setFilters({}, { replace: false })}>
                <ArrowLeftIcon />
                Bütün araştırmalar
              </Button>
              <RaporAlDugmesi
                code={MEVZUAT_ARASTIRMA_REPORT_CODE}
                params={{ arastirma: arastirmaId }}
                baslik="Mevzuat araştırması"
                disabledReason={reasonFor('export', 'uyum')}
              />
            </>
          )
        }
      />
      {arastirmaId ? (
        <>
          <GenelDegerlendirmeNotu code={MEVZUAT_ARASTIRMA_REPORT_CODE} params={{ arastirma: arastirmaId }} />
          <ResearchDetail key={arastirmaId} arastirmaId={arastirmaId} {...common} />
        </>
      ) : (
        <>
          <ResearchForm {...common} />
          <ResearchList onOpen={open} />
        </>
      )}
      <HukukiNot />
    </div>
  );
}

/**
 * Taken from the operation's output, so the columns follow the contract when a field changes.
 */
type Kayit = OperationOutput<'mevzuat.arastirmaListe'>['arastirmalar'][number];

const column = columnsOf<Kayit>();
/**
 * Built once outside the component, which keeps the array identical between renders.
 */
const COLUMNS = [
  column.text('Konu', ({ konu }) => konu, { alwaysShown: true, wrap: true }),
  column.text('Araştırma', ({ olusturma }) => formatDateTime(olusturma)),
  column.count('Bulunan madde', ({ toplamEslesme }) => toplamEslesme),
];

/**
 * Loads the list on its own, so the query is mounted only while no single research is open.
 */
function ResearchList({ onOpen }: { onOpen(id: string): void }) {
  const query = useApiQuery('mevzuat.arastirmaListe', {});
  const { data } = query;
  // The answer gives the full count beside the rows it sends: a toplam of 130 with 100 rows makes
  // 30 hidden. Before data arrives it is 0, which keeps the toolbar note away.
  const hidden = data ? data.toplam - data.arastirmalar.length : 0;
  return (
    <DataTable
      {...tabloDurumu(query)}
      caption="Araştırmalar"
      storageKey="mevzuat.arastirmalar"
      data={data?.arastirmalar}
      columns={COLUMNS}
      getRowId={({ id }) => id}
      onRowOpen={({ id }) => onOpen(id)}
      toolbar={
        hidden > 0 && (
          <p className="text-muted text-sm">{formatInteger(hidden)} eski araştırma gösterilmiyor.</p>
        )
      }
      emptyState={
        <EmptyState
          compact
          title="Henüz araştırma yok"
          description="Yukarıya bir konu yazıp “Araştır” deyin; sonuç kaynaklarıyla saklanır."
        />
      }
    />
  );
}
