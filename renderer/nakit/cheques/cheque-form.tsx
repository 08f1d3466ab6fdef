/*
 * Adds or corrects a cheque in a drawer. A draft with an `id` is updated, one without is created;
 * either way `build` turns the form's text into the fields that `mutate` sends, with company and
 * direction taken from the draft.
 */
import { requiredMoney } from '#kit/fields/field-conversion.ts';
import { todayLocal } from '#kit/fields/today.ts';
import { useNakitScope } from '#kit/session/nakit-scope.ts';
import { namedRecord } from '#kit/table/row-actions.ts';
import type { Cheque } from '#shared/contracts/nakit/cheques.ts';
import { CHEQUE_DIRECTION_LABELS, type ChequeDirection } from '#shared/nakit/records/cheques.ts';
import { useApiMutation } from '../../app/api/hooks.ts';
import { CURRENCY_FIELD, type DrawerFrame, moneyText, NOTE_FIELD, TextForm } from '../common/text-form.tsx';

/**
 * A new cheque must already know its company and direction, since the form offers neither as a
 * field.
 */
export type ChequeDraft = Cheque | Pick<Cheque, 'companyId' | 'direction'>;

/**
 * Also heads the party column of the cheque lists, so form and table use the same words.
 */
export const CHEQUE_PARTIES: Readonly<Record<ChequeDirection, string>> = {
  alinan: 'Kimden alındı',
  yazilan: 'Kime verildi',
};

export function ChequeForm({ draft, ...frame }: DrawerFrame & { draft: ChequeDraft }) {
  const { companyName } = useNakitScope();
  const create = useApiMutation('cheques.create');
  const update = useApiMutation('cheques.update');
  const { companyId, direction } = draft;
  // Undefined for a new cheque, which is what makes the fields below fall back to their starting
  // values.
  const stored = 'id' in draft ? draft : undefined;
  // The due date starts at today, but the issue date starts empty because it may be left out;
  // `build` sends null for it then. The amount has to be positive, as the direction already tells
  // whether money comes in or goes out. In `mutate` the record's company, id and version are
  // spread last, so they win over the form's values.
  return (
    <TextForm
      {...frame}
      title={stored ? 'Çeki düzelt' : `${CHEQUE_DIRECTION_LABELS[direction]} ekle`}
      context={`Şirket: ${companyName(companyId)}`}
      successMessage="Çek kaydedildi."
      initial={{
        chequeNo: stored?.chequeNo ?? '',
        bankName: stored?.bankName ?? '',
        counterparty: stored?.counterparty ?? '',
        issueDate: stored?.issueDate ?? '',
        dueDate: stored?.dueDate ?? todayLocal(),
        amountMinor: moneyText(stored?.amountMinor),
        currency: stored?.currency ?? 'TRY',
        note: stored?.note ?? '',
      }}
      fields={[
        { key: 'chequeNo', label: 'Çek numarası', kind: 'text', required: true },
        {
          key: 'bankName',
          label: 'Banka',
          kind: 'text',
          required: true,
          hint: 'Çekin üzerinde yazdığı gibi.',
        },
        { key: 'counterparty', label: CHEQUE_PARTIES[direction], kind: 'text', wide: true },
        { key: 'issueDate', label: 'Düzenleme tarihi', kind: 'date' },
        { key: 'dueDate', label: 'Vade', kind: 'date', required: true },
        { key: 'amountMinor', label: 'Tutar', kind: 'money', required: true },
        CURRENCY_FIELD,
        NOTE_FIELD,
      ]}
      build={(values, errors) => ({
        ...values,
        companyId,
        direction,
        issueDate: values.issueDate || null,
        amountMinor: requiredMoney(errors, 'amountMinor', values.amountMinor, 'Çek tutarını yazın.', {
          positive: true,
        }),
      })}
      mutate={(fields) =>
        stored ? update.mutateAsync({ ...fields, ...namedRecord(stored) }) : create.mutateAsync(fields)
      }
    />
  );
}
