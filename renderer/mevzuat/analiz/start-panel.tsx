/*
 * Starts an analysis in one of two ways through a single mutation: a PDF, for which only the
 * source kind is sent, or the link typed into the form. Both buttons share the pending flag, so a
 * second start has to wait for the first. When the answer carries an id, the typed link is cleared
 * and the parent learns the id through onStarted. Only the link way depends on the network being
 * open.
 */
import { FileUpIcon, SearchIcon } from 'lucide-react';
import { Card } from '#kit/fields/card.tsx';
import { TextField } from '#kit/fields/controlled-fields.tsx';
import { useKeptEntries } from '#kit/form/kept-entries.ts';
import { notifyError, notifyInfo, notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { MEVZUAT_BUGUN_ROUTE } from '#shared/mevzuat/yerler.ts';
import { useApiMutation } from '../../app/api/hooks.ts';
import { ArrowLink } from '../../app/links/arrow-link.tsx';
import { hasScreen } from '../../app/routes/registry.ts';
import { AG_KAPALI } from './network.ts';

interface Props {
  agAcik: boolean;
  onStarted(analizId: string): void;
}

export function StartPanel({ agAcik, onStarted }: Props) {
  const [link, setLink] = useKeptEntries('mevzuat.analiz-baglantisi', '', { shared: true });
  const start = useApiMutation('mevzuat.analizBaslat', {
    onError: notifyError,
    onSuccess({ analizId, ileti }) {
      // An answer without an id is not an error, but there is nothing to open: the message is
      // shown as information, and the typed link is kept for another try.
      if (!analizId) return notifyInfo(ileti);
      notifySuccess(ileti);
      setLink('');
      onStarted(analizId);
    },
  });
  return (
    <Card
      title="Yeni analiz"
      description={
        <>
          Sayının ya da bir başlığın metni okunur; her değişiklik hükmü ayrı bir kart olur.{' '}
          {hasScreen(MEVZUAT_BUGUN_ROUTE) && (
            <ArrowLink link={{ path: MEVZUAT_BUGUN_ROUTE }}>Günün başlıklarından seç</ArrowLink>
          )}
        </>
      }
      actions={
        <ActionButton
          permission="import"
          module="uyum"
          disabled={start.isPending}
          onClick={() => start.mutate({ kaynak: 'pdf' })}
        >
          <FileUpIcon />
          PDF yükle
        </ActionButton>
      }
    >
      <form
        className="flex flex-wrap items-end gap-2"
        onSubmit={(event) => {
          // Without this the browser would submit the form itself and reload the page.
          event.preventDefault();
          // The link goes out as typed; the trim on the button only tests for a blank field.
          start.mutate({ kaynak: 'baglanti', baglanti: link });
        }}
      >
        <TextField
          className="min-w-64 flex-1"
          label="Resmî Gazete bağlantısı"
          placeholder="https://www.resmigazete.gov.tr/eskiler/2026/10/20261028-1.htm"
          value={link}
          onChange={setLink}
        />
        <ActionButton
          type="submit"
          variant="outline"
          permission="import"
          module="uyum"
          disabledReason={agAcik ? null : AG_KAPALI}
          disabled={start.isPending || !link.trim()}
        >
          <SearchIcon />
          Bağlantıyı analiz et
        </ActionButton>
      </form>
    </Card>
  );
}
