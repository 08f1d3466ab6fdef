/*
 * Adds or corrects one expected collection or planned payment in a drawer. The draft decides the
 * mode: with an id it is a stored item to update, without one it supplies starting values for a
 * new item. The kind then picks the wording and whether probability or source is asked for.
 * TextForm holds the values as text, build turns them into typed fields and collects errors, and
 * mutate sends the result to the matching call.
 */
import { requiredMoney } from '#kit/fields/field-conversion.ts';
import { todayLocal } from '#kit/fields/today.ts';
import { labelOptions } from '#kit/form/label-options.ts';
import { useNakitScope } from '#kit/session/nakit-scope.ts';
import { namedRecord } from '#kit/table/row-actions.ts';
import type { CashflowItem } from '#shared/contracts/nakit/cashflow-items.ts';
import {
  CASHFLOW_SOURCE_LABELS,
  CASHFLOW_SOURCES,
  type CashflowKind,
  PROBABILITIES,
  PROBABILITY_LABELS,
} from '#shared/nakit/records/statuses.ts';
import { useApiMutation } from '../../app/api/hooks.ts';
import { CURRENCY_FIELD, type DrawerFrame, moneyText, NOTE_FIELD, TextForm } from '../common/text-form.tsx';

/** A stored item, or what is known of a new one. */
export type ItemDraft =
  | CashflowItem
  | (Pick<CashflowItem, 'companyId' | 'kind'> &
      Partial<Pick<CashflowItem, 'title' | 'dueDate' | 'amountMinor'>> & {
        /** The tax calendar's deadline that the payment is for. */
        calendarId?: string | undefined;
      });

/**
 * Shared wording for the two kinds: the form's titles and success message use it, and so do the
 * add buttons and kind filter of the items card.
 */
export const ITEM_NOUNS: Readonly<Record<CashflowKind, string>> = {
  tahsilat: 'Beklenen tahsilat',
  odeme: 'Planlı ödeme',
};

export function CashflowItemForm({ draft, ...frame }: DrawerFrame & { draft: ItemDraft }) {
  const { companyName } = useNakitScope();
  const create = useApiMutation('cashflowItems.create');
  const update = useApiMutation('cashflowItems.update');
  const { companyId, kind } = draft;
  // The id alone tells a stored item from a new one. A draft that already has a title, date and
  // amount is still created, not updated, as long as it has no id.
  const stored = 'id' in draft ? draft : undefined;
  const calendarId = 'calendarId' in draft ? draft.calendarId : undefined;
  // True for a new payment opened from a tax deadline and for a stored item linked to the tax
  // calendar. It hides the source field, shows the hint about zero and lets build accept an amount
  // of 0; for other items the amount must be positive.
  const forTaxDate = calendarId !== undefined || stored?.linkedTable === 'tax_calendar';
  // A field that isn't offered for a kind keeps its initial value: a new payment stays 'kesin',
  // and a new collection stays 'manuel' unless it has a calendarId. On update the stored item's
  // namedRecord is spread last, so its keys win over form values. The kind and calendarId are sent
  // on creation and not on update.
  return (
    <TextForm
      {...frame}
      title={stored ? `${ITEM_NOUNS[kind]} kaydını düzelt` : `${ITEM_NOUNS[kind]} ekle`}
      description="Kalem, gerçekleşene kadar 30 gün tahminine ve 13 haftalık nakit planına girer. Çekleri ve kredi taksitlerini buraya yazmayın."
      context={`Şirket: ${companyName(companyId)}`}
      successMessage={`${ITEM_NOUNS[kind]} kaydedildi.`}
      initial={{
        title: draft.title ?? '',
        source: stored?.source ?? (calendarId ? 'vergi' : 'manuel'),
        counterparty: stored?.counterparty ?? '',
        dueDate: draft.dueDate ?? todayLocal(),
        amountMinor: moneyText(draft.amountMinor),
        currency: stored?.currency ?? 'TRY',
        probability: stored?.probability ?? 'kesin',
        note: stored?.note ?? '',
      }}
      fields={[
        { key: 'title', label: 'Açıklama', kind: 'text', required: true, wide: true },
        { key: 'counterparty', label: kind === 'tahsilat' ? 'Müşteri' : 'Alacaklı', kind: 'text' },
        { key: 'dueDate', label: 'Vade', kind: 'date', required: true },
        {
          key: 'amountMinor',
          label: 'Tutar',
          kind: 'money',
          required: true,
          ...(forTaxDate && { hint: 'Ödeme çıkmadıysa 0 yazın.' }),
        },
        CURRENCY_FIELD,
        kind === 'tahsilat'
          ? {
              key: 'probability',
              label: 'Kesinlik',
              kind: 'select',
              options: labelOptions(PROBABILITY_LABELS),
              hint: 'Olası tahsilat, toplamı tahmini yapar.',
            }
          : {
              key: 'source',
              label: 'Tür',
              kind: 'select',
              options: labelOptions(CASHFLOW_SOURCE_LABELS),
              hint: 'Vergi ödemesi, takvimdeki yakın son günü karşılar.',
              // A new item for a tax deadline already starts with the source 'vergi', so there is
              // nothing left to choose.
              visibleWhen: () => !forTaxDate,
            },
        NOTE_FIELD,
      ]}
      build={(values, errors) => ({
        ...values,
        companyId,
        source: CASHFLOW_SOURCES.find((source) => source === values.source),
        probability: PROBABILITIES.find((probability) => probability === values.probability),
        amountMinor: requiredMoney(errors, 'amountMinor', values.amountMinor, 'Tutarı yazın.', {
          positive: !forTaxDate,
        }),
      })}
      mutate={(fields) =>
        stored
          ? update.mutateAsync({ ...fields, ...namedRecord(stored) })
          : create.mutateAsync({ ...fields, kind, calendarId })
      }
    />
  );
}
