/*
 * Draws the danger card whose button opens the reset window. The card owns only the open state;
 * clicking the button deletes nothing, since the password, the confirmation word and the start all
 * belong to the window. The button asks for the manageUsers permission and is also given a reason
 * worked out from the signed-in user. While no user is known, that second reason is simply absent.
 */
import { TriangleAlertIcon } from 'lucide-react';
import { useState } from 'react';
import { ActionButton } from '#kit/page/action-button.tsx';
import { useAuth } from '#kit/session/auth.ts';
import { sifirlamaYetkiEngeli } from '#shared/yonetim/factory-reset/confirmation.ts';
import { AyarlarKart } from '../settings-card.tsx';
import { FabrikaSifirlaPenceresi } from './reset-window.tsx';

export function FabrikaSifirlaKarti() {
  const { user } = useAuth();
  const [open, setOpen] = useState(false);
  return (
    <AyarlarKart
      id="tehlikeli-islem"
      title="Tehlikeli işlem"
      description="Programın bu bilgisayardaki bütün verisini siler ve programı ilk kurulum durumuna döndürür; işlem geri alınamaz."
      helpTopic="yonetim-fabrika-ayarlarina-sifirla"
      note="Sıfırlamadan önce tam yedek almanız önerilir; yedek veri klasörünün dışına, Belgeler klasörüne yazılır. Giriş yapamıyorsanız programı --fabrika-sifirla bayrağıyla açabilirsiniz (ayrıntı kitapçıktadır)."
      danger
    >
      <div>
        <ActionButton
          variant="destructive"
          permission="manageUsers"
          disabledReason={user && sifirlamaYetkiEngeli(user)}
          onClick={() => setOpen(true)}
        >
          <TriangleAlertIcon /> Fabrika ayarlarına sıfırla…
        </ActionButton>
      </div>
      <FabrikaSifirlaPenceresi open={open} onOpenChange={setOpen} />
    </AyarlarKart>
  );
}
