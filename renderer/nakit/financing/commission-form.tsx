/*
 * Adds or corrects a bank fee that was typed in by hand for one month. The draft decides the mode:
 * a full entry is corrected, while a bare company id starts a new one. `TextForm` keeps the values
 * as text, `build` turns them into the request and records field errors, and `mutate` picks the
 * matching API call.
 */
import { requiredMoney } from '#kit/fields/field-conversion.ts';
import { useNakitLookups, useNakitScope } from '#kit/session/nakit-scope.ts';
import { namedRecord } from '#kit/table/row-actions.ts';
import type { CommissionEntry } from '#shared/contracts/nakit/commissions.ts';
import { MONTH_NAMES } from '#shared/text/dates.ts';
import { useApiMutation } from '../../app/api/hooks.ts';
import { CURRENCY_FIELD, type DrawerFrame, moneyText, TextForm } from '../common/text-form.tsx';

/**
 * A new draft carries just the company, because that is settled before the form opens; the form
 * shows it as context and has no field for it.
 */
export type CommissionDraft = CommissionEntry | Pick<CommissionEntry, 'companyId'>;

/**
 * Months count from 1 while array positions count from 0, so the first name gets the value "1" and
 * the twelfth "12". Values are strings because the form's values are.
 */
const MONTH_OPTIONS = MONTH_NAMES.map((label, before) => ({ value: String(before + 1), label }));

export function CommissionForm({ draft, ...frame }: DrawerFrame & { draft: CommissionDraft }) {
  const { companyName } = useNakitScope();
  const { bankOptions } = useNakitLookups();
  const create = useApiMutation('manualCommissions.create');
  const update = useApiMutation('manualCommissions.update');
  // The presence of `id` tells the two kinds of draft apart and narrows the type, so the code
  // below can test `stored` alone.
  const stored = 'id' in draft ? draft : undefined;
  // Supplies the default period of a new entry. `getMonth()` counts from 0, hence the + 1 below:
  // in March it returns 2 and the form starts at "3".
  const now = new Date();
  return (
    <TextForm
      {...frame}
      title={stored ? 'Manuel komisyonu düzelt' : 'Manuel komisyon ekle'}
      description="Bir ürünün koşullarında yazmayan aylık banka ücreti. Tahminde zaten olan komisyonu yeniden girmeyin."
      context={`Şirket: ${companyName(draft.companyId)}`}
      successMessage="Komisyon kaydedildi."
      initial={{
        bankId: stored?.bankId ?? '',
        currency: stored?.currency ?? 'TRY',
        year: String(stored?.year ?? now.getFullYear()),
        month: String(stored?.month ?? now.getMonth() + 1),
        amountMinor: moneyText(stored?.amountMinor),
        description: stored?.description ?? '',
      }}
      fields={[
        {
          key: 'bankId',
          label: 'Banka',
          kind: 'select',
          required: true,
          wide: true,
          emptyLabel: 'Banka seçin',
          options: bankOptions(stored?.bankId),
        },
        { key: 'year', label: 'Yıl', kind: 'text', required: true },
        { key: 'month', label: 'Ay', kind: 'select', required: true, options: MONTH_OPTIONS },
        { key: 'amountMinor', label: 'Tutar', kind: 'money', required: true },
        CURRENCY_FIELD,
        { key: 'description', label: 'Açıklama', kind: 'text', wide: true },
      ]}
      build={(values, errors) => {
        // Four digits are required after trimming, so "24" is refused and " 2024 " passes;
        // `Number` ignores the surrounding blanks as well.
        if (!/^\d{4}$/.test(values.year.trim())) errors.year = 'Yılı dört haneyle yazın.';
        const amountMinor = requiredMoney(
          errors,
          'amountMinor',
          values.amountMinor,
          'Komisyon tutarını yazın.',
        );
        // Year and month go back from text to numbers. `note` has no field in this form, so the
        // stored one is passed along with the correction.
        return {
          ...values,
          companyId: draft.companyId,
          year: Number(values.year),
          month: Number(values.month),
          amountMinor,
          note: stored?.note,
        };
      }}
      mutate={(fields) =>
        stored ? update.mutateAsync({ ...fields, ...namedRecord(stored) }) : create.mutateAsync(fields)
      }
    />
  );
}
