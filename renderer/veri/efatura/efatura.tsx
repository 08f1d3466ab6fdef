/*
 * Reads the file that was already picked and opens a drawer in which the list is checked and
 * saved. The answer of the read operation is kept in `secim`, and the drawer is open for as long
 * as it is set. The lists that are already saved stand below the button.
 */
import { useState } from 'react';
import { Notice } from '#kit/fields/notice.tsx';
import { notifyError } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import type { MutabakatSecimi } from '#shared/contracts/beyanname/mutabakat.ts';
import { useApiMutation } from '../../app/api/hooks.ts';
import type { BelgeAkisiProps } from '../belge-yukle/flows.tsx';
import { KayitliListeler } from './kayitli-listeler.tsx';
import { YuklemeCekmecesi } from './yukleme-cekmecesi.tsx';

/** Brings in an invoice list of the tax portal. */
export function Efatura({ companyId, onFinish }: BelgeAkisiProps) {
  const [secim, setSecim] = useState<MutabakatSecimi | null>(null);
  const read = useApiMutation('mutabakat.dosyaSec', {
    // An answer with another status leaves the drawer closed and raises no error here.
    onSuccess: (answer) => answer.status === 'ok' && setSecim(answer),
    onError: notifyError,
  });
  // The drawer's one way out, with or without a saved list: it clears the selection and then tells
  // the upload screen that the flow is through.
  const close = () => {
    setSecim(null);
    onFinish();
  };
  return (
    <div className="grid gap-5">
      <div className="grid justify-items-start gap-3">
        <Notice>
          e-Fatura veya e-Arşiv listesi okunur, sütunlar eşlenir ve liste kaydedilir; kayıt, muavin ve KDV
          beyanıyla karşılaştırma için kullanılır.
        </Notice>
        <ActionButton
          permission="import"
          module="uyum"
          disabled={read.isPending}
          onClick={() => read.mutate({ companyId })}
        >
          {read.isPending ? 'Dosya okunuyor…' : 'Seçtiğim dosyayı oku'}
        </ActionButton>
      </div>
      <KayitliListeler companyId={companyId} />
      {secim && <YuklemeCekmecesi key={secim.token} companyId={companyId} secim={secim} onClose={close} />}
    </div>
  );
}
