/*
 * Explains, after WhatsApp has been opened, how the user adds the file to the chat by hand. The
 * steps depend on what reached the clipboard, the file itself or only its path. The wish not to
 * see the guide again is stored when the dialog closes; the guide doesn't check it itself, so
 * whoever opens it has to ask `isGuideHidden` first.
 */
import { useState } from 'react';
import { CheckField } from '../../fields/controlled-fields.tsx';
import { eachText } from '../../messages/each-text.ts';
import { Button } from '../../primitives/button.tsx';
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '../../primitives/dialog.tsx';
import { readStored, writeStored } from '../../stored.ts';
import type { OpenedWhatsapp } from './whatsapp-share-dialog.tsx';

/**
 * Where the wish is kept between uses. With another key, users who had hidden the guide would see
 * it again.
 */
const GUIDE_HIDDEN_KEY = 'zv.paylasim.rehber-gizli';

/**
 * The guide counts as not hidden by default. The check accepts a boolean, which is what `close`
 * writes.
 */
export const isGuideHidden = (): boolean =>
  readStored(GUIDE_HIDDEN_KEY, false, (value) => typeof value === 'boolean');

/**
 * The keys are the values of `result.clipboard`, which picks the list directly; a further value
 * there needs a list here.
 */
const stepsOf = (fileName: string) => ({
  dosya: [
    'WhatsApp’ta sohbeti seçin (telefon yazdıysanız sohbet açıktır).',
    `Mesaj kutusuna tıklayıp Ctrl+V tuşlarına basın; “${fileName}” dosyası eklenir.`,
    'Dosyayı ve mesajı denetleyip Gönder’e basın.',
  ],
  yol: [
    'Dosya panoya dosya olarak kopyalanamadı; panoda dosyanın yolu var.',
    'WhatsApp’ta sohbeti seçin ve ek (ataş) düğmesine basın.',
    `“${fileName}” dosyasını seçin (yolu Ctrl+V ile dosya penceresine yapıştırabilirsiniz) ve Gönder’e basın.`,
  ],
});

interface Props {
  fileName: string;
  result: OpenedWhatsapp;
  onClose(): void;
}

/** No link can attach a file to a chat: this tells how the user does. */
export function ShareGuideDialog({ fileName, result, onClose }: Props) {
  // Kept in state until closing, so ticking the box and clearing it again stores nothing.
  const [hidden, setHidden] = useState(false);
  // The button and the dialog's own ways of closing, such as Escape, both come through here.
  // Handing `onClose` to either directly would lose the tick.
  const close = () => {
    if (hidden) writeStored(GUIDE_HIDDEN_KEY, true);
    onClose();
  };
  return (
    <Dialog open onOpenChange={close}>
      <DialogContent data-testid="paylasim-rehber">
        <DialogHeader>
          <DialogTitle>Dosyayı WhatsApp’a yapıştırın</DialogTitle>
          <DialogDescription>
            {result.fellBackToWeb
              ? 'WhatsApp masaüstü uygulaması bulunamadığı için WhatsApp Web açıldı.'
              : 'WhatsApp açıldı. Gönderimi siz tamamlarsınız.'}
          </DialogDescription>
        </DialogHeader>
        <ol className="grid list-decimal gap-2 pl-5 wrap-anywhere">
          {stepsOf(fileName)[result.clipboard].map(eachText((step, key) => <li key={key}>{step}</li>))}
        </ol>
        <DialogFooter className="items-center">
          <CheckField label="Bir daha gösterme" checked={hidden} onChange={setHidden} className="mr-auto" />
          <Button onClick={close}>Tamam</Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
