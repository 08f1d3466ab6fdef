/*
 * Shows the text of the bulletin's e-mail and, after the user ticks a consent box, asks for a
 * draft to be opened with the given recipients. The tick enables the button, the button starts the
 * mutation, and a successful answer takes the tick away again.
 */
import { MailIcon } from 'lucide-react';
import { useState } from 'react';
import { Card } from '#kit/fields/card.tsx';
import { CheckField } from '#kit/fields/controlled-fields.tsx';
import { notifyError, notifyInfo, notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { Ayrinti } from '#kit/page/ayrinti.tsx';
import type { BultenOnizlemesi } from '#shared/contracts/mevzuat/bulten.ts';
import { useApiMutation } from '../../app/api/hooks.ts';

interface Props {
  onizleme: BultenOnizlemesi;
  /**
   * May be empty: the draft is then opened without recipients, and the consent label says so.
   */
  aliciIdleri: string[];
}

/** Hands the letter to the user's mail program, once he has said yes. */
export function DraftPanel({ onizleme: { ay, bos, eposta }, aliciIdleri }: Props) {
  // The button stays disabled until this is true, which is why the request can send onay as a
  // constant true.
  const [onay, setOnay] = useState(false);
  const draft = useApiMutation('mevzuat.bultenTaslak', {
    onError: notifyError,
    onSuccess({ durum, ileti }) {
      // Each consent covers one draft. After an error the tick stays, so the user can try again
      // directly.
      setOnay(false);
      // Any other durum still counts as a successful call, so its message is shown as information
      // and not as an error.
      if (durum === 'acildi') notifySuccess(ileti);
      else notifyInfo(ileti);
    },
  });
  return (
    <Card
      title="E-posta taslağı"
      description="Program e-posta göndermez: taslak posta programınızda açılır, bülten dosyasını siz ekleyip gönderirsiniz."
    >
      <Ayrinti baslik="İleti metni">
        <p className="font-medium text-sm">{eposta.konu}</p>
        <p className="whitespace-pre-line text-sm">{eposta.govde}</p>
      </Ayrinti>
      <CheckField
        label={`Taslağın ${aliciIdleri.length ? `${aliciIdleri.length} gizli alıcıyla` : 'alıcısız'} açılmasını onaylıyorum`}
        checked={onay}
        disabled={bos}
        onChange={setOnay}
      />
      <div>
        <ActionButton
          permission="export"
          module="uyum"
          disabledReason={bos ? 'Bu ayın bülteni boş.' : null}
          disabled={!onay || draft.isPending}
          onClick={() => draft.mutate({ ay, aliciIdleri, onay: true })}
        >
          <MailIcon />
          Taslağı aç
        </ActionButton>
      </div>
    </Card>
  );
}
