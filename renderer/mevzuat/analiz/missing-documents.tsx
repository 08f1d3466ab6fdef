/*
 * Lists the documents an analysis found lacking and lets the user fetch them through one shared
 * mutation. A finished download does not refresh the cards by itself: its toast offers the same
 * onRefresh action as the button in the card's header, so several documents can be fetched before
 * one refresh.
 */
import { DownloadIcon, RefreshCwIcon } from 'lucide-react';
import { Card } from '#kit/fields/card.tsx';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import type { AnalizDetayi } from '#shared/contracts/mevzuat/analiz.ts';
import { INDIRILEBILIR_TURLER as MEVZUAT_INDIRILEBILIR_TURLER } from '#shared/mevzuat/kaynak/metin/basvuru.ts';
import { useApiMutation } from '../../app/api/hooks.ts';
import { AG_KAPALI } from './network.ts';

interface Props {
  belgeler: AnalizDetayi['eksikBelgeler'];
  /**
   * When false, the download buttons show AG_KAPALI as their reason; refreshing stays possible
   * because it reads from the store.
   */
  agAcik: boolean;
  onRefresh(): void;
  refreshing: boolean;
}

/** Amended texts that the legislation store lacks, with the way to get them. */
export function MissingDocuments({ belgeler, agAcik, onRefresh, refreshing }: Props) {
  const download = useApiMutation('mevzuat.belgeIndir', {
    onError: notifyError,
    onSuccess: ({ ileti }) => notifySuccess(ileti, { label: 'Önceki metinleri yenile', run: onRefresh }),
  });
  // Number of the document being fetched, or null when idle. Any non-null value disables the
  // download buttons of all rows, while the label changes only where the number matches.
  const running = download.isPending ? download.variables.no : null;
  // Stays below the mutation hook, since hooks must run in the same order on every render.
  if (!belgeler.length) return null;
  return (
    <Card
      title="Depoda olmayan belgeler"
      actions={
        <ActionButton
          variant="outline"
          size="sm"
          permission="edit"
          module="uyum"
          disabled={refreshing}
          title="Kartların önceki metinlerini depodan yeniden alır"
          onClick={onRefresh}
        >
          <RefreshCwIcon />
          Önceki metinleri yenile
        </ActionButton>
      }
    >
      <ul className="grid max-h-40 gap-2 overflow-y-auto">
        {belgeler.map(({ tur, turAdi, no, ad }) => {
          // One lookup does two jobs: it yields the value in the type that mutate accepts, and
          // undefined for a kind that cannot be downloaded, whose row is then shown without a
          // button.
          const kind = MEVZUAT_INDIRILEBILIR_TURLER.find((known) => known === tur);
          return (
            <li
              key={`${tur}:${no}`}
              data-testid="mevzuat-eksik-belge"
              className="flex flex-wrap items-center justify-between gap-2 text-sm"
            >
              <span className="min-w-0">
                {no} sayılı {ad ?? turAdi}
              </span>
              {kind && (
                <ActionButton
                  variant="outline"
                  size="sm"
                  permission="import"
                  module="uyum"
                  disabledReason={agAcik ? null : AG_KAPALI}
                  disabled={running !== null}
                  data-testid="mevzuat-eksik-indir"
                  onClick={() => download.mutate({ tur: kind, no })}
                >
                  <DownloadIcon />
                  {running === no ? 'İndiriliyor…' : 'Depoya indir'}
                </ActionButton>
              )}
            </li>
          );
        })}
      </ul>
    </Card>
  );
}
