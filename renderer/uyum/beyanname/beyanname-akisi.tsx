/*
 * Reads a declaration from the upload screen and opens it as a form to be checked. The button
 * sends the company to the reading call, a successful answer becomes form values, and their
 * presence opens the drawer. Nothing is saved by reading alone.
 */
import { useState } from 'react';
import { Notice } from '#kit/fields/notice.tsx';
import { notifyError } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { BELGE_TURU_TANIMLARI } from '#shared/belge/turler.ts';
import { useApiMutation } from '../../app/api/hooks.ts';
import type { BelgeAkisiProps } from '../../veri/belge-yukle/flows.tsx';
import { DeclarationDrawer } from './declaration-drawer.tsx';
import { type DeclarationForm, formOfFile } from './form-values.ts';

/** Brings in a declaration's PDF from the upload screen. */
export function BeyannameAkisi({ companyId, onFinish }: BelgeAkisiProps) {
  // Null means that nothing has been read yet, and so keeps the drawer closed.
  const [form, setForm] = useState<DeclarationForm | null>(null);
  // An answer can arrive without being ok; then the form stays null and the screen as it was.
  // Failed calls go to the error message instead.
  const read = useApiMutation('beyanname.ayristir', {
    onSuccess: (answer) => answer.status === 'ok' && setForm(formOfFile(answer)),
    onError: notifyError,
  });
  // Closing the drawer calls onFinish and doesn't reset the form, so it ends the whole flow and
  // the parent has to take this component away.
  return (
    <div className="grid justify-items-start gap-3">
      <Notice>
        Beyannamenin türü, dönemi ve toplamları okunur; siz denetleyip kaydedersiniz. Kayıtlar Beyanname
        Analizi ekranında durur. Ekindeki mali tabloları da analiz ettirmek için dosyayı “
        {BELGE_TURU_TANIMLARI.mali_tablo.ad}” türünde yükleyin.
      </Notice>
      <ActionButton
        permission="import"
        module="uyum"
        disabled={read.isPending}
        onClick={() => read.mutate({ companyId })}
      >
        {read.isPending ? 'Dosya okunuyor…' : 'Seçtiğim dosyayı oku'}
      </ActionButton>
      {form && <DeclarationDrawer companyId={companyId} initial={form} onClose={onFinish} />}
    </div>
  );
}
