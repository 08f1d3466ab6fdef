/*
 * Ties one ledger counterparty code to a customer file that the user picks in a small modal. The
 * customer list is loaded for the company, the pick is kept as an id, and saving sends that id
 * together with row.key. A missing pick and a failed save share one refusal text, shown as the
 * select's error.
 */
import { LinkIcon } from 'lucide-react';
import { useState } from 'react';
import { SelectField } from '#kit/fields/controlled-fields.tsx';
import { useOwnClose } from '#kit/form/in-sight.ts';
import { WideDialog } from '#kit/form/wide-dialog.tsx';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { notifySuccess } from '#kit/messages/toasts.ts';
import { Button } from '#kit/primitives/button.tsx';
import type { AgingRow } from '#shared/contracts/musteri/ledger-reports.ts';
import { useApiMutation, useApiQuery } from '../../app/api/hooks.ts';
import { customerOptions, joinFacts } from '../common/actions.tsx';
import { linkFailure } from '../dosya/panels/cari.tsx';

export function LinkDialog({
  row,
  companyId,
  onClose,
}: {
  row: Pick<AgingRow, 'key' | 'name'>;
  companyId: string;
  onClose(): void;
}) {
  const customers = useApiQuery('musteri.customerList', { companyId, includeClosed: false });
  const [customerId, setCustomerId] = useState('');
  const [refusal, setRefusal] = useState<string | null>(null);
  const close = useOwnClose(onClose);
  // The window closes from the success handler alone. A failed save leaves it open with the chosen
  // customer still in place, so the user can read the reason and try again.
  const save = useApiMutation('musteri.ledgerLinkSave', {
    onSuccess() {
      notifySuccess('Cari kodu müşteriye bağlandı.');
      close();
    },
    onError: (error) => setRefusal(linkFailure(error)),
  });
  // An empty customerId means nothing has been picked. The click then sets a message and sends no
  // request, which is why the button stays enabled without a choice.
  const link = () =>
    customerId
      ? save.mutate({ customerId, counterpartyCode: row.key })
      : setRefusal('Bağlanacak müşteriyi seçin.');
  return (
    <WideDialog
      dirty={false}
      open
      onOpenChange={onClose}
      width={520}
      title="Cari kodunu müşteriye bağla"
      description={`${joinFacts(row.key, row.name)} cari kodu seçtiğiniz müşteri dosyasında görünür.`}
    >
      <div className="grid gap-4">
        <QueryErrorNotice error={customers.error} what="Müşteri listesi" />
        <SelectField
          required
          label="Müşteri"
          emptyLabel="Müşteri seçin"
          options={customerOptions(customers.data)}
          value={customerId}
          onChange={setCustomerId}
          error={refusal}
        />
        <div className="flex justify-end gap-2">
          <Button variant="outline" onClick={onClose}>
            Vazgeç
          </Button>
          <Button disabled={save.isPending} onClick={link}>
            <LinkIcon />
            Bağla
          </Button>
        </div>
      </div>
    </WideDialog>
  );
}
