/*
 * Enters or corrects one balance in a drawer. The draft decides which: with an `id` the form
 * updates that record, without one it creates a new record from whatever place the draft already
 * names. `TextForm` holds the values as text, `build` turns them into the fields to send and notes
 * what is wrong in `errors`, and `mutate` sends them.
 */
import { requiredMoney } from '#kit/fields/field-conversion.ts';
import { todayLocal } from '#kit/fields/today.ts';
import type { RecordFormValues } from '#kit/form/record-form-drawer.tsx';
import { useNakitLookups, useNakitScope } from '#kit/session/nakit-scope.ts';
import { namedRecord } from '#kit/table/row-actions.ts';
import type { BalanceRecord } from '#shared/contracts/nakit/balances.ts';
import { useApiMutation } from '../../app/api/hooks.ts';
import { CURRENCY_FIELD, type DrawerFrame, moneyText, NOTE_FIELD, TextForm } from '../common/text-form.tsx';

/** A stored balance, or the place of a new one. */
export type BalanceDraft =
  | BalanceRecord
  | (Pick<BalanceRecord, 'companyId'> &
      Partial<Pick<BalanceRecord, 'bankAccountId' | 'bankId' | 'currency' | 'blockedMinor'>>);

export function BalanceForm({ draft, ...frame }: DrawerFrame & { draft: BalanceDraft }) {
  const { companyName } = useNakitScope();
  const { accounts, bankName, bankOptions } = useNakitLookups();
  const create = useApiMutation('accountBalances.create');
  const update = useApiMutation('accountBalances.update');
  // Taken from the draft and not offered as a field, so a record keeps its company even if another
  // one is chosen on the screen.
  const { companyId } = draft;
  const banks = bankOptions(draft.bankId);
  const stored = 'id' in draft ? draft : undefined;
  // Archived accounts can't be picked, save the one the draft already names. Without that
  // exception, correcting an old balance would show no account and `build` would not find its
  // currency.
  const own = accounts.filter(
    (account) =>
      account.companyId === companyId && (account.status !== 'arsiv' || account.id === draft.bankAccountId),
  );
  // Bank and currency are asked for only while no account is chosen, since the account settles
  // both.
  const withoutAccount = ({ bankAccountId }: RecordFormValues) => !bankAccountId;
  // `bankId` starts empty when the draft has an account, as the hidden field must not hold a
  // second answer. The blocked amount starts at 0 but the total starts from the stored record
  // alone, so a renewed balance never shows the old total as if it were new.
  return (
    <TextForm
      {...frame}
      title={stored ? 'Bakiyeyi düzelt' : 'Bakiye gir'}
      description="Hesap da banka da seçilmezse kayıt kasa bakiyesidir. Bir yerin en yeni tarihli kaydı güncel bakiyesi sayılır."
      context={`Şirket: ${companyName(companyId)}`}
      successMessage="Bakiye kaydedildi."
      initial={{
        bankAccountId: draft.bankAccountId ?? '',
        bankId: draft.bankAccountId ? '' : (draft.bankId ?? ''),
        currency: draft.currency ?? 'TRY',
        balanceDate: stored?.balanceDate ?? todayLocal(),
        totalMinor: moneyText(stored?.totalMinor),
        blockedMinor: moneyText(draft.blockedMinor ?? 0),
        note: stored?.note ?? '',
      }}
      fields={[
        {
          key: 'bankAccountId',
          label: 'Banka hesabı',
          kind: 'select',
          wide: true,
          emptyLabel: 'Hesap seçilmedi',
          options: own.map(({ id, bankId, label, currency }) => ({
            value: id,
            label: `${bankName(bankId)} · ${label} · ${currency}`,
          })),
        },
        {
          key: 'bankId',
          label: 'Banka',
          kind: 'select',
          emptyLabel: 'Kasa',
          options: banks,
          ...(!banks.length && {
            hint: 'Etkin banka yok; banka bakiyesi için önce Bankalar ekranından ekleyin.',
          }),
          visibleWhen: withoutAccount,
        },
        { ...CURRENCY_FIELD, visibleWhen: withoutAccount },
        {
          key: 'totalMinor',
          label: 'Toplam bakiye',
          kind: 'money',
          required: true,
          hint: 'Eksiye düşmüş hesap için eksi yazın.',
        },
        { key: 'blockedMinor', label: 'Bloke tutarı', kind: 'money', required: true },
        { key: 'balanceDate', label: 'Bakiye tarihi', kind: 'date', required: true },
        NOTE_FIELD,
      ]}
      build={(values, errors) => {
        // Sought among the offered accounts; undefined when none is chosen.
        const account = own.find(({ id }) => id === values.bankAccountId);
        // The overrides follow the spread so that they win over the raw text. An account leaves
        // `bankId` null, a bank alone leaves `bankAccountId` null, and both null means the cash
        // desk. With a USD account and 'TRY' still in the hidden currency field, 'USD' is sent.
        // Only the total is read as signed, for an overdrawn account.
        return {
          ...values,
          companyId,
          bankAccountId: values.bankAccountId || null,
          bankId: values.bankAccountId ? null : values.bankId || null,
          currency: account?.currency ?? values.currency,
          totalMinor: requiredMoney(errors, 'totalMinor', values.totalMinor, 'Toplam bakiyeyi yazın.', {
            signed: true,
          }),
          blockedMinor: requiredMoney(errors, 'blockedMinor', values.blockedMinor, 'Bloke yoksa 0 yazın.'),
        };
      }}
      mutate={(fields) =>
        stored ? update.mutateAsync({ ...fields, ...namedRecord(stored) }) : create.mutateAsync(fields)
      }
    />
  );
}
