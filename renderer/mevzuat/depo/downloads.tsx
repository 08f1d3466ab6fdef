/*
 * Offers two forms that fetch legislation from its source into the store: one document by kind and
 * number, or the newest rulings for a list of laws. Downloads turns the network flag into a reason
 * text that both forms pass to their buttons. Each form keeps its own input and its own mutation,
 * so one can run while the other waits.
 */
import { DownloadIcon } from 'lucide-react';
import { useState } from 'react';
import { Card } from '#kit/fields/card.tsx';
import { SelectField, TextField } from '#kit/fields/controlled-fields.tsx';
import { notifyError, notifyInfo, notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { mevzuatTurAdi } from '#shared/mevzuat/kayit/kinds.ts';
import { INDIRILEBILIR_TURLER } from '#shared/mevzuat/kaynak/metin/basvuru.ts';
import { useApiMutation } from '../../app/api/hooks.ts';
import { AG_KAPALI } from '../analiz/network.ts';

const KINDS = INDIRILEBILIR_TURLER.map((value) => ({ value, label: mevzuatTurAdi(value) }));
/**
 * The values are strings because the select field works with strings; they become numbers when the
 * form is sent.
 */
const PAGES = ['1', '2', '5', '10', '20'].map((value) => ({ value, label: `${value} sayfa` }));

export function Downloads({ agAcik }: { agAcik: boolean }) {
  // Null means that nothing blocks the buttons; a text both blocks them and says why.
  const closed = agAcik ? null : AG_KAPALI;
  return (
    <Card title="Kaynaktan indir" description="Metin değişmişse yeni sürüm yazılır; önceki sürüm saklanır.">
      <DocumentDownload closed={closed} />
      <RulingDownload closed={closed} />
    </Card>
  );
}

function DocumentDownload({ closed }: { closed: string | null }) {
  // The select reports a plain string, so its handler looks the value up in INDIRILEBILIR_TURLER
  // to get the narrow type back. An unknown value leaves the current kind in place.
  const [tur, setTur] = useState<(typeof INDIRILEBILIR_TURLER)[number]>('kanun');
  const [no, setNo] = useState('');
  const download = useApiMutation('mevzuat.belgeIndir', {
    onError: notifyError,
    // Clears the number but keeps the kind, ready for another document of that kind. After an
    // error the number stays, so the reader can try again without typing it anew.
    onSuccess({ ileti }) {
      notifySuccess(ileti);
      setNo('');
    },
  });
  return (
    <form
      className="flex flex-wrap items-end gap-2"
      onSubmit={(event) => {
        // Without this the browser would submit the form itself and reload the page.
        event.preventDefault();
        download.mutate({ tur, no });
      }}
    >
      <SelectField
        className="min-w-36 flex-1"
        label="Belge türü"
        value={tur}
        options={KINDS}
        onChange={(value) => setTur(INDIRILEBILIR_TURLER.find((known) => known === value) ?? tur)}
      />
      <TextField className="w-28" label="Numarası" placeholder="193" value={no} onChange={setNo} />
      <ActionButton
        type="submit"
        variant="outline"
        className="w-36"
        permission="import"
        module="uyum"
        disabledReason={closed}
        disabled={download.isPending || !no.trim()}
      >
        <DownloadIcon />
        {download.isPending ? 'İndiriliyor…' : 'Belge indir'}
      </ActionButton>
    </form>
  );
}

function RulingDownload({ closed }: { closed: string | null }) {
  const [laws, setLaws] = useState('');
  // Must be one of the values in PAGES, or the select would start without a matching option.
  const [pages, setPages] = useState('2');
  const download = useApiMutation('mevzuat.ozelgeIndir', {
    onError: notifyError,
    // A call that read nothing still counts as successful, so okunan decides between a success and
    // a plain information toast.
    onSuccess: ({ ileti, okunan }) => (okunan ? notifySuccess(ileti) : notifyInfo(ileti)),
  });
  // Any run of spaces, commas or semicolons separates two laws: “193, 3065” gives ['193', '3065'].
  // The filter removes the empty piece that a trailing comma or an empty field leaves, so the
  // button stays disabled until one entry remains. Repeated numbers are kept, and nothing here
  // tests that an entry is a number.
  const kanunNolari = laws.split(/[\s,;]+/).filter(Boolean);
  return (
    <form
      className="flex flex-wrap items-end gap-2"
      onSubmit={(event) => {
        event.preventDefault();
        download.mutate({ kanunNolari, sayfaSayisi: Number(pages) });
      }}
    >
      <TextField
        className="min-w-36 flex-1"
        label="Özelgelerin kanunları"
        placeholder="193, 3065"
        value={laws}
        onChange={setLaws}
      />
      <SelectField className="w-28" label="En yeni" value={pages} options={PAGES} onChange={setPages} />
      <ActionButton
        type="submit"
        variant="outline"
        className="w-36"
        permission="import"
        module="uyum"
        disabledReason={closed}
        disabled={download.isPending || !kanunNolari.length}
      >
        <DownloadIcon />
        {download.isPending ? 'İndiriliyor…' : 'Özelge indir'}
      </ActionButton>
    </form>
  );
}
