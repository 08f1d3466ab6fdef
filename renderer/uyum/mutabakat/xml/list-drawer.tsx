/*
 * Lets the user create a reconciliation list from the XML invoices of a company, chosen by
 * direction and an optional date range. The form state stays local until submit, when a single
 * mutation sends it. On success a message names the new list and its invoice count, and the drawer
 * closes; on failure it stays open with the input intact.
 */
import { useState } from 'react';
import { SelectField } from '#kit/fields/controlled-fields.tsx';
import { DateField } from '#kit/fields/typed-fields.tsx';
import { FormDrawer } from '#kit/form/form-drawer.tsx';
import { useOwnClose } from '#kit/form/in-sight.ts';
import { Notice } from '#kit/form/notice.tsx';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import type { InvoiceDirection } from '#shared/beyanname/efatura/invoice.ts';
import { isIsoDate } from '#shared/dates/iso-date.ts';
import { formatInteger } from '#shared/text/display.ts';
import { useApiMutation } from '../../../app/api/hooks.ts';
import { DIRECTION_OPTIONS, directionOf } from './texts.ts';

/**
 * Returns the message or null, so it serves both as field error and as a test: an empty text is
 * valid because the dates are optional, while a text such as "abc" gives the message.
 */
const dateError = (text: string) => (text && !isIsoDate(text) ? 'Tarihi seçin veya boş bırakın.' : null);

export function ListeCekmecesi({ companyId, onClose }: { companyId: string; onClose(): void }) {
  // Always holds a direction. If the select reports something directionOf does not recognise, the
  // change handler falls back to "satis".
  const [yon, setYon] = useState<InvoiceDirection>('satis');
  // An empty string means no limit on this side and is sent as null, as it is for bitis.
  const [baslangic, setBaslangic] = useState('');
  const [bitis, setBitis] = useState('');
  // Used after a successful save, whereas closing by the user goes through the drawer's
  // onOpenChange straight to onClose.
  const close = useOwnClose(onClose);
  // Closing happens in onSuccess, not on submit, so a rejected request does not lose what was
  // entered. While the call is pending the drawer is told it is submitting.
  const create = useApiMutation('efaturaXml.mutabakatListesi', {
    onSuccess({ fileName, rowCount }) {
      notifySuccess(
        `${fileName} oluşturuldu (${formatInteger(rowCount)} fatura). Eşleştirme için listeyi seçin.`,
      );
      close();
    },
    onError: notifyError,
  });
  // Submit is blocked as long as either date has an error, because some calls dateError on both
  // texts and a message counts as true. With "" and "abc" the second one blocks; with two empty
  // texts submit is open.
  return (
    <FormDrawer
      open
      onOpenChange={onClose}
      title="XML faturalarından mutabakat listesi oluştur"
      description="Seçilen yön ve tarih aralığındaki etkin XML faturaları, Mutabakat'taki e-Fatura listelerine eklenir. Liste kayıt anının anlık görüntüsüdür."
      width={520}
      dirty
      submitLabel="Liste oluştur"
      submitting={create.isPending}
      submitDisabledReason={[baslangic, bitis].some(dateError) ? 'İşaretli alanları düzeltin.' : null}
      onSubmit={() =>
        create.mutate({ companyId, yon, baslangic: baslangic || null, bitis: bitis || null, note: null })
      }
    >
      <SelectField
        label="Yön"
        required
        value={yon}
        options={DIRECTION_OPTIONS}
        onChange={(chosen) => setYon(directionOf(chosen) ?? 'satis')}
      />
      <div className="grid grid-cols-2 gap-3">
        <DateField
          label="Başlangıç (isteğe bağlı)"
          value={baslangic}
          error={dateError(baslangic)}
          onChange={setBaslangic}
        />
        <DateField label="Bitiş (isteğe bağlı)" value={bitis} error={dateError(bitis)} onChange={setBitis} />
      </div>
      <Notice>
        {
          "Döviz cinsinden olup XML'inde TL kuru bulunmayan faturalar listeye alınmaz; hangileri olduğu listenin uyarılarına yazılır. Aynı faturanın Excel listesinde de bulunması çift sayıma yol açmaz: eşleştirmede ETTN ya da fatura no ve tarih aynıysa bir kez sayılır."
        }
      </Notice>
    </FormDrawer>
  );
}
