import { type ComponentProps, useState } from 'react';
import { TextAreaField, TextField } from '#kit/fields/controlled-fields.tsx';
import { fieldErrorsOf } from '#kit/fields/field-conversion.ts';
import { FormDrawer } from '#kit/form/form-drawer.tsx';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import type { TaxCalculation } from '#shared/contracts/vergi/vergi-hesap.ts';
import type { VergiHesapIstegi } from '#shared/vergi/requests.ts';
import { useApiMutation } from '../../../app/api/hooks.ts';
import type { VergiBaglami } from '../use-vergi-baglami.ts';

interface Props extends Pick<ComponentProps<typeof FormDrawer>, 'open' | 'onOpenChange'> {
  baglam: VergiBaglami;
  hesap: VergiHesapIstegi;
  suggestedTitle: string;
  onSaved(saved: TaxCalculation): void;
}

export function SaveDrawer({ baglam, hesap, suggestedTitle, onSaved, ...drawer }: Props) {
  const [title, setTitle] = useState(suggestedTitle);
  const [note, setNote] = useState('');
  const save = useApiMutation('vergiHesap.kaydet', {
    onSuccess(saved) {
      notifySuccess('Vergi hesabı kaydedildi.');
      drawer.onOpenChange(false);
      onSaved(saved);
    },
    onError: (error) => fieldErrorsOf(error).title || notifyError(error),
  });
  return (
    <FormDrawer
      {...drawer}
      title="Hesabı kaydet"
      description="Hesap bugünkü parametrelerle yeniden yapılır ve sonucuyla saklanır. Beyanname ya da tahakkuk doğurmaz."
      context={baglam.companyLabel}
      submitting={save.isPending}
      dirty={title !== suggestedTitle || note !== ''}
      onSubmit={() =>
        save.mutate({ companyId: baglam.companyId, periodId: baglam.periodId, title, note, hesap })
      }
    >
      <TextField
        label="Ad"
        required
        maxLength={200}
        value={title}
        onChange={setTitle}
        error={fieldErrorsOf(save.error).title}
      />
      <TextAreaField label="Not" maxLength={1000} value={note} onChange={setNote} />
    </FormDrawer>
  );
}
